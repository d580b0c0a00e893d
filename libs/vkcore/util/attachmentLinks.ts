/** Screens write it themselves around the name. */
const mark = '%%';

/** Stands in a record for the contents of a file that waits in the upload store. */
export function generateAttachmentFileLinkFromFilename(fileName: string): string {
  return mark + fileName + mark;
}

export function isAttachmentFileLink(value: unknown): value is string {
  return typeof value === 'string' && value.length > 2 * mark.length && value.startsWith(mark) && value.endsWith(mark);
}

export function getFilenameFromAttachmentFileLink(link: string): string {
  return isAttachmentFileLink(link) ? link.slice(mark.length, -mark.length) : link;
}
