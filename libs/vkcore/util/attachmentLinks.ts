import { type ChangeTree, isChildChange } from './changes.ts';

/** Screens also put this around file names themselves. */
const mark = '%%';

/** Returns the value that a record contains instead of an attached file while the file is in the upload store. */
export function generateAttachmentFileLinkFromFilename(fileName: string): string {
  return mark + fileName + mark;
}

export function isAttachmentFileLink(value: unknown): value is string {
  return typeof value === 'string' && value.length > 2 * mark.length && value.startsWith(mark) && value.endsWith(mark);
}

export function getFilenameFromAttachmentFileLink(link: string): string {
  return isAttachmentFileLink(link) ? link.slice(mark.length, -mark.length) : link;
}

/** Returns the names of the files that have to be sent to the server with these changes. */
export function findLinkedFiles(changes: ChangeTree): readonly string[] {
  return Object.values(changes).flatMap((change) => {
    if (isChildChange(change)) {
      return change.children.flatMap((item) => (item.type === 'deleted' ? [] : findLinkedFiles(item.changes)));
    }
    const value = change.change === 'deleted' ? undefined : change.value;
    return isAttachmentFileLink(value) ? getFilenameFromAttachmentFileLink(value) : [];
  });
}
