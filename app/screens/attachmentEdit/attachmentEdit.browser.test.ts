/*
 * Runs the attachment form's view model against an offline app with a simulated phone, and checks
 * what becomes of a photo that is lost. `takePhoto` navigates to the form, takes a picture and
 * types a description, and each test then removes files at a chosen moment. The second test reads
 * the saved draft, reopens the screen from it and compares the result. The steps must run in this
 * order, because the draft can only name the photo once it has been stored.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { offline, services, webstore } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { handleNavigation, reopenScreen } from '../../navigation/actionHandler.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { unpackDraft } from '../../records/drafts/screenDraft.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import { placeDialogs } from '../../start/placeDialogs.ts';
import { Constants } from '../../vocabulary/index.ts';
import AttachmentEditViewModel from './viewModel.ts';

const photoFile = { root: 'temp', path: 'shot.png' } as const;

const app = useOfflineApp();
let host: HTMLElement;

beforeEach(() => {
  // Navigation loads an empty screen, since `show` creates the view model itself.
  app.runtime.provide(screenLoader, async () => emptyScreen);
  webstore.WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  createNavigationTracker();
  host = document.createElement('div');
  document.body.append(host);
  placeDialogs(host);
});

afterEach(() => host.remove());

/**
 * The router must settle first, because the view model takes its state from the screen that the
 * router has reached. `isReady` turns true only after a draft has been restored.
 */
async function show(): Promise<AttachmentEditViewModel> {
  const router = VkRouter.getInstance();
  await router.settled;
  const screen = new AttachmentEditViewModel({ router, localStore: router.localStore });
  screen.connected();
  await vi.waitFor(() => expect(screen.isReady.value).toBe(true), 5000);
  return screen;
}

/** Opens the form for a new attachment, and takes a photo. */
async function takePhoto(): Promise<AttachmentEditViewModel> {
  const { files, fileUrls } = app.runtime.platform;
  await files.write(photoFile, new Blob(['photo']));
  app.phone.camera.answer(() => ({ path: fileUrls.of(photoFile) }));
  const account = await sampleRecord('accounts', { PartyId: 7, UpdateFlag: true });
  const childObject = { name: 'Attachment', isAttachmentType: true, type: 'create' } as const;
  handleNavigation(Constants.NAVIGATION_ACTION_CHILD_DRILLDOWN, 'accounts', account, undefined, { childObject });
  const screen = await show();
  // Passes the choice straight to the callback of the action sheet, so no sheet has to be opened.
  screen.callbackfun({ id: 'camera' });
  await vi.waitFor(() => expect(screen.items.value.length).toBe(2));
  const detail = { name: 'Description', value: 'The leaking valve' };
  screen.itemValueChange(new CustomEvent('formItemValueChange', { detail }));
  return screen;
}

/**
 * Index 1 is the description, because a form without a link shows the title first and the
 * description second.
 */
async function expectLostFile(screen: AttachmentEditViewModel): Promise<void> {
  await expect.element(page.getByText('The file is missing. Add it again.')).toBeVisible();
  expect(screen.files.value).toEqual([]);
  expect(screen.items.value[1]?.value.value).toBe('The leaking valve');
}

it('asks for the photo again when the phone has deleted it before it could be stored', async () => {
  // While copying fails, the photo stays unstored. `save` then has to check the size of the
  // original, which the test has removed by that time.
  app.phone.fail('files.copy', new Error('The device is full'));
  const screen = await takePhoto();
  await app.runtime.platform.files.remove(photoFile);
  await screen.save(new Event('submit'));
  await expectLostFile(screen);
  screen.leave();
});

it.each([
  ['restores the photo and the description', false],
  ['restores the description and asks for the photo again if the device has lost it', true],
])('%s after the app has ended', async (_, isLost) => {
  const screen = await takePhoto();
  const readDraft = async () => (await offline.readDrafts())[0]?.data ?? '';
  // Waits for the name of the stored copy. If the original were removed earlier, there might be
  // nothing to restore.
  await expect.poll(readDraft).toContain('shot_');
  app.phone.appLife.toBack();
  await expect.poll(readDraft).toContain('The leaking valve');
  const [draft] = (await unpackDraft(await readDraft())) ?? [];
  if (!draft) throw new Error('There is no draft');
  // Phones delete the camera's own files.
  await app.runtime.platform.files.remove(photoFile);
  const provider = await services.AttachmentsProvider.getInstance();
  // Takes the names of the stored copies from the draft and deletes these files, so that
  // `ChosenFile.restore` finds no content.
  if (isLost) await provider.clearTempFiles(JSON.stringify(draft.parameters).match(/shot_\w+\.png/g) ?? []);
  reopenScreen({ id: 'restored', name: draft.name, parameters: draft.parameters }, draft.opener);
  const restored = await show();
  if (isLost) await expectLostFile(restored);
  else expect(restored.files.value).toMatchObject([{ kind: 'image', fileName: expect.stringContaining('shot') }]);
  expect(restored.items.value[1]?.value.value).toBe('The leaking valve');
  for (const each of [screen, restored]) each.leave();
});
