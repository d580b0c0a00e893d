/*
 * Checks that an appointment, which can be read both as "appointments" and as "activities",
 * doesn't leave an old copy under one name when it is saved under the other. Each test first reads
 * the record under both names, so that two local copies exist, and then disturbs the save after
 * the server has done its part. Once the queue has caught up, the local activity must show the new
 * location.
 */
import { createSeed } from 'crm-server';
import { expect, onTestFinished, test } from 'vitest';
import { offline, services, settlingTime, startCore, util } from 'vkcore';
import { holdAnswer } from './holdAnswer.ts';
import { connect, signIn } from './support.ts';

const {
  DATA_FETCH_SOURCE_LOCAL: local,
  DATA_FETCH_SOURCE_REMOTE: remote,
  DETAIL_VIEW,
  SERVER_WIN_POLICY: conflictPolicy,
} = util.Constants;

const manager = () => new services.DataManager();
const send = () => offline.PendingTransactionProcessor.getInstance().process();

/**
 * Without a key, this returns the first record under the name; with one, it returns that record.
 */
async function open(name: string, source: typeof local | typeof remote, ActivityId?: unknown) {
  const values = ActivityId === undefined ? {} : { ActivityId };
  const page = await manager().fetchObjects(name, DETAIL_VIEW, ['default'], values, '', 0, 1, source);
  const [row] = page.getRows();
  if (!row) throw new Error(`The ${name} lack the appointment`);
  return row;
}

test.for([
  ['at once', false],
  ['by the queue', true],
] as const)(
  'after a crash at any database statement, an appointment saved %s has no outdated copy among the activities',
  async ([, isQueued]) => {
    const seed = createSeed({ accounts: 2 });
    const settings = { ...seed.app?.settings, offline: { readEnabled: true, writeEnabled: true, conflictPolicy } };
    const { phone, runtime: first } = await connect({ ...seed, app: { ...seed.app, settings } });
    let runtime = first;
    // Reads the variable when the test finishes, so it ends the runtime of the last restart, not
    // the first one.
    onTestFinished(() => runtime.end());
    const begin = async () => {
      runtime.provide(settlingTime, 0);
      await signIn();
    };
    await begin();
    const key = (await open('appointments', remote)).getPrimaryKeyValue();
    // Kills the app at the first statement, then at the second, and so on, until a save completes
    // before the kill. The loop thus needs no fixed number of statements.
    for (let statement = 1, isDone = false; !isDone; statement++) {
      await open('activities', remote, key);
      const row = await open('appointments', remote, key);
      // The number makes the value unique to the round, so a copy left by an earlier round can't
      // pass.
      row.put('Location', `Room ${statement}`);
      if (isQueued) {
        phone.network.goOffline();
        await manager().commitRow(row);
        phone.network.goOnline();
      }
      // Holding the answer ensures that the server has the change and that the statements are
      // counted from the moment the client starts to process the answer.
      const answer = holdAnswer(runtime, 'PATCH', '/activities/');
      const saving = isQueued ? send() : manager().commitRow(row);
      await answer.arrived;
      phone.kill(statement);
      answer.release();
      isDone = await Promise.race([saving.then(() => true), phone.killed.then(() => false)]);

      runtime.end();
      runtime = startCore(await phone.start());
      await begin();
      await expect.poll(() => send().then(() => manager().usePTQForCommit())).toBe(false);
      const copy = await open('activities', local, key);
      expect(copy.get('Location')).toBe(`Room ${statement}`);
      // Editing the copy also tests its version: if it were outdated, the server's value could win
      // over "Hall".
      copy.put('Location', `Hall ${statement}`);
      await manager().commitRow(copy);
      expect((await open('activities', remote, key)).get('Location')).toBe(`Hall ${statement}`);
    }
  },
);

test("an appointment that can't be read right after its save has no outdated copy among the activities", async () => {
  const seed = createSeed({ accounts: 2 });
  const settings = { ...seed.app?.settings, offline: { readEnabled: true, writeEnabled: true, conflictPolicy } };
  const { server, runtime } = await connect({ ...seed, app: { ...seed.app, settings } });
  runtime.provide(settlingTime, 0);
  await signIn();
  const row = await open('appointments', remote);
  const key = row.getPrimaryKeyValue();
  await open('activities', remote, key);
  row.put('Location', 'Room 1');
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
  const answer = holdAnswer(runtime, 'POST', '/crmRestApi/');
  const saving = manager().commitRow(row);
  await answer.arrived;
  // Set while the answer to the save is held, so it hits the read that follows the save and not an
  // earlier one. The new note makes the save a POST, which is why that method is held.
  server.fail({ on: `GET /crmRestApi/resources/latest/activities/${key}`, drop: 'before the work' });
  answer.release();
  await saving;
  await expect.poll(() => send().then(() => manager().usePTQForCommit())).toBe(false);
  expect((await open('activities', local, key)).get('Location')).toBe('Room 1');
});
