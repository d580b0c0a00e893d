export type FileKind = 'audio' | 'video' | 'document' | 'photo' | 'link' | 'file';

const audio = new Set(['audio', 'mp3', 'wav', 'm4a', 'ogg']);
const video = new Set(['video', 'mp4', 'mov', 'mkv', 'avi', '3gp']);
const documents = new Set([
  'text',
  'pdf',
  'rtf',
  'iwork',
  'msword',
  'ms-word',
  'ms-excel',
  'ms-powerpoint',
  'openxmlformats-officedocument',
]);

/** "vnd.ms-excel" has "ms-excel" between its points, "x-pdf" has "pdf" between its hyphens. */
const partsOf = (subtype: string) => [...subtype.split('.'), ...subtype.split(/[.-]/)];

/** What people would call a file, by its content type: "image/png". */
export function fileKindOf(contentType: unknown): FileKind {
  const [type = '', subtype = ''] = typeof contentType === 'string' ? contentType.toLowerCase().split('/') : [];
  if (audio.has(type) || audio.has(subtype)) return 'audio';
  if (video.has(type) || video.has(subtype)) return 'video';
  if (documents.has(type) || partsOf(subtype).some((part) => documents.has(part))) return 'document';
  return type === 'image' ? 'photo' : 'file';
}
