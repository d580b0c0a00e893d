import { setTimeout as wait } from 'node:timers/promises';
import { createSeed, type Dialects, type Seed, sampleSeed, startServer } from 'crm-server';
import { Random } from 'definition';
import type { HttpRequest } from 'platform';
import { offline, util } from 'vkcore';
import { seedWithKim } from '../secondUser.ts';
import { Decisions } from './decisions.ts';
import { ExpectedRecord } from './expectedRecord.ts';
import { Salesperson } from './salesperson.ts';
import { loggedKey, ServerRecords } from './serverRecords.ts';
import { TrialClock } from './trialClock.ts';
import { TrialConnection } from './trialConnection.ts';
import { trialKinds, trialResources } from './trialKinds.ts';
import { TrialPhone } from './trialPhone.ts';
import { Faults } from './troubles.ts';
import {
  colleagueText,
  findDuplicatePeople,
  findDuplicates,
  findFailedConversions,
  findLosses,
  findUnexplainedLosses,
  findUnwantedWrites,
} from './verdict.ts';

const { SERVER_WIN_POLICY, CONFLICT_RESOLUTION_POLICY, CLIENT_WIN_IF_OWNER_POLICY } = util.Constants;

/** All policies for conflicts that companies can set. Without one, the last write wins. */
export const policies = ['', SERVER_WIN_POLICY, CONFLICT_RESOLUTION_POLICY, CLIENT_WIN_IF_OWNER_POLICY] as const;

export interface TrialOptions {
  readonly seed: number;
  readonly writes: number;
  readonly conflictPolicy: string;
  readonly dialects?: Dialects;
  /** The server finds nothing by `ConflictId`, so no phone can determine the outcome of a lost write. */
  readonly isForgetful?: boolean;
  /** The policy that the phone assumes, if it differs from the company's. */
  readonly phonePolicy?: string;
  /** Changes requests, to simulate a faulty phone. */
  readonly tamper?: (request: HttpRequest) => HttpRequest;
}

/**
 * A company with few records and this policy. The first record of each type has more notes than one answer contains.
 */
function seedFor(conflictPolicy: string): Seed {
  const seed = createSeed({ accounts: 20 });
  const few = trialResources.map((name) => {
    const { records = [], ...facts } = seed.resources[name] ?? { key: trialKinds[name].key };
    // The server refuses to delete a colleague's activities.
    const own = records.filter(
      ({ ActivityId, OwnerName }) => !ActivityId || OwnerName === seedWithKim.users[0]?.settings?.PartyName,
    );
    const [first, ...others] = own.slice(0, 12);
    const Note = Array.from({ length: 30 }, (_, index) => ({
      NoteId: index + 1,
      NoteTxt: `Call ${index + 1}`,
      ConflictId: `${name} ${index + 1}`,
    }));
    return [name, { ...facts, records: [{ ...first, Note }, ...others] }] as const;
  });
  const { offline: settings, ...others } = seed.app?.settings ?? {};
  const app = { ...seed.app, settings: { ...others, offline: { ...(settings as object), conflictPolicy } } };
  return { ...seed, users: seedWithKim.users, app, resources: { ...seed.resources, ...Object.fromEntries(few) } };
}

/**
 * Simulates a salesperson's day on which everything goes wrong, and returns lost and duplicated writes. The same seed
 * repeats the same day.
 */
export async function runTrial(options: TrialOptions): Promise<readonly string[]> {
  const random = new Random(options.seed);
  const server = await startServer({
    seed: seedFor(options.phonePolicy ?? options.conflictPolicy),
    ...(options.dialects && { dialects: options.dialects }),
  });
  const connection = new TrialConnection(server.url, options.tamper);
  const phone = new TrialPhone(connection);
  const clock = new TrialClock();
  const decisions = new Decisions();
  // These affect the whole process.
  const undo = [clock.start(), decisions.followLog(), suppressFullLogs()];
  if (options.isForgetful) {
    const nothing = { items: [], count: 0, hasMore: false, limit: 25, offset: 0 };
    server.fail({ on: 'GET /crmRestApi/resources/*', asks: 'ConflictId', status: 200, body: nothing, times: Infinity });
  }
  try {
    await phone.start();
    const records = new ServerRecords(server, connection);
    const known = await Promise.all(
      trialResources.map(async (resource) =>
        (await records.readAll(resource)).map(
          (record) => new ExpectedRecord(resource, { name: 'key', value: ServerRecords.keyOf(resource, record) }),
        ),
      ),
    );
    const findRecord = async (conflictId: string) => {
      // The server must process all sent requests before anybody looks.
      await connection.settle();
      return (await findKeys(records))(conflictId);
    };
    const salesperson = new Salesperson(phone, random, known.flat(), findRecord);
    const faults = new Faults(server, connection, phone, clock, random);
    faults.loseCreate();
    await salesperson.create('accounts');
    await phone.sync();
    for (let write = 2; write <= options.writes; write++) {
      // The keys of new notes contain the time, so two writes must not happen in the same millisecond.
      await connection.runInOrder(() => wait(2));
      faults.next();
      await salesperson.write();
      if (write % 3 === 0) await salesperson.browse();
      if (random.chance(0.1)) await phone.attempt(() => salesperson.retryFailed());
      const sync = phone.sync();
      // Screens never wait for the queue.
      if (random.chance(0.6)) await sync;
      if (random.chance(0.25)) await workAtDesk(records, random, write);
      if (random.chance(0.05)) await addSingleAppointment(records, random, salesperson);
      if (random.chance(0.02)) {
        await phone.signInColleague();
        const findKey = await findKeys(records);
        await salesperson.comeBack(({ identity }) => findKey(identity.value));
      }
    }
    faults.end();
    phone.goOnline();
    // If the machine pauses for long, the app starts without the server.
    do await phone.start();
    while (util.Utility.isOffline());
    await connection.settle();
    const left = await settle(
      connection,
      salesperson,
      decisions,
      options.conflictPolicy === CONFLICT_RESOLUTION_POLICY,
    );
    const hasSeen = (text: string) => salesperson.hasSeen(text) || decisions.hasAskedAbout(text);
    const isProtected = await findProtected(records, options.conflictPolicy);
    return [
      ...findDuplicates(records),
      ...(await findDuplicatePeople(records)),
      ...(await findLosses(salesperson.records, records, decisions)),
      ...findUnexplainedLosses(salesperson, decisions),
      ...findUnwantedWrites(records, hasSeen, isProtected, (key) => salesperson.hasDiscarded(key)),
      ...(await findFailedConversions(records, salesperson.conversions)),
      ...left,
    ];
  } finally {
    for (const each of undo) each();
    await phone.end();
    await server.close();
  }
}

/** Suppresses the error that a full phone prints for each line of its log. Returns a function that undoes this. */
function suppressFullLogs(): () => void {
  const { error } = console;
  console.error = (text: unknown, ...others: readonly unknown[]) => {
    if (!String(text).includes('log message')) error(text, ...others);
  };
  return () => {
    console.error = error;
  };
}

/** Returns a function that finds the server's key of a record by its `ConflictId`. */
async function findKeys(records: ServerRecords): Promise<(conflictId: string) => string | undefined> {
  const keys = new Map<unknown, string>();
  for (const resource of trialResources) {
    for (const record of await records.readAll(resource))
      keys.set(record.ConflictId, ServerRecords.keyOf(resource, record));
  }
  return (conflictId) => keys.get(conflictId);
}

/** Lets the salesperson continue with a single appointment of a series. */
async function addSingleAppointment(records: ServerRecords, random: Random, salesperson: Salesperson): Promise<void> {
  const appointments = (await records.readAll('activities')).filter(({ RecurRecType }) => RecurRecType === 'I');
  const appointment = appointments[random.integer(0, appointments.length - 1)];
  if (appointment) salesperson.addExisting('activities', ServerRecords.keyOf('activities', appointment));
}

/** Adds a contact to an appointment that doesn't have it yet, as another user. */
async function addPerson(records: ServerRecords, random: Random, ConflictId: string): Promise<void> {
  const contacts = await records.readAll('contacts');
  // The server also adds people of a series to its single appointments.
  const appointments = (await records.readAll('activities')).filter(({ RecurRecType }) => !RecurRecType);
  const appointment = appointments[random.integer(0, appointments.length - 1)];
  const ContactId = contacts[random.integer(0, contacts.length - 1)]?.PartyId;
  if (!appointment || !ContactId) return;
  const people = await records.readItems('activities', appointment.ActivityId, 'ActivityContact');
  if (people.some((person) => person.ContactId === ContactId)) return;
  await records.addItem('activities', appointment.ActivityId, 'ActivityContact', { ContactId, ConflictId });
}

/** Changes or deletes an account, or writes notes to it, as another user. */
async function workAtDesk(records: ServerRecords, random: Random, write: number): Promise<void> {
  const accounts = await records.readAll('accounts');
  const account = accounts[random.integer(0, accounts.length - 1)];
  if (!account) return;
  const text = `${colleagueText} ${write}`;
  if (random.chance(0.15)) return addPerson(records, random, text);
  if (random.chance(0.1)) {
    return records.addItem('accounts', account.PartyId, 'Note', { NoteTxt: text, ConflictId: text });
  }
  if (random.chance(0.05)) return records.delete('accounts', account);
  const notes = random.chance(0.3) ? await records.readItems('accounts', account.PartyId, 'Note') : [];
  const note = notes[random.integer(0, notes.length - 1)];
  if (note) return records.changeNote('accounts', account.PartyId, note, text);
  const name = random.chance(0.5) ? 'NextStep' : 'PhoneNumber';
  await records.change('accounts', account.PartyId, { [name]: text });
}

/** Returns whether the policy protects other users' values in a record against the salesperson's later writes. */
async function findProtected(records: ServerRecords, policy: string): Promise<(key: string) => boolean> {
  if (policy !== CLIENT_WIN_IF_OWNER_POLICY) return () => policy !== '';
  const all = (await Promise.all(trialResources.map((resource) => records.readAll(resource)))).flat();
  const owner = loggedKey(sampleSeed.users[0]?.settings?.PartyId);
  const others = all.filter(({ OwnerPartyId }) => OwnerPartyId && loggedKey(OwnerPartyId) !== owner);
  const keys = new Set(others.map(({ PartyId }) => loggedKey(PartyId)));
  return (key) => keys.has(key);
}

/**
 * Maximum number of replays without progress. Writes of one record can conflict with others' changes one after another.
 */
const maxAttempts = 10;

/** Sends pending writes, and retries failed ones. Returns those that remain. */
async function settle(
  connection: TrialConnection,
  salesperson: Salesperson,
  decisions: Decisions,
  mayKeepRecords: boolean,
): Promise<readonly string[]> {
  const processor = offline.PendingTransactionProcessor.getInstance();
  const manager = await offline.PersistenceManager.getInstance();
  let answer = '';
  let fewest = Number.POSITIVE_INFINITY;
  for (let round = 0, idleRounds = 0; idleRounds < maxAttempts; round++) {
    // A replay that is already running doesn't know the latest writes.
    do {
      await connection.settle();
      answer = await processor.process();
    } while (answer === 'already processing');
    const entries = await manager.getPendingTransactionQ();
    if (entries.length === 0) return [];
    idleRounds = entries.length < fewest ? 0 : idleRounds + 1;
    fewest = Math.min(fewest, entries.length);
    await decisions.answerQuestions(entries, mayKeepRecords && round > 2);
    await salesperson.retryFailed(true);
  }
  const left = (await manager.getPendingTransactionQ()).map(
    ({ seqNo, type, objectType, primaryKey, transactionStatus, exception }) =>
      `The write ${seqNo} (${type}) of ${objectType} ${primaryKey} is still ${transactionStatus}: ${exception}`,
  );
  return left.length > 0 ? [`Outcome of the last replay: ${answer}`, ...left] : [];
}
