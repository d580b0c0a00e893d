import { button } from './button.ts';
import { make } from './make.ts';

/** Functions by the label of their button. Their results are shown in the log. */
export type Actions = Readonly<Record<string, () => unknown>>;

function textOf(result: unknown): string {
  if (result instanceof Error) return `${result.name}: ${result.message}`;
  if (result === undefined) return 'Done';
  return typeof result === 'string' ? result : JSON.stringify(result, undefined, 2);
}

/** Creates buttons for trying out a service, and a log of their results below, newest first. */
export function actionsWithLog(actions: Actions): HTMLElement {
  const log = make('ol', { className: 'workbench-log', ariaLive: 'polite' });
  const add = (label: string, result: unknown, start: number) => {
    const head = make('strong', {}, `${label}, ${Math.round(performance.now() - start)} ms`);
    const className = result instanceof Error ? 'workbench-failed' : '';
    log.prepend(make('li', { className }, head, make('pre', {}, textOf(result))));
  };
  const buttons = Object.entries(actions).map(([label, run]) => {
    const onclick = async () => {
      const start = performance.now();
      try {
        add(label, await run(), start);
      } catch (error) {
        add(label, error instanceof Error ? error : new Error(String(error)), start);
      }
    };
    return button(label, onclick);
  });
  return make('div', {}, make('div', { className: 'workbench-row' }, ...buttons), log);
}
