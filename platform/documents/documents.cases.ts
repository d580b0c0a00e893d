/*
 * Describes, as data, how a document database has to behave, so that one list can test any
 * implementation. A runner passes an empty database and its factory to `act` and compares what
 * that resolves to with `result`. Cases collect several observations in one list, and turn
 * expected failures into names with `outcome`, so a refusal can be compared like a value. They
 * reuse the same ids, so each needs the database emptied before it.
 */
import type { DocumentDatabase, DocumentDatabases } from './index.ts';

interface Case {
  readonly title: string;
  /** Gets an empty database called "cases". */
  readonly act: (database: DocumentDatabase, databases: DocumentDatabases) => Promise<unknown>;
  readonly result: unknown;
}

/**
 * Never rejects, so a case can go on after a refusal. Success gives "done" whatever the value,
 * since revisions can't be predicted.
 */
const outcome = (work: Promise<unknown>) =>
  work.then(
    () => 'done',
    (error: unknown) => (error instanceof Error ? error.name : error),
  );

const ids = (entries: readonly { readonly id: string }[]) => entries.map(({ id }) => id);

async function addDocuments(database: DocumentDatabase): Promise<DocumentDatabase> {
  // Added out of order, so that a sorted list must come from the database. "_own" tries an id with
  // a leading underscore, and "urlz" sorts right after the ids that begin with "url/".
  for (const id of ['urlz', 'url/2', 'lov/1', 'url/10', 'url/1', '_own']) await database.put(id, id.length);
  return database;
}

/** Requirements for every document database. */
export const documentCases: readonly Case[] = [
  {
    title: 'returns the newest value',
    act: async (database) => {
      const revision = await database.put('a', 'old');
      const newest = await database.put('a', { list: [1, null, 'ä'] }, revision);
      const found = await database.get('a');
      return [found?.id, found?.revision === newest, found?.value, await database.get('b')];
    },
    result: ['a', true, { list: [1, null, 'ä'] }, undefined],
  },
  {
    title: 'rejects changes that are based on an older revision',
    act: async (database) => {
      const first = await database.put('a', 1);
      const second = await database.put('a', 2, first);
      // The set in the result merges equal names: if even one of these changes were accepted,
      // "done" would appear as a second member.
      const refused = [
        await outcome(database.put('a', 3)),
        await outcome(database.put('a', 3, first)),
        await outcome(database.remove('a', first)),
        await outcome(database.putAttachment('a', 'x', new Blob(['x']), first)),
        await outcome(database.removeAttachment('a', 'x', first)),
        await outcome(database.remove('missing', second)),
        await outcome(database.putAttachment('missing', 'x', new Blob(['x']), second)),
      ];
      return [new Set(refused), (await database.get('a'))?.value, await database.get('missing')];
    },
    result: [new Set(['DocumentConflictError']), 2, undefined],
  },
  {
    title: 'accepts only one of two simultaneous changes',
    act: async (database) => {
      const revision = await database.put('a', 0);
      // Both puts start before either is awaited, and carry the same revision. Which one wins is
      // left open, so the outcomes are sorted; capitals come before small letters.
      const outcomes = await Promise.all([1, 2].map((value) => outcome(database.put('a', value, revision))));
      return outcomes.sort();
    },
    result: ['DocumentConflictError', 'done'],
  },
  {
    title: 'can store a removed document again',
    act: async (database) => {
      const revision = await database.put('a', 1);
      await database.remove('a', revision);
      const afterDeletion = [await database.get('a'), await database.range()];
      await database.put('a', 2);
      // The document exists again, but the revision from before its removal must not fit the new
      // one.
      return [afterDeletion, (await database.get('a'))?.value, await outcome(database.put('a', 3, revision))];
    },
    result: [[undefined, []], 2, 'DocumentConflictError'],
  },
  {
    title: 'lists a range of IDs in order, including both ends',
    act: async (database) => {
      await addDocuments(database);
      // `from` stays the lower end when descending: "url/1" to "url/2" holds three ids, and the
      // limit of 2 keeps "url/2" and "url/10", the first ones from the top. Reversed ends and a
      // limit of 0 give an empty list, not an error.
      return [
        ids(await database.range()),
        ids(await database.range({ from: 'url/', to: 'urlz' })),
        ids(await database.entries({ from: 'url/1', to: 'url/2', descending: true, limit: 2 })),
        ids(await database.range({ from: 'x' })),
        ids(await database.range({ from: 'b', to: 'a' })),
        ids(await database.entries({ limit: 0 })),
      ];
    },
    result: [
      ['_own', 'lov/1', 'url/1', 'url/10', 'url/2', 'urlz'],
      ['url/1', 'url/10', 'url/2', 'urlz'],
      ['url/2', 'url/10'],
      [],
      [],
      [],
    ],
  },
  {
    title: 'lists the revisions of a range',
    act: async (database) => {
      const revision = await database.put('a', 1);
      // The removal succeeds only if the listed revision is the current one.
      return [await outcome(database.remove('a', (await database.entries())[0]?.revision ?? '')), revision !== ''];
    },
    result: ['done', true],
  },
  {
    title: 'keeps attachments until the document is replaced',
    act: async (database) => {
      const read = async (name: string) => {
        const content = await database.getAttachment('a', name);
        return content && [content.type, await content.text()];
      };
      let revision = await database.put('a', 1);
      // Each change to an attachment gives the document a new revision, so the next step has to
      // use the one just returned.
      revision = await database.putAttachment('a', 'x', new Blob(['old'], { type: 'text/plain' }), revision);
      revision = await database.putAttachment('a', '_y', new Blob([]), revision);
      revision = await database.putAttachment('a', 'x', new Blob(['<new>'], { type: 'text/html' }), revision);
      const withAttachments = [(await database.get('a'))?.value, await read('x')];
      revision = await database.removeAttachment('a', 'x', revision);
      // Only the text of "_y" is compared, as it was stored without a type. Its empty text shows
      // that it still exists, while the removed "x" gives undefined.
      const afterRemoval = [await read('x'), (await read('_y'))?.[1]];
      await database.put('a', 2, revision);
      return [withAttachments, afterRemoval, await read('_y'), await database.getAttachment('missing', 'x')];
    },
    result: [[1, ['text/html', '<new>']], [undefined, ''], undefined, undefined],
  },
  {
    title: 'keeps databases apart, and destroys one completely',
    act: async (database, databases) => {
      await database.put('a', 1);
      const other = await databases.open('others');
      const valueInOther = await other.get('a');
      await other.destroy();
      await database.destroy();
      // The destroyed object must refuse further work, with a plain error and not a conflict,
      // while opening the name again gives an empty database.
      const lateWrite = await outcome(database.put('a', 2));
      return [valueInOther, lateWrite, await (await databases.open('cases')).range()];
    },
    result: [undefined, 'Error', []],
  },
  {
    title: 'is empty, but still usable for other callers, after one of them has destroyed it',
    act: async (database, databases) => {
      await database.put('a', 1);
      await (await databases.open('cases')).destroy();
      const emptied = await database.range();
      // Needs no revision, since the document went with the rest although this object didn't
      // destroy it.
      await database.put('a', 2);
      return [emptied, (await database.get('a'))?.value];
    },
    result: [[], 2],
  },
];
