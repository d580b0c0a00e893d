/*
 * Describes the behavior of a `Files` implementation as data: each case runs some calls and
 * returns what they gave, and a test file compares that with the expected result. Expected
 * failures pass through `outcome`, which turns a rejection into its error code, so that they can
 * be compared like values. The cases reuse the same short paths, so each needs a device without
 * files.
 */
import type { FilePlace, Files } from './index.ts';

interface Case {
  readonly title: string;
  /** Gets a device without files. */
  readonly act: (files: Files) => Promise<unknown>;
  /**
   * Compared by deep equality. Where it is a `Set`, the order and number of equal outcomes don't
   * matter, but one different outcome fails the case.
   */
  readonly result: unknown;
}

const at = (path: string): FilePlace => ({ root: 'data', path });

/** Returns the error's code, or the result if there is no error. */
const outcome = (work: Promise<unknown>) =>
  work.catch((error: unknown) => (error instanceof Error && 'code' in error ? error.code : error));

/** Requirements for the files of every device. */
export const fileCases: readonly Case[] = [
  {
    title: 'replace an existing file and create missing folders',
    // The second text is shorter than the first, so remains of the old content would show. The
    // same path below "cache" must be a separate file; byte 65 is "A".
    act: async (files) => {
      await files.write(at('logs/today/a.txt'), 'long and old');
      await files.write(at('logs/today/a.txt'), 'néw');
      await files.write({ root: 'cache', path: 'logs/today/a.txt' }, new Uint8Array([65]));
      return [
        await files.readText(at('logs/today/a.txt')),
        await files.readText({ root: 'cache', path: 'logs/today/a.txt' }),
      ];
    },
    result: ['néw', 'A'],
  },
  {
    title: 'lose nothing if several texts are appended at the same time',
    // The appends start without waiting for each other. Each one writes at the size it finds, so
    // two that overlap would write to the same position and lose a piece. The result also requires
    // that they run in the order of the calls. Byte 51 is "3".
    act: async (files) => {
      const pieces = ['1', new Blob(['2']), new Uint8Array([51]), '4', '5'];
      await Promise.all(pieces.map((piece) => files.append(at('new/log'), piece)));
      return files.readText(at('new/log'));
    },
    result: '12345',
  },
  {
    title: 'report names, kinds, sizes and dates',
    // "é" takes two bytes in UTF-8, so a size of 2 shows that bytes are counted, not characters.
    // Making "a" again must keep its subfolder, and a root that was never written to lists as
    // empty.
    act: async (files) => {
      const before = Date.now();
      await files.write(at('b.json'), 'é');
      await files.makeFolder(at('a/sub'));
      await files.makeFolder(at('a'));
      const { modified, ...file } = await files.stat(at('b.json'));
      // The time differs in each run, so it is only checked to lie within a second of the test,
      // which allows for coarse file times.
      return [
        file,
        modified >= before - 1000 && modified <= Date.now() + 1000,
        await files.stat(at('a')),
        await files.list(at('')),
        await files.list(at('a/sub')),
        await files.list({ root: 'temp', path: '' }),
      ];
    },
    result: [
      { name: 'b.json', kind: 'file', size: 2 },
      true,
      { name: 'a', kind: 'folder', size: 0, modified: 0 },
      [
        { name: 'a', kind: 'folder' },
        { name: 'b.json', kind: 'file' },
      ],
      [],
      [],
    ],
  },
  {
    title: 'return content that stays readable after the file is removed',
    // The blob must hold its own copy of the content. Its type can only come from the extension,
    // since the file was written as plain text.
    act: async (files) => {
      await files.write(at('a.png'), 'picture');
      const blob = await files.readBlob(at('a.png'));
      await files.remove(at('a.png'));
      return [blob.type, await blob.text()];
    },
    result: ['image/png', 'picture'],
  },
  {
    title: 'move a file, but never replace another one',
    // Renaming "b" to itself also gives "exists", because the target is found to be there. Both
    // refusals must leave "b" in its folder.
    act: async (files) => {
      await files.write(at('a'), 'a');
      await files.write(at('b'), 'b');
      await files.rename(at('a'), { root: 'documents', path: 'new/a' });
      return [
        await outcome(files.rename(at('b'), { root: 'documents', path: 'new/a' })),
        await outcome(files.rename(at('b'), at('b'))),
        await files.readText({ root: 'documents', path: 'new/a' }),
        await files.list(at('')),
      ];
    },
    result: ['exists', 'exists', 'a', [{ name: 'b', kind: 'file' }]],
  },
  {
    title: 'copy a file, and replace an existing one',
    act: async (files) => {
      await files.write(at('a'), 'a');
      await files.write(at('b'), 'b');
      await files.copy(at('a'), at('b'));
      // Copying a file onto itself must not empty it before it is read. The append that follows
      // shows that "b" is a copy of its own and doesn't change with "a".
      await files.copy(at('a'), at('a'));
      await files.append(at('a'), '+');
      return [await files.readText(at('a')), await files.readText(at('b'))];
    },
    result: ['a+', 'a'],
  },
  {
    title: 'remove a folder with all its content',
    // "ab" starts with the name of the removed folder, so matching paths by prefix alone would
    // remove it too.
    act: async (files) => {
      await files.write(at('a/b/c'), 'c');
      await files.write(at('ab'), 'stays');
      await files.remove(at('a'));
      return files.list(at(''));
    },
    result: [{ name: 'ab', kind: 'file' }],
  },
  {
    title: 'report missing files and folders',
    // A call that succeeds would add its value to the set and fail the case. For "a/b" the folder
    // is already missing, which must give the same code as a missing file.
    act: async (files) =>
      new Set([
        await outcome(files.stat(at('a'))),
        await outcome(files.readText(at('a/b'))),
        await outcome(files.readBlob(at('a'))),
        await outcome(files.rename(at('a'), at('b'))),
        await outcome(files.copy(at('a'), at('b'))),
        await outcome(files.remove(at('a'))),
        await outcome(files.list(at('a'))),
        await outcome(files.url(at('a'))),
      ]),
    result: new Set(['not-found']),
  },
  {
    title: 'reject folders in place of files, and files in place of folders',
    // The file inside the folder is read at the end, to show that none of the rejected calls
    // replaced or moved the folder.
    act: async (files) => {
      await files.write(at('folder/file'), 'kept');
      const asFile = [
        await outcome(files.readText(at('folder'))),
        await outcome(files.write(at('folder'), '')),
        await outcome(files.append(at('folder'), '')),
        await outcome(files.rename(at('folder'), at('other'))),
        await outcome(files.copy(at('folder/file'), at('folder'))),
      ];
      // The last two paths continue below a file, so they must fail on the way down, before the
      // name "a" is looked up.
      const asFolder = [
        await outcome(files.list(at('folder/file'))),
        await outcome(files.makeFolder(at('folder/file'))),
        await outcome(files.write(at('folder/file/a'), '')),
        await outcome(files.stat(at('folder/file/a'))),
      ];
      return [new Set(asFile), new Set(asFolder), await files.readText(at('folder/file'))];
    },
    result: [new Set(['not-a-file']), new Set(['not-a-folder']), 'kept'],
  },
  {
    title: 'reject paths that could lead elsewhere, and roots in place of files',
    act: async (files) => {
      // Splitting at "/" gives an empty name for "/a", "a//b" and "a/", which is refused like "."
      // and "..". Backslashes and null characters are refused within a name.
      const invalidPaths = ['..', 'a/../b', './a', '/a', 'a//b', 'a/', 'a\\..\\b', 'a\0b'];
      const outcomes = await Promise.all([
        ...invalidPaths.map((path) => outcome(files.write(at(path), ''))),
        ...invalidPaths.map((path) => outcome(files.list(at(path)))),
        outcome(files.write(at(''), '')),
        outcome(files.remove(at(''))),
      ]);
      // The empty path is valid for `list`, unlike for `write` and `remove`. The empty result
      // shows that the rejected writes created nothing.
      return [new Set(outcomes), await files.list(at(''))];
    },
    result: [new Set(['invalid-path']), []],
  },
];
