import { getTextLocale } from '../i18n/textLocale.ts';
import type { IconName } from '../icons/names.ts';

/** "url" is a link to a web page, without a file. */
export type AttachmentKind = 'image' | 'video' | 'audio' | 'file' | 'url';

/** The app's own recordings have a type that isn't among the audio types. */
const isAudio = (type: string) => type.includes('audio') || type === 'application/wav';

export function kindOf(contentType: string | null | undefined): AttachmentKind {
  const type = contentType?.toLowerCase();
  if (!type) return 'url';
  if (type.includes('image')) return 'image';
  if (/video|application\/(mkv|3gp)/.test(type)) return 'video';
  return isAudio(type) ? 'audio' : 'file';
}

const extensionOf = (fileName: string) => /\.([^.]+)$/.exec(fileName)?.[1] ?? '';

/** Returns the file name without its extension. */
export const getFileTitle = (fileName: string): string => fileName.replace(/\.[^.]*$/, '');

export function getFileIcon(fileName: string): IconName {
  const extension = extensionOf(fileName).toLowerCase();
  if (extension === 'pdf') return 'file-pdf';
  if (/^(png|jpe?g|bmp|gif|webp|heic)$/.test(extension)) return 'library_image';
  if (/^(mp4|mpe?g|mov|mkv|3gp)$/.test(extension)) return 'video_on';
  if (/^(wav|mp3|m4a|aac|ogg)$/.test(extension)) return 'file_music';
  return /^html?$/.test(extension) ? 'file_web' : 'file_doc';
}

export function formatFileSize(bytes: number): string {
  const [unit, size] = bytes < 1e6 ? ['kilobyte', Math.ceil(bytes / 1e3)] : ['megabyte', bytes / 1e6];
  const options = { style: 'unit', unit, maximumFractionDigits: 1 } as const;
  return new Intl.NumberFormat(getTextLocale(), options).format(size);
}

/** Returns a description such as "PDF - 3.2 MB". */
export const describeFile = (fileName: string, contentType: string, bytes: number): string =>
  `${extensionOf(fileName).toUpperCase() || contentType} - ${formatFileSize(bytes)}`;
