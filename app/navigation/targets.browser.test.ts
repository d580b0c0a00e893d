import { beforeEach, expect, test } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import type { NavigationParameters } from '../shell/navigationParameters.ts';
import { getItems } from '../userAccess/navigatorItems.ts';
import { targets } from './targets.ts';

useOfflineApp();

beforeEach(() => services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim' }));

/**
 * Object names that aren't in the menu, but that controls of the app use. Only links from outside the app use "usage"
 * and "notifications", so they aren't listed.
 */
const objectNamesOutsideMenu = [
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

test('every existing screen can be opened by some control, and no control opens a missing screen', async () => {
  const row = await sampleRecord('accounts', { PartyId: 7 });
  const attachment = row.getDefinition().typeDefinition.getAttachmentTypeName() ?? '';
  const parameterSets: readonly NavigationParameters[] = [
    { childObject: { name: 'contacts' } },
    { childObject: { name: 'contacts', type: 'edit' }, hierarchical: true },
    { childObject: { name: 'notes' } },
    { childObject: { name: attachment } },
    { childObject: { name: attachment, type: 'create' } },
  ];
  const objectNames = [...objectNamesOutsideMenu, ...(await getItems()).map(({ name }) => name)];
  const states = Object.values(targets).flatMap((find) =>
    objectNames.flatMap((objectName) => parameterSets.map((parameters) => find({ objectName, row, parameters }).state)),
  );
  expect(new Set(states)).toEqual(new Set(screens));
});
