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

const action = (name: string): ContextualAction => ({ name, label: name, value: name, icon: '', type: 'regular' });
const [book, card] = ['createFromAddressBook', 'createFromBusinessCard'];

it.for([
  { of: 'accounts', icon: 'plus', menu: [] },
  { of: 'accounts', createAccess: false, icon: '', menu: [] },
  { of: 'accounts', layout: ['edit'], icon: '', menu: [] },
  { of: 'contacts', icon: 'plus', menu: ['CREATENEWCONTACT', 'ADDFROMADDRESSBOOK', 'SCANCARD'] },
  { of: 'contacts', isBrowser: true, icon: 'plus', menu: [] },
  {
    of: 'leads',
    declared: [book, card],
    layout: ['create', card, 'edit'],
    icon: 'plus',
    menu: ['CREATENEWSALESLEAD', card],
  },
  { of: 'assets', icon: 'overflow_horizontal', menu: ['CREATENEWASSET', 'SEARCHLIST'] },
  { of: 'assets', createAccess: false, icon: 'overflow_horizontal', menu: ['SEARCHLIST'] },
])('offers to create records in the header, but not on cards: %j', async (facts) => {
  const { of, createAccess = true, layout = ['create', 'edit'], declared = [], isBrowser } = facts;
  const runtime = await startOffline(new SimulatedPhone({ platform: isBrowser ? 'web' : 'ios' }));
  onTestFinished(() => runtime.end());
  vi.spyOn(services.AppSettingsProvider.prototype, 'getCardScanSettings').mockResolvedValue({ enableCardScan: true });
  vi.spyOn(services.ActionDefinitionProvider.prototype, 'getAllActions').mockResolvedValue(
    declared.map((id) => ({ id })),
  );
  const entity = { name: of, label: of, labelSingular: of, createAccess };
  const { header, cardActions } = await buildCreateMenu(of, entity, layout.map(action));
  expect([header.icon, header.actions.map(({ value }) => value)]).toEqual([facts.icon, facts.menu]);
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
  await expect
    .poll(() => navigate.mock.calls)
    .toEqual([form({ importContact: true }), form({ businessCard: true, url: photo, photoTaken: true })]);
});
