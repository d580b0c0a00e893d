/** Content types to send with files, by extension. `unknownType` is sent for all others. */
const contentTypes: Readonly<Record<string, string>> = {
  png: 'image/png',
  jpeg: 'image/jpeg',
  jpg: 'image/jpg',
  bmp: 'image/bmp',
  mpeg: 'video/mpeg',
  // Doesn't begin with "audio/", so `isAudioOrVideo` checks for this type separately.
  wav: 'application/wav',
  mp4: 'video/mp4',
  txt: 'text/plain',
  pdf: 'application/pdf',
  ppt: 'application/vnd.ms-powerpoint',
};

/** Extensions that the device needs to open and play files, by content type. Documents aren't included. */
const extensions: Readonly<Record<string, string>> = {
  'image/png': 'png',
  'image/jpeg': 'jpeg',
  'image/jpg': 'jpg',
  'image/bmp': 'bmp',
  'video/mpeg': 'mpeg',
  'application/wav': 'wav',
  'video/mp4': 'mp4',
  'video/quicktime': 'mov',
};

const find = (table: Readonly<Record<string, string>>, name: string) =>
  Object.hasOwn(table, name) ? table[name] : undefined;

/** Content type for files of unknown type. */
export const unknownType = 'application/octet-stream';

/** Returns null if the name ends with a dot. */
export function getContentTypeOfName(fileName: string): string | null {
  const extension = fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();
  return extension === '' ? null : (find(contentTypes, extension) ?? unknownType);
}

export function getExtensionOfType(contentType: string): string | null {
  return find(extensions, contentType) ?? null;
}

export function isAudioOrVideo(contentType: unknown): boolean {
  return typeof contentType === 'string' && /^(audio|video)\/|^application\/wav$/i.test(contentType);
}

const signatures: readonly (readonly [pattern: RegExp, type: string])[] = [
  [/^\x89PNG/, 'image/png'],
  [/^\xff\xd8\xff/, 'image/jpeg'],
  [/^BM/, 'image/bmp'],
  [/^RIFF....WAVE/s, 'application/wav'],
  [/^....ftypqt/s, 'video/quicktime'],
  [/^....ftyp/s, 'video/mp4'],
];

/** Recognizes a file's type by its first bytes. For files whose name has no extension. */
export async function recognizeType(content: Blob): Promise<string | undefined> {
  const bytes = new Uint8Array(await content.slice(0, 16).arrayBuffer());
  const text = String.fromCharCode(...bytes);
  return signatures.find(([pattern]) => pattern.test(text))?.[1];
}
