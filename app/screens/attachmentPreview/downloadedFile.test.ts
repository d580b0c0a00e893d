/*
 * Checks that a stored file reaches another app as a copy that carries its display name and the
 * same content.
 */
import { expect, it } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { openInOtherApp } from './downloadedFile.ts';

const app = useOfflineApp();

it("opens a copy with the file's real name in another app", async () => {
  const { files, fileUrls, fileOpener } = app.runtime.platform;
  if (!fileOpener) throw new Error('A phone has other apps');
  const storedFile = { root: 'cache', path: '300900000000117' } as const;
  await files.write(storedFile, new Blob(['Offer']));
  const contentType = 'application/pdf';
  const file = { path: fileUrls.of(storedFile), url: '', contentType, size: 5, release() {} };
  expect(await openInOtherApp(fileOpener, file, 'offer 3/4.pdf')).toBe(true);
  const [opened] = app.phone.fileOpener.opened;
  const copy = fileUrls.place(opened?.url ?? '');
  // The slash would start a folder named "offer 3", so "offer 3/4.pdf" has to become "offer
  // 3_4.pdf" before it is used in a path.
  expect(copy?.path).toMatch(/(^|\/)offer 3_4\.pdf$/);
  expect(copy && (await files.readText(copy))).toBe('Offer');
});
