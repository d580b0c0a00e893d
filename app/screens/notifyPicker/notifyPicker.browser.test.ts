/*
 * Checks when the late-message screen accepts that an appointment has no participants. It runs the
 * view model's check on an appointment that the store doesn't know, on one with a key made on the
 * device, and on one that a detail entry contains. The first has to reject, the others have to
 * resolve.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { actions, model, services, state, util } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import NotifyPickerViewModel from './viewModel.ts';

const app = useOfflineApp();
let visit: ScreenVisit;

beforeEach(() => {
  app.runtime.provide(screenLoader, async () => emptyScreen);
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', PartyId: '7' });
  visit = new ScreenVisit('notifyPicker-1');
});

afterEach(() => visit.end());

it('throws if the participants are unknown offline', async () => {
  const router = VkRouter.getInstance();
  await router.navigate('notifyPicker', { objectName: 'appointments' });
  // Constructed directly, so `open` doesn't run and the test can pass its own visit.
  const screen = new NotifyPickerViewModel({ router, localStore: router.localStore });
  const appointment = await sampleRecord('appointments', { ActivityId: 1 });
  await expect(screen._checkForContactsAndResources(visit, appointment)).rejects.toThrow('participants are unknown');
  const ownKey = util.Utility.getPrimaryKeyFromObjectId(7);
  await screen._checkForContactsAndResources(visit, await sampleRecord('appointments', { ActivityId: ownKey }));
  // The page has to contain the same row object, because the check finds the appointment's entry
  // by identity.
  const page = Object.assign(new model.CollectionOfRows(), { rows: [appointment] });
  state.store.dispatch(actions.fetchDetailRemoteSuccess('summary-1', false, false, page));
  await screen._checkForContactsAndResources(visit, appointment);
});
