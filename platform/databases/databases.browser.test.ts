/*
 * Runs the shared cases on the browser's databases, then tests what is special to browsers: the
 * stored bytes, the lock between tabs and failing workers. Two `BrowserDatabases` act as two tabs,
 * which works in one page because each requests the lock for itself. `otherTab` gives the lock up
 * after each test, so that `databases` can get it again.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { BrowserDatabases } from './browser.ts';
import { caseDatabase, databaseCases, runCase } from './databases.cases.ts';

const databases = new BrowserDatabases();
const otherTab = new BrowserDatabases();

afterEach(async () => {
  await otherTab.release();
});

afterAll(async () => {
  await databases.release();
  const folder = await navigator.storage.getDirectory();
  // Retries, since `removeEntry` fails as long as a worker that is just ending has files open.
  await vi.waitFor(() => folder.removeEntry('databases', { recursive: true }));
});

test.each(databaseCases)('a browser database $title', async (each) => {
  expect(await runCase(each, databases)).toEqual(each.result);
});

/** Returns the content of all files that the databases store on the device. */
async function readFiles(folder: FileSystemDirectoryHandle): Promise<string> {
  let text = '';
  for await (const entry of folder.values()) {
    if (entry instanceof FileSystemDirectoryHandle) text += await readFiles(entry);
    // Decoding binary data as UTF-8 garbles most of it, but ASCII texts, such as the ones searched
    // for below, stay intact.
    if (entry instanceof FileSystemFileHandle) text += await (await entry.getFile()).text();
  }
  return text;
}

test.each([
  { kind: 'an encrypted', options: { name: 'page', key: 'secret' }, readableTexts: [] },
  { kind: 'a plain', options: { name: 'page' }, readableTexts: ['SQLite format 3', 'CREATE TABLE', 'Meier & Sons'] },
])('$kind database contains only committed changes after the page has closed', async ({ options, readableTexts }) => {
  const database = await databases.open(options);
  await database.execute('CREATE TABLE account (name)');
  await database.execute('INSERT INTO account VALUES (?)', ['Meier & Sons']);
  const unfinished = database.transaction(async (tx) => {
    await tx.execute('DELETE FROM account');
    // Ends the session between the DELETE and its commit, as closing the page would. The row must
    // therefore still exist later.
    await databases.release();
  });
  await expect(unfinished).rejects.toMatchObject({ code: 'closed' });

  const files = await readFiles(await navigator.storage.getDirectory());
  expect(['SQLite format 3', 'CREATE TABLE', 'Meier & Sons'].filter((text) => files.includes(text))).toEqual(
    readableTexts,
  );
  // Covers both kinds: a key that differs from the file's, and a key for a file that has none.
  await expect(databases.open({ name: 'page', key: 'other' })).rejects.toMatchObject({ code: 'wrong-key' });
  const reopened = await databases.open(options);
  expect((await reopened.execute('SELECT * FROM account')).rows).toEqual([{ name: 'Meier & Sons' }]);
  await reopened.close();
  await databases.remove(options);
});

test('only one tab can use the databases, until another tab takes them over', async () => {
  const database = await databases.open(caseDatabase);
  await database.execute('CREATE TABLE item (name)');
  const onEvent = vi.fn();
  const unsubscribe = databases.onTakenOver(onEvent);
  // Without `steal`, the lock is requested only if available, so this rejects at once instead of
  // waiting.
  await expect(otherTab.open(caseDatabase)).rejects.toMatchObject({ code: 'in-use' });
  expect(onEvent).not.toHaveBeenCalled();

  // Stealing makes the browser reject the first tab's lock request. `holdLock` then aborts that
  // tab's session with "taken-over", which calls the listeners.
  await otherTab.takeOver();
  expect(onEvent).toHaveBeenCalledOnce();
  unsubscribe();
  await expect(database.execute('SELECT * FROM item')).rejects.toMatchObject({ code: 'taken-over' });
  await database.close();
  // The abort cleared the old session, so this starts a new one. It doesn't steal, and thus fails
  // while the other tab holds the lock.
  await expect(databases.open(caseDatabase)).rejects.toMatchObject({ code: 'in-use' });
  const databaseInOtherTab = await otherTab.open(caseDatabase);
  expect((await databaseInOtherTab.execute('SELECT * FROM item')).rows).toEqual([]);
  await databaseInOtherTab.close();

  await databases.takeOver();
  await databases.remove(caseDatabase);
  const empty = await databases.open(caseDatabase);
  expect((await empty.execute('SELECT * FROM sqlite_schema')).rows).toEqual([]);
  await empty.close();
  await databases.remove(caseDatabase);
});

test('a failed worker rejects its pending calls, and the next opening starts a new one', async () => {
  // `prepare` does nothing while a session exists.
  await databases.release();
  const workers: Worker[] = [];
  vi.stubGlobal(
    'Worker',
    class extends Worker {
      constructor(...options: ConstructorParameters<typeof Worker>) {
        super(...options);
        // Collects the workers, so that the test can make a particular one fail.
        workers.push(this);
      }
    },
  );
  databases.prepare();
  // The error makes `databases` forget the prepared worker. Otherwise the next `prepare` would do
  // nothing, and `workers[1]` would not exist.
  workers[0]?.dispatchEvent(new ErrorEvent('error'));
  databases.prepare();
  // Takes the prepared worker before its first `await`, so the next error hits an opening that is
  // under way.
  const interruptedOpening = databases.open(caseDatabase);
  workers[1]?.dispatchEvent(new ErrorEvent('error'));
  await expect(interruptedOpening).rejects.toMatchObject({ code: 'closed' });
  databases.prepare();
  const database = await databases.open(caseDatabase).finally(() => vi.unstubAllGlobals());
  // One worker for each `prepare`. The last opening used the prepared one instead of starting a
  // fourth.
  expect(workers).toHaveLength(3);
  const pending = [database.execute('SELECT 1'), database.transaction((tx) => tx.execute('SELECT 1'))];
  workers[2]?.dispatchEvent(new ErrorEvent('error', { message: 'out of memory' }));
  for (const each of pending) await expect(each).rejects.toThrow('out of memory');
  // Needs a working session again, so it also shows that the databases recover from the failure.
  await databases.remove(caseDatabase);
});
