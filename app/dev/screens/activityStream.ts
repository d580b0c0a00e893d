/*
 * Loads one account through the core's store and shows it in an activity sheet, with a choice of
 * how the connection behaves. `show` is both the callback of that choice and the action of the
 * button. It builds a new sheet for each answer instead of updating the old one, and puts the
 * error's text in the same container if something fails.
 */
import { actions, state } from 'vkcore';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { VkRouter } from '../../shell/router.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createConnectionChoice } from '../records.ts';
import { keepFocus, replaceContent } from '../replaceContent.ts';
import '../../kestrix-composites/kx-vkm/activity-stream/index.ts';

/** First account of the sample company. */
const account = '300100000000001';

export const piece: Piece = {
  title: 'Activity sheet',
  needsCore: true,
  render(host) {
    const container = make('div', {});
    createNavigationTracker();
    // The user may be in the old sheet when the server answers.
    const replaceSheet = (content: Element) => keepFocus(container, () => replaceContent(container, content));
    const show = async () => {
      const request = { objectName: 'accounts', query: { params: { PartyId: account } } };
      try {
        const page = await state.store.dispatch(actions.simpleFetchRemote('workbench-stream', request));
        // An answer without rows leaves `currentRow` undefined. The sheet is still made then, and
        // no error is shown.
        const [currentRow] = page?.rows ?? [];
        const { localStore } = VkRouter.getInstance();
        const routerState = { objectName: 'accounts' };
        const sheet = make('kx-vkm-activity-stream', { currentRow, routerState, localStore, showStreamList: true });
        replaceSheet(sheet);
      } catch (error) {
        replaceSheet(make('p', { className: 'workbench-failure' }, String(error)));
      }
    };
    const connectionChoice = createConnectionChoice(['Server answers', 'Server fails', 'No network'], show);
    const open = make('button', { type: 'button', className: 'vkm-button' }, 'Open the sheet');
    // The promise can be dropped, because `show` turns a failed request into a message itself.
    open.onclick = () => void show();
    host.append(connectionChoice.element, open, container);
    return () => {
      // Ends the connection choice before the sheet is taken away.
      connectionChoice.end();
      replaceContent(container);
    };
  },
};
