/*
 * Opens the child list screen with the parameters of a report or of an answer, in a module that
 * follows the observable `config`. `open` depends on its order: it stores the answer's rows,
 * navigates so that the router has the sample's parameters, and then creates the view model.
 * Setting `config` last makes the bound module show the new screen.
 */
import { bindNodes } from 'kxs/kxbinding';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import type { ModuleConfig } from 'kxs/kxmodule';
import { observable } from 'kxs/kxobservable';
import { model } from 'vkcore';
import { answeredRecords } from '../../assistant/answeredRecords.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import view from '../../screens/childList/view.html?raw';
import ChildListViewModel from '../../screens/childList/viewModel.ts';
import { VkRouter } from '../../shell/router.ts';
import type { ChildListParameters } from '../../shell/stateParameters.ts';
import { placeDialogs } from '../../start/placeDialogs.ts';
import { Constants } from '../../vocabulary/index.ts';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxmodule';

/**
 * The keys serve both as the texts of the choice and as the names that `open` looks up.
 */
const samples: Readonly<Record<string, ChildListParameters>> = {
  'Records of a report': { objectName: 'accounts', reportObject: { elastic: { queryId: 'customers' } } },
  'Records of an answer': {
    objectName: 'accounts',
    botObject: { name: 'accounts' },
    parentRecordName: 'Chatbot',
  },
};

/**
 * Stores two accounts, with the keys 1 and 2, as if an answer had returned them. The rows are put
 * on a real `CollectionOfRows`, so they come with the methods of that class.
 */
async function putAnswer(): Promise<void> {
  const names = ['Adare Creamery', 'Kerrigan Cold Storage'];
  const rows = await Promise.all(
    names.map((OrganizationName, at) => sampleRecord('accounts', { PartyId: at + 1, OrganizationName })),
  );
  answeredRecords.put(Object.assign(new model.CollectionOfRows(), { rows }), Constants.ROUTER_STATE_BOT);
}

export const piece: Piece = {
  title: 'Records from a report or an answer',
  needsCore: true,
  isBound: true,
  render(host) {
    // The empty view fills the module until the first `open` has finished.
    const config = observable<ModuleConfig>({ view: [] });
    const router = VkRouter.getInstance();
    const open = async (name: string) => {
      await putAnswer();
      await router.navigate('childList', samples[name] ?? { objectName: 'accounts' });
      config.value = { view, viewModel: new ChildListViewModel({ router, localStore: router.localStore }) };
    };
    const [first = '', ...others] = Object.keys(samples);
    const module = make('div', {}, ...HtmlUtils.stringToNodeArray('<kx-module config="[[config]]"></kx-module>'));
    host.append(
      choice([first, ...others], (sample) => void open(sample)),
      module,
    );
    // Gives `[[config]]` in the markup its value. The returned function is also the cleanup of the
    // piece.
    const unbind = bindNodes(module, { $data: { config } });
    placeDialogs(host);
    createNavigationTracker();
    void open(first);
    return unbind;
  },
};
