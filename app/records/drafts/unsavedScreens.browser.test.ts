/*
 * Drives the storing of unsaved input with navigation, simulated phone events and window events,
 * then reads back which drafts the device holds. Each case opens forms through
 * protectUnsavedInput, which registers them under their router state. The object passed as
 * inputState is read again whenever a draft is packed, so changing it between two events plays the
 * part of typing or undoing. Ending a visit closes the screen but keeps its input as long as the
 * router can still go back to it.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { type model, offline, webstore } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import type { AlertChoice, ConfirmOptions } from '../../dialogs/alertOptions.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import { Constants } from '../../vocabulary/index.ts';
import { WayBack } from '../saving/refusedSave.ts';
import { ScreenVisit } from '../screenVisit.ts';
import { protectUnsavedInput } from './protectUnsavedInput.ts';
import { titleOfDraft } from './screenDraft.ts';
import { setInputStored } from './unsavedScreens.ts';

const app = useOfflineApp();
let router: VkRouter;

beforeEach(async () => {
  app.runtime.provide(screenLoader, async () => emptyScreen);
  webstore.WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  router = VkRouter.getInstance();
  await router.navigate('home');
});
/** Opens a form in the same way as its screen does. */
async function open(title: string, inputState: { isUnsaved: boolean }, record?: model.Row): Promise<ScreenVisit> {
  const row = record ?? (await sampleRecord('opportunities', { Name: 'Cold room' }));
  await router.navigate('edit', { objectName: 'opportunities' });
  const visit = new ScreenVisit(router.getCurrentStateId());
  const state = { effects: { isSaveDisabled: false, properties: [] }, editsBegan: '{}' };
  // Spreading inputState on each call lets later changes by the test reach the next draft. The
  // stored title also gets the record's name, as in "Edit opportunity: Cold room".
  protectUnsavedInput(visit, new WayBack(), () => ({ ...inputState, title, form: { row, state } }));
  return visit;
}

const readTitles = async () => (await offline.readDrafts()).map(({ data }) => titleOfDraft(data));

it('stores unsaved input when the app goes to the background, and shortly after typing or tapping', async () => {
  const inputState = { isUnsaved: false };
  const visit = await open('Edit opportunity', inputState);
  app.phone.appLife.toBack();
  expect(await readTitles()).toEqual([]);
  app.phone.appLife.toFront();
  inputState.isUnsaved = true;
  app.phone.appLife.toBack();
  expect(await readTitles()).toEqual(['Edit opportunity: Cold room']);

  // Calendars and other controls stop the events that they have handled.
  const button = document.createElement('button');
  // The listeners under test sit on the window in the capture phase, so they run before the button
  // can stop the event.
  for (const event of ['click', 'input']) button.addEventListener(event, (each) => each.stopPropagation());
  document.body.append(button);
  vi.useFakeTimers();
  try {
    // A draft is left from the switch to the background. The click finds nothing unsaved and
    // removes it, then the input stores it again.
    for (const [event, isUnsaved] of [
      ['click', false],
      ['input', true],
    ] as const) {
      inputState.isUnsaved = isUnsaved;
      // Goes on for 2 seconds without a pause.
      for (let count = 0; count < 4; count++) {
        button.dispatchEvent(new Event(event, { bubbles: true }));
        // The first event starts the timer, and the fourth step reaches its 2000 ms. A timer that
        // restarted with each event would only fire at 3500 ms, after the check.
        vi.advanceTimersByTime(500);
      }
      expect(await readTitles()).toHaveLength(isUnsaved ? 1 : 0);
    }
  } finally {
    vi.useRealTimers();
    button.remove();
  }
  visit.end();
});

it('names a new contact whose full name is still missing', async () => {
  const contact = await sampleRecord('contacts', { PersonFirstName: 'Ann', PersonLastName: 'Byrne' });
  const visit = await open('New contact', { isUnsaved: true }, contact);
  app.phone.appLife.toBack();
  expect(await readTitles()).toEqual(['New contact: Ann Byrne']);
  visit.end();
});

it("doesn't discard the input of a form behind the current screen when the user goes home", async () => {
  createNavigationTracker();
  const showConfirm = vi.fn<(options: ConfirmOptions<AlertChoice>) => void>();
  // Takes the place of the alert box, so that the test can read the question and answer it through
  // its callback.
  const box = Object.assign(document.createElement('kx-vkm-alert-box'), { className: 'kx-complete' });
  Object.defineProperty(box, 'showConfirm', { value: showConfirm });
  document.body.append(box);
  const inputState = { isUnsaved: true };
  const visit = await open('New task', inputState);
  await router.navigate('list', { objectName: 'tasks' });
  const screenAfterHome = () => {
    handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'home');
    return router.getCurrentStateName();
  };
  expect(screenAfterHome(), 'the app asks first').toBe('list');
  const [[question] = []] = showConfirm.mock.calls;
  // The question names the form because the list now covers it. For the current screen, no title
  // would be passed.
  expect(question?.message).toBe('“New task: Cold room” hasn’t been saved yet.');
  // The first choice keeps the input and returns to the form instead of going home.
  question?.callback?.(question.items[0]);
  expect(router.getCurrentStateName()).toBe('edit');
  inputState.isUnsaved = false;
  expect(screenAfterHome()).toBe('home');
  visit.end();
  box.remove();
});

it('lets the browser ask before it discards the first words if the device stores no drafts', async () => {
  const reload = () => {
    const event = new Event('beforeunload', { cancelable: true });
    window.dispatchEvent(event);
    return event.defaultPrevented;
  };
  const visit = await open('New contact', { isUnsaved: true });
  // The handler stores the draft during the event and only prevents unloading after storage has
  // failed.
  expect(reload(), 'with a database').toBe(false);
  visit.end();
  webstore.WebStoreFactory.getSessionStore().set('offline_readEnabled', false);
  const unprotected = await open('New lead', { isUnsaved: true });
  // Polls because the answer that the device can't keep drafts arrives asynchronously, and the
  // first reload may come before it.
  await expect.poll(reload).toBe(true);
  unprotected.end();
});

it('stores a draft later if the device was full at first', async () => {
  const visit = await open('New opportunity', { isUnsaved: true });
  expect(await readTitles()).toEqual([]);
  app.phone.fail('databases.execute', new Error('The device is full'));
  app.phone.appLife.toBack();
  expect(await readTitles()).toEqual([]);
  // A failed write clears the remembered text only when it has finished. Until then, the same text
  // counts as stored and is skipped, so the switch to the background is repeated until a write
  // succeeds.
  await vi.waitFor(async () => {
    app.phone.appLife.toFront();
    app.phone.appLife.toBack();
    expect(await readTitles()).toHaveLength(1);
  });
  visit.end();
});

it('deletes a draft when the input is saved or the user leaves the screen, and stores it again if the server refuses the save', async () => {
  const visit = await open('New opportunity', { isUnsaved: true });
  app.phone.appLife.toBack();
  setInputStored(visit.stateId, true);
  expect(await readTitles()).toEqual([]);
  // Stands for a refused save: the form counts as unsaved again and its draft is written anew.
  setInputStored(visit.stateId, false);
  expect(await readTitles()).toHaveLength(1);
  // Going back must come before the end of the visit, which drops only screens that the router no
  // longer knows.
  await router.goBack();
  visit.end();
  expect(await readTitles()).toEqual([]);
});

it('stores unsaved input on screens to which the user can go back', async () => {
  const first = await open('New call report', { isUnsaved: true });
  first.end();
  const second = await open('New contact', { isUnsaved: false });
  app.phone.appLife.toBack();
  // Packing stops at the last unsaved screen, so the untouched contact form is cut off and the
  // draft takes the report's title.
  expect(await readTitles()).toEqual(['New call report: Cold room']);
  app.phone.appLife.toFront();
  second.end();
  const third = await open('New lead', { isUnsaved: true });
  app.phone.appLife.toBack();
  const [draft] = await offline.readDrafts();
  expect(titleOfDraft(draft?.data ?? '')).toBe('New lead: Cold room');
  // The third form is unsaved, so the untouched second one stays in the draft to keep the way back
  // complete.
  expect(JSON.parse(JSON.parse(draft?.data ?? '').screens)).toHaveLength(3);
  setInputStored(first.stateId, true);
  // The rewrite isn't awaited by setInputStored, hence the polling. Only the stored report is
  // omitted from the draft.
  await expect
    .poll(async () => JSON.parse((await offline.readDrafts())[0]?.data ?? '').screens)
    .not.toContain('report');
  third.end();
});
