import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged } from '../../log/attempts.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { decodeBase64 } from '../../stores/base64.ts';
import { AttachmentUploadTempFileStore } from '../../stores/binaryFileStore.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import { failAs } from './failAs.ts';
import { getExtensionOfType, recognizeType } from './fileTypes.ts';

const createReadError = () =>
  new VKCoreError(VKCoreErrorCode.ATTACHMENT_FILE_READ_ERROR, 'Cannot read attachment file!');

/** Returns the store for files that the user has attached and the server doesn't have yet. */
export async function getUploadStore() {
  const store = await DocumentStoreRegistry.getAttachmentUploadTempStore();
  if (store) return store;
  throw createReadError();
}

/** Returns the content as Base64 text. Null if the file doesn't exist. Rejects if it can't be read. */
export async function getTempAttachmentData(fileName: string): Promise<string | null> {
  const store = await getUploadStore();
  const content = await store.findByKey(fileName);
  if (content === null && (await store.getFilePath(fileName)) !== null) throw createReadError();
  return content;
}

export async function getTextFromTempFileName(fileName: string): Promise<string> {
  return new TextDecoder().decode(decodeBase64((await getTempAttachmentData(fileName)) ?? ''));
}

/** File names can have up to 255 bytes. The store percent-encodes them, so one character can take nine bytes. */
function shorten(name: string, maxLength: number): string {
  const characters = [...name];
  while (encodeURIComponent(characters.join('')).length > maxLength) characters.pop();
  return characters.join('');
}

/** Creates a unique file name that is valid in a folder and still readable for users. */
function createTempFileName(name: string): string {
  const [, stem = '', extension = ''] = /^(.*?)(\.[^.]*)?$/s.exec(name.replace(/[^\p{L}\p{M}\p{N} ._-]/gu, '_')) ?? [];
  return `${shorten(stem, 180) || 'file'}_${crypto.randomUUID().slice(0, 8)}${shorten(extension, 40)}`;
}

/** Copies a file from the device's file system for a later upload, and returns the name of the copy. */
export const copyAttachmentFile = (url: string): Promise<string> =>
  failAs(VKCoreErrorCode.ATTACHMENT_FILE_WRITE_ERROR, 'Cannot copy temporary file', () =>
    logged('Failed to copy a file for upload: ', async () => {
      const store = await getUploadStore();
      if (!(store instanceof AttachmentUploadTempFileStore)) throw new Error('A browser cannot copy files');
      const { fileUrls } = Runtime.current.platform;
      const source = /^content:/i.test(url) ? await fileUrls.ofContent(url) : url;
      const name = getFileName(source);
      // Recordings are created in the upload store, so they don't have to be copied.
      if ((await store.getFilePath(name)) === source) return name;
      const tempName = createTempFileName(name.includes('.') ? name : await addExtension(name, source));
      await store.copyAttachmentFile(source, tempName);
      return tempName;
    }),
  );

/** Stores a file that the user picked in a browser, and returns its name in the upload store. */
export async function storeAttachmentBlob(file: File): Promise<string> {
  const name = createTempFileName(file.name);
  if (await (await getUploadStore()).upsert(name, undefined, file)) return name;
  throw new VKCoreError(VKCoreErrorCode.ATTACHMENT_FILE_WRITE_ERROR, 'Cannot copy temporary file');
}

/** Creates an empty file for a voice recording, and returns its path. */
export async function createEmptyTempAudioFile(): Promise<string> {
  const store = await getUploadStore();
  const name = createTempFileName('recording.wav');
  await store.upsert(name, undefined, new Blob([]));
  const path = await store.getFilePath(name);
  if (path) return path;
  throw new VKCoreError(VKCoreErrorCode.ATTACHMENT_FILE_WRITE_ERROR, 'Cannot copy temporary file');
}

export async function clearTempFiles(fileNames: readonly string[]): Promise<void> {
  if (fileNames.length === 0) return;
  await failAs(VKCoreErrorCode.ATTACHMENT_TEMP_FILE_CLEAR_ERROR, 'Cannot clear temporary files', async () =>
    (await getUploadStore()).clearTempFiles(fileNames),
  );
}

function getFileName(url: string): string {
  const name = url.replace(/[?#].*$/s, '').replace(/^.*\//s, '');
  try {
    return decodeURIComponent(name);
  } catch {
    // The name isn't percent-encoded.
    return name;
  }
}

/** Adds the extension that matches the content, because other apps share pictures with names such as "image:123". */
async function addExtension(name: string, url: string): Promise<string> {
  const { fileUrls, files } = Runtime.current.platform;
  const place = fileUrls.place(url);
  const type = place && (await recognizeType(await files.readBlob(place)));
  const extension = type && getExtensionOfType(type);
  return extension ? `${name.replace(':', '_')}.${extension}` : name;
}
