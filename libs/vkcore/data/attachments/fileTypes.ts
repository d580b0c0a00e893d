/** File extensions and media types of attachments. */
const types = {
  IMAGE_PNG: 'png',
  IMAGE_JPG: 'jpg',
  IMAGE_JPEG: 'jpeg',
  IMAGE_BMP: 'bmp',
  VIDEO_MPEG: 'mpeg',
  VIDEO_MP4: 'mp4',
  VIDEO_MOV: 'mov',
  AUDIO_WAV: 'wav',
  TXT: 'txt',
  PDF: 'pdf',
  PPT: 'ppt',
  MIME_IMAGE_PNG: 'image/png',
  MIME_IMAGE_JPG: 'image/jpg',
  MIME_IMAGE_JPEG: 'image/jpeg',
  MIME_IMAGE_BMP: 'image/bmp',
  MIME_VIDEO_MPEG: 'video/mpeg',
  MIME_VIDEO_MP4: 'video/mp4',
  MIME_VIDEO_MOV: 'video/quicktime',
  /** Doesn't begin with "audio/". */
  MIME_AUDIO_WAV: 'application/wav',
  MIME_TEXT: 'text/plain',
  MIME_PDF: 'application/pdf',
  MIME_PPT: 'application/vnd.ms-powerpoint',
  MIME_DEFAULT: 'application/octet-stream',
} as const;

/** Content types to send with files, by extension. `unknownType` is sent for all others. */
const contentTypes: Readonly<Record<string, string>> = {
  [types.IMAGE_PNG]: types.MIME_IMAGE_PNG,
  [types.IMAGE_JPEG]: types.MIME_IMAGE_JPEG,
  [types.IMAGE_JPG]: types.MIME_IMAGE_JPG,
  [types.IMAGE_BMP]: types.MIME_IMAGE_BMP,
  [types.VIDEO_MPEG]: types.MIME_VIDEO_MPEG,
  [types.AUDIO_WAV]: types.MIME_AUDIO_WAV,
  [types.VIDEO_MP4]: types.MIME_VIDEO_MP4,
  [types.TXT]: types.MIME_TEXT,
  [types.PDF]: types.MIME_PDF,
  [types.PPT]: types.MIME_PPT,
};

/** Extensions that the device needs to open and play files, by content type. Documents aren't included. */
const extensions: Readonly<Record<string, string>> = {
  [types.MIME_IMAGE_PNG]: types.IMAGE_PNG,
  [types.MIME_IMAGE_JPEG]: types.IMAGE_JPEG,
  [types.MIME_IMAGE_JPG]: types.IMAGE_JPG,
  [types.MIME_IMAGE_BMP]: types.IMAGE_BMP,
  [types.MIME_VIDEO_MPEG]: types.VIDEO_MPEG,
  [types.MIME_AUDIO_WAV]: types.AUDIO_WAV,
  [types.MIME_VIDEO_MP4]: types.VIDEO_MP4,
  [types.MIME_VIDEO_MOV]: types.VIDEO_MOV,
};

const find = (table: Readonly<Record<string, string>>, name: string) =>
  Object.hasOwn(table, name) ? table[name] : undefined;

/** Content type for files of unknown type. */
export const unknownType = types.MIME_DEFAULT;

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
  [/^\x89PNG/, types.MIME_IMAGE_PNG],
  [/^\xff\xd8\xff/, types.MIME_IMAGE_JPEG],
  [/^BM/, types.MIME_IMAGE_BMP],
  [/^RIFF....WAVE/s, types.MIME_AUDIO_WAV],
  [/^....ftypqt/s, types.MIME_VIDEO_MOV],
  [/^....ftyp/s, types.MIME_VIDEO_MP4],
];

/** Recognizes a file's type by its first bytes. For files whose name has no extension. */
export async function recognizeType(content: Blob): Promise<string | undefined> {
  const bytes = new Uint8Array(await content.slice(0, 16).arrayBuffer());
  const text = String.fromCharCode(...bytes);
  return signatures.find(([pattern]) => pattern.test(text))?.[1];
}
