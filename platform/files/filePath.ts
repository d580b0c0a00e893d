import { FileError, type FilePlace } from './index.ts';

const refused = new Set(['', '.', '..']);

/** The names from a root down to a place, the root's first. Refuses what could lead elsewhere. */
export function folderPath({ root, path }: FilePlace): readonly string[] {
  if (path === '') return [root];
  const names = path.split('/');
  if (names.some((name) => refused.has(name) || name.includes('\\') || name.includes('\0'))) {
    throw new FileError('invalid-path', `"${path}" is no path of a file`);
  }
  return [root, ...names];
}

/** Where an entry lies and what it is called there. A root is no entry: it cannot be written, moved or removed. */
export function entryPath(place: FilePlace): { readonly folder: readonly string[]; readonly name: string } {
  const folder = folderPath(place);
  const name = folder.at(-1);
  if (folder.length === 1 || name === undefined) throw new FileError('invalid-path', `"${place.root}" is no file`);
  return { folder: folder.slice(0, -1), name };
}
