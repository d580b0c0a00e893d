/*
 * Opens the list screen in a module for a chosen record type and a chosen behaviour of the
 * connection. Both choices lead to `open`, which navigates with the current `objectName` and then
 * puts a new view model in `config`, so that the bound module shows the screen afresh.
 */
import { bindNodes } from 'kxs/kxbinding';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import type { ModuleConfig } from 'kxs/kxmodule';
import { observable } from 'kxs/kxobservable';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import view from '../../screens/list/view.html?raw';
import ListViewModel from '../../screens/list/viewModel.ts';
import { VkRouter } from '../../shell/router.ts';
import { placeDialogs } from '../../start/placeDialogs.ts';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createConnectionChoice } from '../records.ts';
import 'kxs/kxmodule';

/** The last type doesn't exist, to show the error. */
const objectNames = ['accounts', 'contacts', 'opportunities', 'leads', 'tasks', 'callsToLog', 'assets', 'unknown'];

export const piece: Piece = {
  title: 'List',
  needsCore: true,
  isBound: true,
  render(host) {
    const config = observable<ModuleConfig>({ view: [] });
    const router = VkRouter.getInstance();
    // Kept outside `open`, so that a change of connection opens the same record type again.
    let objectName = 'accounts';
    const open = async () => {
      // Must finish before the view model is created, because the view model gets the router and
      // should find the new record type there.
      await router.navigate('list', { objectName });
      config.value = { view, viewModel: new ListViewModel({ router, localStore: router.localStore }) };
    };
    const connectionChoice = createConnectionChoice(['Server answers', 'Server fails', 'No network'], open);
    const objects = choice(objectNames, (name) => {
      objectName = name;
      void open();
    });
    const module = make('div', {}, ...HtmlUtils.stringToNodeArray('<kx-module config="[[config]]"></kx-module>'));
    host.append(objects, connectionChoice.element, module);
    const unbind = bindNodes(module, { $data: { config } });
    placeDialogs(host);
    createNavigationTracker();
    // Comes last, when the module is bound and the dialogs are in place.
    void open();
    return () => {
      connectionChoice.end();
      unbind();
    };
  },
};
