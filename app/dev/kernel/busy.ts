/*
 * Shows how the busy state of one element relates to that of the page. One button registers work
 * in the list's context, another ends it, and a third waits for the page's context.
 */
import { Context } from 'kxs/kxcontext';
import { actionsWithLog } from '../actions.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

export const piece: Piece = {
  title: 'Busy contexts',
  render(host) {
    const list = make('div');
    // Has to be set before Context.getContext(list) below, as this attribute marks the list as a
    // context of its own.
    list.dataset.kxContext = '';
    host.append(
      make('p', { className: 'workbench-note' }, 'The page only counts as ready when its list is ready, too.'),
      list,
    );
    const page = Context.getPageContext().getBusyContext();
    const busy = Context.getContext(list).getBusyContext();
    // Works as a stack: the work started last is ended first, and on an empty stack the button
    // does nothing.
    const ends: (() => void)[] = [];
    host.append(
      actionsWithLog({
        'Start work in the list': () => {
          const started = new Date().toLocaleTimeString();
          ends.push(busy.addBusyState({ description: `work since ${started}` }));
        },
        'End the work': () => ends.pop()?.(),
        'Wait up to 2 s for the page': async () => `Ready: ${await page.whenReady(2000)}`,
      }),
    );
    // Drops work that is still open, which would otherwise keep the context busy after the piece
    // is gone.
    return () => busy.clear();
  },
};
