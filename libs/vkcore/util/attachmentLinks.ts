const prefix = 'attachment-file:';

/** Stands in a record for the contents of a file that waits in the upload store. */
export function generateAttachmentFileLinkFromFilename(fileName: string): string {
  return prefix + fileName;
}

export function isAttachmentFileLink(value: unknown): value is string {
  return typeof value === 'string' && value.startsWith(prefix);
}

export function getFilenameFromAttachmentFileLink(link: string): string {
  return isAttachmentFileLink(link) ? link.slice(prefix.length) : link;
}
