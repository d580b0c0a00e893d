import { type ChangeTree, getNewValue, isChildChange } from './changes.ts';

/** Encloses the file name. Screens also put this around file names themselves. */
const delimiter = '%%';

/** Returns the value that a record contains instead of an attached file while the file is in the upload store. */
export function generateAttachmentFileLinkFromFilename(fileName: string): string {
  return delimiter + fileName + delimiter;
}

export function isAttachmentFileLink(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    value.length > 2 * delimiter.length &&
    value.startsWith(delimiter) &&
    value.endsWith(delimiter)
  );
}

export function getFilenameFromAttachmentFileLink(link: string): string {
  return isAttachmentFileLink(link) ? link.slice(delimiter.length, -delimiter.length) : link;
}

/** Returns the names of the files that have to be sent to the server with these changes. */
export function findLinkedFiles(changes: ChangeTree): readonly string[] {
  return Object.values(changes).flatMap((change) => {
    if (isChildChange(change)) {
      return change.children.flatMap((item) => (item.type === 'deleted' ? [] : findLinkedFiles(item.changes)));
    }
    const value = getNewValue(change);
    return isAttachmentFileLink(value) ? getFilenameFromAttachmentFileLink(value) : [];
  });
}
