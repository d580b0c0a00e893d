/*
 * Runs the attachment actions against the shared store and checks the entries they leave behind.
 * Uploads and fetched files are read from the `detail` slice under one screen key, while the
 * outcome of a commit is read from the `row` slice.
 */
import { expect, test } from 'vitest';
import { useCore } from '../../definition/server.testing.ts';
import { store } from '../../state/store.ts';
import { commitAttachments, commitAttachmentsReset } from './commitAttachments.ts';
import { fetchAttachment } from './fetchAttachment.ts';
import { uploadAttachment, uploadAttachmentBlob } from './uploadAttachment.ts';

const key = 'screen';

const core = useCore();

/**
 * Reads the store on each call, so an assertion after a dispatch sees the new entries.
 */
const files = () => store.getState().detail[key]?.attachments;

test('a new file is stored for its record, and a rejected file leaves no entry', async () => {
  const picture = new File([Uint8Array.of(0xff, 0xd8, 0xff)], 'boat.jpg');
  await store.dispatch(uploadAttachmentBlob(key, picture, 0));
  // The stored name gets a suffix before its extension, so only its pattern can be checked.
  const storedFile = { isLoading: false, data: expect.stringMatching(/^boat_\w+\.jpg$/), contentType: 'image/jpg' };
  expect(files()).toEqual({ 0: expect.objectContaining(storedFile) });
  await store.dispatch(uploadAttachment(key, 'file:///etc/passwd', 1));
  expect(Object.keys(files() ?? {})).toEqual(['0']);
});

test("screens get an error for a file that can't be found, and for files without a record", async () => {
  // With no local copy, `fetchAttachment` goes on to `requireServer`, whose error becomes the
  // entry's error.
  core.phone.network.goOffline();
  await store.dispatch(fetchAttachment(key, 7, { objectName: 'deals', row: { Note: { items: [] } } }));
  expect(files()?.[7]).toMatchObject({ isLoading: false, error: 'Remote getAttachment request while offline' });

  await store.dispatch(commitAttachments([], []));
  const error = 'Incorrect inputs. Cannot prepare attachments to share';
  expect(store.getState().row.attachments).toEqual({ isLoading: false, success: false, error });
  store.dispatch(commitAttachmentsReset());
  expect(store.getState().row).toEqual({});
});
