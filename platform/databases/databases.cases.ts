/*
 * Describes how databases have to behave, independent of their implementation. A test passes each
 * case to `runCase`, which prepares a fresh database, and compares what comes back with the case's
 * `result`. The cases themselves assert nothing: they collect values, and `outcome` turns failures
 * into values too, so that one case can check several calls in a row.
 */
import { type Database, DatabaseError, type Databases, type SqlTransaction, type SqlValue } from './index.ts';

type Files = Pick<Databases, 'open' | 'remove'>;

interface Case {
  readonly title: string;
  /** Gets an empty encrypted database called "cases", with a table `item` of `id`, `name` (unique) and `value`. */
  readonly act: (database: Database, databases: Files) => Promise<unknown>;
  readonly result: unknown;
}

/**
 * The quotes, semicolon and dashes in the key would break a statement into which it was pasted
 * unescaped.
 */
export const caseDatabase = { name: 'cases', key: 'it\'s "secret"; --' };

/**
 * Never rejects. A `DatabaseError` becomes its code, and anything else that was thrown is returned
 * as it is.
 */
const outcome = (work: Promise<unknown>) =>
  work.then(
    () => 'done',
    (error: unknown) => (error instanceof DatabaseError ? error.code : error),
  );

const insert = 'INSERT INTO item (name, value) VALUES (?, ?)';

async function namesIn(database: Database): Promise<readonly SqlValue[]> {
  // IDs ascend in the order of insertion here, so the names also show the order in which
  // statements ran.
  return (await database.execute('SELECT name FROM item ORDER BY id')).rows.map(({ name }) => name ?? null);
}

/** Requirements for every encrypted database. */
export const databaseCases: readonly Case[] = [
  {
    title: 'returns each value unchanged',
    act: async (database) => {
      // Includes values that are easily damaged on the way: an integer beyond 32 bits, a leading
      // byte order mark, which text decoders drop by default, and a zero character, which ends a C
      // string.
      const values = [
        null,
        0,
        -7,
        1.5,
        2 ** 40,
        Number.MAX_SAFE_INTEGER,
        '',
        '\ufeffä€😀\0b',
        new Uint8Array([0, 255]),
      ];
      // Names the columns c0 to c8, since columns with the same name would overwrite each other in
      // the row object.
      const { rows } = await database.execute(`SELECT ${values.map((_, index) => `? AS c${index}`)}`, values);
      return Object.values(rows[0] ?? {});
    },
    result: [null, 0, -7, 1.5, 2 ** 40, Number.MAX_SAFE_INTEGER, '', '\ufeffä€😀\0b', new Uint8Array([0, 255])],
  },
  {
    title: 'reports the inserted ID and the number of changed rows for each statement',
    act: async (database) => {
      // `insertId` must be 0 unless the statement itself inserted a row, although SQLite remembers
      // the last ID. That memory has to stay intact for SQL: `last_insert_rowid()` still gives 2
      // after the updates, so the final DELETE removes "b" and leaves "a".
      const statements: readonly (readonly [string, ...SqlValue[]])[] = [
        [insert, 'a', 1],
        [insert, 'b', 1],
        ['INSERT OR IGNORE INTO item (name) VALUES (?)', 'a'],
        ['INSERT INTO item (name, value) VALUES (?, 2) ON CONFLICT DO UPDATE SET value = excluded.value', 'a'],
        ['UPDATE item SET value = 3'],
        ['SELECT * FROM item'],
        ['CREATE TABLE child (parent)'],
        ['INSERT INTO child VALUES (last_insert_rowid())'],
        ['DELETE FROM item WHERE id = (SELECT parent FROM child)'],
      ];
      const resultsOfInserts = [];
      for (const [sql, ...params] of statements) {
        const { insertId, rowsAffected } = await database.execute(sql, params);
        resultsOfInserts.push([insertId, rowsAffected]);
      }
      return [resultsOfInserts, await namesIn(database)];
    },
    result: [
      [
        [1, 1],
        [2, 1],
        [0, 0],
        [0, 1],
        [0, 2],
        [0, 0],
        [0, 0],
        [1, 1],
        [0, 1],
      ],
      ['a'],
    ],
  },
  {
    title: 'runs transactions and single statements in the order of their calls',
    act: async (database) => {
      const write = (name: string) =>
        database.transaction(async (tx) => {
          for (const step of [1, 2, 3]) await tx.execute(insert, [name + step, null]);
          return (await tx.execute('SELECT count(*) AS count FROM item')).rows[0]?.count;
        });
      // Nothing is awaited between the three calls. The first transaction counts its own 3 rows,
      // the single statement adds a fourth, and the second transaction counts 4 + 3 = 7.
      const counts = await Promise.all([write('a'), database.execute(insert, ['between', null]), write('b')]);
      return [counts[0], counts[2], await namesIn(database)];
    },
    result: [3, 7, ['a1', 'a2', 'a3', 'between', 'b1', 'b2', 'b3']],
  },
  {
    title: 'runs statements in order if they are called without waiting',
    act: async (database) => {
      const params: SqlValue[] = ['', null];
      const results = await database.transaction((tx) =>
        Promise.all(
          ['a', 'b', 'a', 'c'].map((name) => {
            // Changes the array that earlier calls received. `execute` has to take over the values
            // when it is called, or else all four statements could insert "c".
            params[0] = name;
            // Handles each failure separately, so the duplicate "a" doesn't end the transaction.
            // The other three rows are committed, with the IDs 1, 2 and 3.
            return tx.execute(insert, params).then(
              ({ insertId }) => insertId,
              (error: unknown) => String(error),
            );
          }),
        ),
      );
      return [results, await namesIn(database)];
    },
    result: [
      [1, 2, 'DatabaseError: UNIQUE constraint failed: item.name', 3],
      ['a', 'b', 'c'],
    ],
  },
  {
    title: 'stores nothing if a transaction fails',
    act: async (database) => {
      // Has to run outside a transaction, where SQLite would ignore it.
      await database.execute('PRAGMA foreign_keys = ON');
      await database.execute('CREATE TABLE child (item REFERENCES item DEFERRABLE INITIALLY DEFERRED)');
      // Each function runs after "a" was inserted in the same transaction, so the second one
      // violates the unique name.
      const failing: readonly ((tx: SqlTransaction) => Promise<unknown>)[] = [
        () => Promise.reject('thrown by the caller'),
        (tx) => tx.execute(insert, ['a', 1]),
        (tx) => tx.execute(insert, ['too few']),
        // Fails only on commit.
        (tx) => tx.execute('INSERT INTO child VALUES (99)'),
        // Here SQLite itself rolls back, so the next statement would be committed alone.
        async (tx) => {
          // `outcome` hides the failure, like a caller who ignores it. The next statement must be
          // rejected nevertheless.
          await outcome(tx.execute('INSERT OR ROLLBACK INTO item (name) VALUES (?)', ['a']));
          await tx.execute(insert, ['b', 1]);
        },
      ];
      const outcomes = [];
      for (const fail of failing) {
        const transaction = database.transaction(async (tx) => {
          await tx.execute(insert, ['a', 1]);
          await fail(tx);
        });
        // The count must be 0 each time. A row that stayed would also make the next round's first
        // insert fail.
        outcomes.push(await outcome(transaction), (await namesIn(database)).length);
      }
      return outcomes;
    },
    result: ['thrown by the caller', 0, 'statement', 0, 'statement', 0, 'statement', 0, 'statement', 0],
  },
  {
    title: 'rejects texts without exactly one statement, and statements outside their transaction',
    act: async (database) => {
      // Resolves to a function that still holds `tx`, to use it after the commit.
      const executeLate = await database.transaction(async (tx) => () => tx.execute(insert, ['late', null]));
      // The entries run one after another. Neither "a" nor a missing table shows up in the names
      // at the end, so the text with two statements must be rejected before its first one takes
      // effect. A comment after the only statement is allowed.
      return [
        await outcome(executeLate()),
        await outcome(database.execute("INSERT INTO item (name) VALUES ('a'); DROP TABLE item")),
        await outcome(database.execute('-- nothing')),
        await outcome(database.execute('BEGIN')),
        await outcome(database.execute("INSERT INTO item (name) VALUES ('b'); -- one only\n")),
        await namesIn(database),
      ];
    },
    result: ['closed', 'statement', 'statement', 'statement', 'done', ['b']],
  },
  {
    title: 'shares an open file, but only with callers that have its key',
    act: async (database, databases) => {
      await database.execute(insert, ['a', null]);
      const { name } = caseDatabase;
      // Takes an object, so that a case can leave the key out, which differs from passing an empty
      // one.
      const openWith = (key: object) => outcome(databases.open({ name, ...key }));
      const other = await databases.open(caseDatabase);
      // While the file is open, a wrong key and a removal must both fail without disturbing those
      // who use it.
      const open = [await openWith({ key: 'other' }), await outcome(databases.remove({ name })), await namesIn(other)];
      // Closes both, as either one would keep the file open. The next attempts then have to open
      // it anew.
      await Promise.all([database.close(), other.close()]);
      const closed = [await openWith({ key: 'other' }), await openWith({}), await openWith({ key: '' })];
      const lateStatement = await outcome(database.execute(insert, ['b', null]));
      return [open, closed, lateStatement, await namesIn(await databases.open(caseDatabase))];
    },
    result: [['wrong-key', 'open', ['a']], ['wrong-key', 'wrong-key', 'wrong-key'], 'closed', ['a']],
  },
  {
    title: 'can ignore case, accents, and the shape of apostrophes, quotes and dashes',
    act: async (database) => {
      // The first eight pairs must be equal. The last differs only in its vowel sign, which must
      // not be dropped like an accent.
      const pairs = [
        ['Müller', 'MULLER'],
        ['Łódź ÅRHUS', 'Łodz århus'],
        ['Straße', 'STRASSE'],
        ['Οδός', 'ΟΔΟΣ'],
        ['Йогурт', 'ЙОГУРТ'],
        ['ﾃｽﾄ', 'テスト'],
        ['مُحَمَّد', 'محمد'],
        ['O’Sullivan – “Ice”', `o'sullivan - "ice"`],
        ['कि', 'का'],
      ];
      const comparisons = pairs.map((pair) => database.execute('SELECT fold(?) = fold(?) AS same', pair));
      return (await Promise.all(comparisons)).map(({ rows }) => rows[0]?.same);
    },
    result: [1, 1, 1, 1, 1, 1, 1, 1, 0],
  },
  {
    title: 'finds umlauts and apostrophes in both spellings, and other names only as they are written',
    act: async (database) => {
      // Only the names are folded, not the word. The words below are therefore in upper case
      // already, because `instr` is case-sensitive.
      const sql = 'SELECT value FROM json_each(?) WHERE instr(fold_searched(value), ?)';
      const names = JSON.stringify(['Jörg Müller\nKöln', 'Mu\u0308ller', 'Sue Muller', 'Susan', 'Ann O’Brien']);
      const find = async (word: string) => (await database.execute(sql, [names, word])).rows.length;
      // "MUELLER" finds the two names with an umlaut, and "MULLER" also finds "Sue Muller". "SUE"
      // must not find "Susan", which would happen if each "ue" were reduced to "u".
      return Promise.all(['MUELLER', 'MULLER', 'JOERG MUELLER', 'KOELN', 'SUE', 'SU', "O'BRIEN", 'OBRIEN'].map(find));
    },
    result: [2, 3, 1, 1, 1, 2, 1, 1],
  },
  {
    title: 'keeps databases with different names or locations apart',
    act: async (database, databases) => {
      // Joined with a slash, the first two both read "c/a/b". The third contains characters that
      // have a meaning in paths and URLs, and points at the name of the case's own database.
      const otherDatabases = [
        { name: 'a/b', location: 'c' },
        { name: 'b', location: 'c/a' },
        { name: '../cases?vfs=x#%00' },
      ];
      const sizes = [];
      for (const options of otherDatabases) {
        const other = await databases.open(options);
        // Would fail in the case's database, which already has this table.
        await other.execute('CREATE TABLE item (name)');
        sizes.push((await other.size()) > 0);
        await other.close();
        await databases.remove(options);
      }
      return [sizes, await namesIn(database)];
    },
    result: [[true, true, true], []],
  },
];

/** Opens a database for a case, runs the case, and deletes the database. */
export async function runCase({ act }: Case, databases: Databases): Promise<unknown> {
  // Remembers each database that is opened, even if the case fails halfway. Some are closed by the
  // case as well, so closing twice has to work.
  const opened: Database[] = [];
  const files: Files = {
    async open(options) {
      const database = await databases.open(options);
      opened.push(database);
      return database;
    },
    remove: (options) => databases.remove(options),
  };
  const database = await files.open(caseDatabase);
  try {
    await database.execute('CREATE TABLE item (id INTEGER PRIMARY KEY, name TEXT UNIQUE, value)');
    // Without `await`, the `finally` block would close the databases while the case is still
    // running.
    return await act(database, files);
  } finally {
    await Promise.all(opened.map((each) => each.close()));
    // Comes after closing, since an open database can't be removed. Cases have to remove databases
    // with other names themselves.
    await databases.remove(caseDatabase);
  }
}
