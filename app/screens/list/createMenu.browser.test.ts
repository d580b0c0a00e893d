/*
 * Checks which create actions a list offers in its header, which ones stay on its cards, and where
 * two of the menu choices lead. The first test builds the menu on a simulated phone for a table of
 * record types, rights and layouts. The second one replaces the router's navigate method and the
 * camera, then compares the recorded navigation calls. Spies are restored after each test, so no
 * case inherits the answers of another.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { Runtime, services } from 'vkcore';
import { startOffline } from '../../common/offlineApp.testing.ts';
import { press, useElementPage } from '../../kestrix-composites/kx-vkm/packPage.testing.ts';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { VkRouter } from '../../shell/router.ts';
import { buildCreateMenu, create } from './createMenu.ts';

useElementPage();
afterEach(() => vi.restoreAllMocks());

/**
 * The value repeats the name, so an action taken over from the layout is recognizable in the menu.
 * That is why the leads case expects 'createFromBusinessCard' where contacts expect 'SCANCARD'.
 */
const action = (name: string): ContextualAction => ({ name, label: name, value: name, icon: '', type: 'regular' });
const [book, card] = ['createFromAddressBook', 'createFromBusinessCard'];

it.for([
  { objectName: 'accounts', icon: 'plus', menu: [] },
  { objectName: 'accounts', createAccess: false, icon: '', menu: [] },
  { objectName: 'accounts', layout: ['edit'], icon: '', menu: [] },
  { objectName: 'contacts', icon: 'plus', menu: ['CREATENEWCONTACT', 'ADDFROMADDRESSBOOK', 'SCANCARD'] },
  { objectName: 'contacts', isBrowser: true, icon: 'plus', menu: [] },
  {
    objectName: 'leads',
    declared: [book, card],
    layout: ['create', card, 'edit'],
    icon: 'plus',
    menu: ['CREATENEWSALESLEAD', card],
  },
  { objectName: 'assets', icon: 'overflow_horizontal', menu: ['CREATENEWASSET', 'SEARCHLIST'] },
  { objectName: 'assets', createAccess: false, icon: 'overflow_horizontal', menu: ['SEARCHLIST'] },
])('offers to create records in the header, but not on cards: %j', async (testCase) => {
  // By default, the user may create records and the application definition declares no import
  // actions, so people get the built-in ones.
  const { objectName, createAccess = true, layout = ['create', 'edit'], declared = [], isBrowser } = testCase;
  const runtime = await startOffline(new SimulatedPhone({ platform: isBrowser ? 'web' : 'ios' }));
  onTestFinished(() => runtime.end());
  vi.spyOn(services.AppSettingsProvider.prototype, 'getCardScanSettings').mockResolvedValue({ enableCardScan: true });
  vi.spyOn(services.ActionDefinitionProvider.prototype, 'getAllActions').mockResolvedValue(
    declared.map((id) => ({ id })),
  );
  const entity = { name: objectName, label: objectName, labelSingular: objectName, createAccess };
  const { header, cardActions } = await buildCreateMenu(objectName, entity, layout.map(action));
  expect([header.icon, header.actions.map(({ value }) => value)]).toEqual([testCase.icon, testCase.menu]);
  // Holds for each case: 'create' never stays on the cards, even if the user has no right to
  // create, and neither does the business card action of leads.
  expect(cardActions).toEqual([action('edit')]);
});

it('opens the form with a person from the address book, or with a photo of a business card', async () => {
  createNavigationTracker();
  const navigate = vi.spyOn(VkRouter.getInstance(), 'navigate').mockResolvedValue(true);
  const photo = { path: 'file:///card.jpg', recognizedText: 'Kim Lee' };
  vi.spyOn(Runtime.current.platform.camera, 'getPhoto').mockResolvedValue(photo);
  create('contacts', { label: '', value: 'ADDFROMADDRESSBOOK' });
  create('contacts', { label: '', value: 'SCANCARD' });
  await press('Take a photo');
  const form = (contextParams: object) => ['edit', { objectName: 'contacts', type: 'create', contextParams }];
  // Polls because the second navigation only follows once the photo has been taken. The order
  // matters too: the address book navigates without waiting for the user.
  await expect
    .poll(() => navigate.mock.calls)
    .toEqual([form({ importContact: true }), form({ businessCard: true, url: photo, photoTaken: true })]);
});
