import { FileError, type FilePlace } from './index.ts';

const refusedNames = new Set(['', '.', '..']);

/**
 * Returns the names from the root down to a place, including the root's. Throws for paths that could lead elsewhere.
 */
export function folderPath({ root, path }: FilePlace): readonly string[] {
  if (path === '') return [root];
  const names = path.split('/');
  if (names.some((name) => refusedNames.has(name) || name.includes('\\') || name.includes('\0'))) {
    throw new FileError('invalid-path', `"${path}" is not a valid path`);
  }
  return [root, ...names];
}

/** Returns the folder and the name of an entry. Throws for a root, which can't be written, moved or removed. */
export function entryPath(place: FilePlace): { readonly folder: readonly string[]; readonly name: string } {
  const folder = folderPath(place);
  const name = folder.at(-1);
  if (folder.length === 1 || name === undefined)
    throw new FileError('invalid-path', `"${place.root}" is a root, not a file`);
  return { folder: folder.slice(0, -1), name };
}
