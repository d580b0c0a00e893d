import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { emptyScreen, useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import { placeDialogs } from '../../start/placeDialogs.ts';
import { Constants } from '../../vocabulary/index.ts';
import AttachmentEditViewModel from './viewModel.ts';

const photoFile = { root: 'temp', path: 'shot.png' } as const;

const app = useOfflineApp();
let host: HTMLElement;

beforeEach(() => {
  app.runtime.provide(screenLoader, async () => emptyScreen);
  createNavigationTracker();
  host = document.createElement('div');
  document.body.append(host);
  placeDialogs(host);
});

afterEach(() => host.remove());

async function open(): Promise<AttachmentEditViewModel> {
  const account = await sampleRecord('accounts', { PartyId: 7, UpdateFlag: true });
  const childObject = { name: 'Attachment', isAttachmentType: true, type: 'create' } as const;
  handleNavigation(Constants.NAVIGATION_ACTION_CHILD_DRILLDOWN, 'accounts', account, undefined, { childObject });
  const router = VkRouter.getInstance();
  const screen = new AttachmentEditViewModel({ router, localStore: router.localStore });
  screen.connected();
  await vi.waitFor(() => expect(screen.isReady.value).toBe(true), 5000);
  return screen;
}

it('shows an error when the phone has deleted the photo before it is saved', async () => {
  const { files, fileUrls } = app.runtime.platform;
  await files.write(photoFile, new Blob(['photo']));
  app.phone.camera.answer(() => ({ path: fileUrls.of(photoFile) }));
  const screen = await open();
  screen.callbackfun({ id: 'camera' });
  await vi.waitFor(() => expect(screen.files.value.length).toBe(1));
  await files.remove(photoFile);
  await screen.save(new Event('submit'));
  await expect.element(page.getByText('Couldn’t get the file from your device.')).toBeVisible();
  expect(screen.files.value).toEqual([]);
  screen.leave();
});
