import { make } from './make.ts';

/** Buttons of which one is chosen at a time: the first at the beginning. */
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
