/*
 * Runs the shared file cases on the browser's private files, then checks object URLs and content
 * that stops being readable, which need a real page. The tests share one folder of the origin, so
 * it is removed before and after each of them.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { BrowserFiles } from './browser.ts';
import { fileCases } from './files.cases.ts';

async function removeAll(): Promise<void> {
  const top = await navigator.storage.getDirectory();
  // Creates the folder first, since removing a missing one rejects with a `NotFoundError`.
  await top.getDirectoryHandle('files', { create: true });
  await top.removeEntry('files', { recursive: true });
}

beforeEach(removeAll);
afterEach(removeAll);

test.each(fileCases)('browser files $title', async ({ act, result }) => {
  expect(await act(new BrowserFiles())).toEqual(result);
});

test('a page can show a browser file until its URL is released', async () => {
  const files = new BrowserFiles();
  const place = { root: 'data', path: 'square.svg' } as const;
  await files.write(place, '<svg xmlns="http://www.w3.org/2000/svg" width="7" height="7"/>');
  const url = await files.url(place);
  const show = async () => {
    const image = new Image();
    image.src = url;
    await image.decode();
    return image.width;
  };
  expect(await show()).toBe(7);
  files.releaseUrl(url);
  await expect(show()).rejects.toThrow();
});

test('a browser file keeps its old content if the new content cannot be read', async () => {
  const files = new BrowserFiles();
  const place = { root: 'data', path: 'a' } as const;
  await files.write(place, 'old');
  const top = await navigator.storage.getDirectory();
  const source = await top.getFileHandle('source', { create: true });
  const writable = await source.createWritable();
  await writable.write('new');
  await writable.close();
  const unreadable = await source.getFile();
  // A `File` refers to its entry instead of holding the bytes, so from here on reading it fails.
  await top.removeEntry('source');
  await expect(files.write(place, unreadable)).rejects.toMatchObject({ code: 'not-found' });
  expect(await files.readText(place)).toBe('old');
  // New content goes to a separate file first, so the failed write leaves no empty "new" in the
  // folder.
  await expect(files.write({ root: 'data', path: 'new' }, unreadable)).rejects.toThrow();
  expect(await files.list({ root: 'data', path: '' })).toEqual([{ name: 'a', kind: 'file' }]);
});
