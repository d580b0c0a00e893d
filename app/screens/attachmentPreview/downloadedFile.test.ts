import { expect, it } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { openInOtherApp } from './downloadedFile.ts';

const app = useOfflineApp();

it('opens a file in another app under its own name, not under the number that the device stores it by', async () => {
  const { files, fileUrls, fileOpener } = app.runtime.platform;
  if (!fileOpener) throw new Error('A phone has other apps');
  const kept = { root: 'cache', path: '300900000000117' } as const;
  await files.write(kept, new Blob(['Offer']));
  const contentType = 'application/pdf';
  const file = { path: fileUrls.of(kept), url: '', contentType, size: 5, release() {} };
  expect(await openInOtherApp(fileOpener, file, 'offer 3/4.pdf')).toBe(true);
  const [opened] = app.phone.fileOpener.opened;
  const place = fileUrls.place(opened?.url ?? '');
  expect(place?.path).toMatch(/(^|\/)offer 3_4\.pdf$/);
  expect(place && (await files.readText(place))).toBe('Offer');
});
