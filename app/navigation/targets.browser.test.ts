import { beforeEach, expect, test } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { getItems } from '../userAccess/navigatorItems.ts';
import type { NavigationParameters } from './navigationParameters.ts';
import { targets } from './targets.ts';

useOfflineApp();

beforeEach(() => services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim' }));

/**
 * Names that aren't in the menu. "usage" and "notifications" are missing, since only outside links can contain them.
 */
const named = [
  'aroundMe',
  'callsToLog',
  'conversationMessages',
  'devSettings',
  'interactions',
  'login',
  'notifyPicker',
  'pendingSync',
  'salesSuggestions',
  'wrapUps',
];

const screens = Object.keys(import.meta.glob('../screens/*/viewModel.ts')).map((path) => path.split('/').at(-2));

test('opens every existing screen from some control, and no missing one', async () => {
  const row = await sampleRecord('accounts', { PartyId: 7 });
  const attachment = row.getDefinition().typeDefinition.getAttachmentTypeName() ?? '';
  const openings: readonly NavigationParameters[] = [
    { childObject: { name: 'contacts' } },
    { childObject: { name: 'contacts', type: 'edit' }, hierarchical: true },
    { childObject: { name: 'notes' } },
    { childObject: { name: attachment } },
    { childObject: { name: attachment, type: 'create' } },
  ];
  const objectNames = [...named, ...(await getItems()).map(({ name }) => name)];
  const states = Object.values(targets).flatMap((find) =>
    objectNames.flatMap((objectName) => openings.map((parameters) => find({ objectName, row, parameters }).state)),
  );
  expect(new Set(states)).toEqual(new Set(screens));
});
