import { actions, offline, services, state, util } from 'vkcore';
import { DemoDataProvider } from '../../common/demoDataProvider.ts';
import { KeywordsStoreProvider } from '../../common/keywordsStoreProvider.ts';
import { StaticFeaturesProvider } from '../../common/staticFeaturesProvider.ts';
import { actionsWithLog } from '../actions.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const key = 'workbench-demo';
const { store } = state;

const describeSession = async () => ({
  demonstration: util.Utility.isInDemoMode(),
  user: await services.UserSettingsProvider.getInstance().get('PartyName'),
});

async function list(objectName: string, attribute: string): Promise<readonly string[] | string> {
  if (!util.Utility.isInDemoMode()) return 'Start the demo first.';
  await store.dispatch(actions.fetch(key, { objectName }));
  const { data, error } = store.getState().list[key] ?? {};
  return error ?? (data?.rows ?? []).map((row) => `${row.getPrimaryDisplayAttributeName()}, ${row.get(attribute)}`);
}

export const piece: Piece = {
  title: 'Demo without a server',
  render(host) {
    host.append(
      make(
        'p',
        { className: 'workbench-note' },
        'The demo replaces the records on this device, also in the app, until you leave it. Pending writes are kept for their user.',
      ),
      actionsWithLog({
        Start: () => offline.DemoSessionManager.init(DemoDataProvider).then(describeSession),
        Accounts: () => list('accounts', 'City'),
        Appointments: () => list('appointments', 'ActivityStartDate'),
        Leave: () => util.Utility.exitDemoMode().then(describeSession),
        'Packaged keywords': KeywordsStoreProvider.getKeywords,
        'Static features': StaticFeaturesProvider.getStaticFeatures,
      }),
    );
  },
};
