import { make } from './make.ts';

/** Creates buttons of which one is selected at a time, initially the first. */
export function choice(labels: readonly string[], choose: (label: string) => void): HTMLElement {
  const buttons = labels.map((label, index) =>
    make('button', { type: 'button', className: 'vkm-chip', ariaPressed: `${index === 0}` }, label),
  );
  for (const button of buttons) {
    button.onclick = () => {
      for (const other of buttons) other.ariaPressed = `${other === button}`;
      choose(button.textContent);
    };
  }
  return make('div', { className: 'workbench-row' }, ...buttons);
}
