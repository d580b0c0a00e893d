import { type ChangeTree, isChildChange } from './changes.ts';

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

/** The names of the files that go to the server with these changes. */
export function findLinkedFiles(changes: ChangeTree): readonly string[] {
  return Object.values(changes).flatMap((change) => {
    if (isChildChange(change)) {
      return change.children.flatMap((item) => (item.type === 'deleted' ? [] : findLinkedFiles(item.changes)));
    }
    const value = change.change === 'deleted' ? undefined : change.value;
    return isAttachmentFileLink(value) ? getFilenameFromAttachmentFileLink(value) : [];
  });
}
