import { Context } from 'kxs/kxcontext';
import { actionsWithLog } from '../actions.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

export const piece: Piece = {
  title: 'Busy contexts',
  render(host) {
    const list = make('div');
    list.dataset.kxContext = '';
    host.append(make('p', { className: 'workbench-note' }, 'The page is ready when the list in it is, too.'), list);
    const page = Context.getPageContext().getBusyContext();
    const busy = Context.getContext(list).getBusyContext();
    const ends: (() => void)[] = [];
    host.append(
      actionsWithLog({
        'Begin work in the list': () => {
          const started = new Date().toLocaleTimeString();
          ends.push(busy.addBusyState({ description: `work since ${started}` }));
        },
        'End it': () => ends.pop()?.(),
        'Wait for the page, 2 s': async () => `Ready: ${await page.whenReady(2000)}`,
      }),
    );
    return () => busy.clear();
  },
};
