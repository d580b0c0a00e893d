/*
 * Drives one record through events on a phone while another user changes it on the server, and
 * tells `Promises` about each step so that it can judge what the user sees and what the server
 * keeps. `begin` comes first, because it creates the record and opens the form. `end` comes last,
 * because it empties the queue, compares the final values and deletes the record. In between, the
 * form, the typed text and the record's key carry state from one event to the next, and a false
 * result means that an event had nothing to act on.
 */
import { type model, offline, services, util } from 'vkcore';
import { goneMessage } from '../syncTrial/decisions.ts';
import { type Place, type PlaceName, places } from './places.ts';
import { colleagueText, nothing, ownText, Promises } from './promises.ts';
import type { SequencePhone } from './sequencePhone.ts';

const {
  DATA_FETCH_SOURCE_LOCAL: local,
  DATA_FETCH_SOURCE_REMOTE: remote,
  DETAIL_VIEW,
  EDIT_VEIW,
  OFFLINE_TRANSACTION_STATE_CONFLICT: conflict,
  OFFLINE_TRANSACTION_STATE_FAILED: failed,
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
  SYNCLOG_RESULT_SUCCESS_SERVER_WINS: serverWins,
} = util.Constants;

const accounts = '/crmRestApi/resources/latest/accounts';

type Values = Readonly<Record<string, unknown>>;

/** Maximum number of replays until all writes have left the queue. */
const maxReplays = 8;

/** Plays events that affect one record, and checks what becomes of the users' texts. */
export class Sequence {
  readonly promises: Promises;
  readonly #place: Place;
  /**
   * Undefined while no form is open: after a restart, a change of user or a deletion, and before
   * the first edit of a new record.
   */
  #form: model.Row | undefined;
  /** The text that was typed into the form, but not saved yet. */
  #typed: string | undefined;
  /**
   * Numbers the texts of both users together, as in "Mine 1" and "Colleague 2", so that no text
   * occurs twice in a sequence.
   */
  #count = 0;
  /** Identifies a record that the user creates. */
  #conflictId: string | undefined;
  /**
   * The server's key, or a local one if the saved record didn't have the server's key yet.
   * `#findKey` translates the latter.
   */
  #key: unknown;

  private constructor(
    private readonly phone: SequencePhone,
    name: PlaceName,
    lastWins: boolean,
    record: Values | undefined,
  ) {
    this.#place = places[name];
    this.#key = record?.PartyId;
    this.promises = new Promises(record ? (this.#place.find(record)[0] ?? nothing) : nothing, lastWins);
    // Each new sequence replaces this handler. After a write, it reads the server's state
    // directly, so even a write whose answer the phone then loses is recorded. `store` ignores a
    // value that hasn't changed.
    phone.onWrite = async (write) => {
      const answer = await write();
      const [record] = await this.#findRecords();
      this.promises.store(record ? this.#latestText(record) : nothing, true);
      return answer;
    };
  }

  /** Begins with an open form. */
  static async begin(phone: SequencePhone, name: PlaceName, lastWins: boolean): Promise<Sequence> {
    // A place without a record starts with neither a server record nor a form; its first "edit"
    // creates the row.
    const { record } = places[name];
    const stored = record && (await phone.callAtDesk('POST', accounts, record));
    const sequence = new Sequence(phone, name, lastWins, stored);
    await sequence.#list();
    if (stored) sequence.#form = await sequence.#open(remote);
    return sequence;
  }

  /** Returns false if the event would change nothing now. */
  play(event: SequenceEvent): Promise<boolean> {
    // The table holds unbound prototype methods, so each needs this sequence as its `this`.
    return events[event].call(this);
  }

  /** Sends everything, answers the app's questions, and compares the server's values with the promises. */
  async end(): Promise<readonly string[]> {
    const { promises, phone } = this;
    // A failed save keeps the typed text, so it's tried once more before the queue is sent.
    for (let attempts = 0; this.#typed !== undefined && attempts < 2; attempts++) await this.save();
    const left = await this.#sendAll();
    promises.end(await this.#findValues());
    const row = await this.#open(remote);
    if (row) promises.show(this.#place.read(row), 'A page');
    // Deleted last, because the checks above still read the record. Duplicates of a new record are
    // removed too.
    for (const record of await this.#findRecords()) await phone.callAtDesk('DELETE', `${accounts}/${record.PartyId}`);
    return [...promises.broken, ...left];
  }

  /**
   * Replays the queue and settles what remains, up to `maxReplays` times. An empty queue returns
   * no faults; entries that outlast the replays are removed and returned as faults.
   */
  async #sendAll(): Promise<readonly string[]> {
    const processor = offline.PendingTransactionProcessor.getInstance();
    const manager = await offline.PersistenceManager.getInstance();
    for (let replays = 0; replays < maxReplays; replays++) {
      await this.phone.replay();
      const entries = await manager.getPendingTransactionQ();
      if (entries.length === 0) return [];
      for (const { seqNo, type, transactionStatus, modifiedPayload, conflictPayload, base, exception } of entries) {
        // Retrying can't save a change to a deleted record, so the entry is dropped. `reportGone`
        // lets the final check accept that the value is missing.
        if (exception === goneMessage) {
          this.promises.reportGone();
          await processor.deletePTQEntry(seqNo);
          continue;
        }
        const isDeletion = type === deletion;
        if (transactionStatus === conflict || (isDeletion && transactionStatus === failed)) {
          // The user confirms the deletion of the record as it was when the app asked.
          const theirs = isDeletion ? base.at(-1) : Object(conflictPayload).values;
          // This order matters. `report` expects a colleague's value that the user hasn't seen,
          // and `insist` then marks it as seen. The other way round, each justified question would
          // count as a broken promise.
          this.promises.report(modifiedPayload, theirs);
          this.promises.insist(modifiedPayload, theirs);
        }
        await processor.retryPTQEntry(seqNo);
      }
    }
    const entries = await manager.getPendingTransactionQ();
    await manager.deleteItemsFromPendingTransactionQ(entries);
    return entries.map(
      ({ type, transactionStatus, exception }) => `A write ("${type}") is still ${transactionStatus}: ${exception}`,
    );
  }

  async edit(): Promise<boolean> {
    if (this.#typed !== undefined) return false;
    // Opens the device's copy, which may be older than the server's. Only a new record's first
    // edit creates a row; later ones find `#conflictId` set and reopen it.
    this.#form = this.#place.record || this.#conflictId ? await this.#open(local) : await this.#create();
    return this.#type();
  }

  async editAgain(): Promise<boolean> {
    // In most places, this types into the form as it is, without loading it again, so the new text
    // can be based on an outdated value. The rest of the method deletes the record instead.
    if (!this.#place.findDeletedText) return this.#type();
    const row = this.#form;
    if (!row || this.#typed !== undefined) return false;
    this.#form = undefined;
    // Remembers which of the colleague's notes the form contained. If the server has a newer one
    // when the deletion arrives, it was removed unseen.
    this.promises.type(nothing, this.#latestText(row.getCurrentValues()));
    const isDeleted = await new services.DataManager().deleteRow(row).catch(() => false);
    if (isDeleted) this.promises.save(nothing);
    return true;
  }

  #type(): boolean {
    if (!this.#form || this.#typed !== undefined) return false;
    this.#typed = `${ownText} ${++this.#count}`;
    // Must precede the write below, which replaces the shown value in the form.
    this.promises.type(this.#typed, this.#place.read(this.#form));
    this.#place.write(this.#form, this.#typed);
    return true;
  }

  async read(): Promise<boolean> {
    const row = await this.#open(remote);
    if (row) this.promises.show(this.#place.read(row), 'A page');
    return row !== undefined;
  }

  async readLaggingList(): Promise<boolean> {
    await this.phone.lag(() => this.#list());
    await this.#checkDevice();
    return true;
  }

  async save(): Promise<boolean> {
    const [row, text] = [this.#form, this.#typed];
    if (!row || text === undefined) return false;
    // A save that fails leaves the form open, with the text.
    const saved = await new services.DataManager().commitRow(row).catch(() => undefined);
    // The event counts as played, but the text isn't recorded as saved, so no promise covers it
    // yet.
    if (!saved) return true;
    this.#typed = undefined;
    // Recorded before the device is checked, because `show` compares against the latest saved
    // text.
    this.promises.save(text);
    saved.createSnapshot();
    this.#form = saved;
    this.#key = saved.getPrimaryKeyValue();
    await this.#checkDevice();
    return true;
  }

  /** Saves or sends pending writes, and loses the server's answer. */
  loseAnswer(): Promise<boolean> {
    return this.#breakAtWrite('after');
  }

  /** Saves or sends pending writes, which don't reach the server. */
  loseRequest(): Promise<boolean> {
    return this.#breakAtWrite('before');
  }

  async #breakAtWrite(time: 'before' | 'after'): Promise<boolean> {
    let isPlayed = false;
    await this.phone.breakAtWrite(time, async () => {
      const isSaved = await this.save();
      // An unqueued save sends its write itself. If nothing was typed, or the save only queued its
      // write, a replay is needed to reach the server.
      const mustReplay = !isSaved || this.phone.options.isQueued;
      // The replay stands first so that it runs even after a successful save; with `isSaved`
      // first, it would be skipped.
      isPlayed = (mustReplay && (await this.replay())) || isSaved;
    });
    return isPlayed;
  }

  async colleagueWrites(): Promise<boolean> {
    const [record] = await this.#findRecords();
    const text = `${colleagueText} ${++this.#count}`;
    const change = record && this.#place.change(record, text);
    // Nothing to change: the record is missing, or it has no note yet in a place where the
    // colleague edits one.
    if (!record || !change) return false;
    await this.phone.callAtDesk(change.method ?? 'PATCH', `${accounts}/${record.PartyId}${change.path}`, change.values);
    // False, because a colleague's own write isn't judged; it only becomes the value that later
    // phone writes are measured against.
    this.promises.store(text, false);
    return true;
  }

  async replay(): Promise<boolean> {
    if ((await this.#findWrites()).length === 0) return false;
    await this.phone.replay();
    await this.#checkDevice();
    return true;
  }

  async discard(): Promise<boolean> {
    // The app doesn't list confirmed writes.
    const last = (await this.#findWrites()).findLast(({ delivery }) => delivery !== 'confirmed');
    if (!last) return false;
    await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(last.seqNo);
    // The payload tells which saved texts the user no longer expects. With "Mine 1" and "Mine 3"
    // saved, discarding the latter makes "Mine 1" the expected value again.
    this.promises.withdraw(last.modifiedPayload, last.type === deletion);
    return true;
  }

  async restart(): Promise<boolean> {
    // Typed text would vanish with the form, so this event is only possible once it's saved.
    if (this.#typed !== undefined) return false;
    this.#form = undefined;
    await this.phone.restart();
    await this.#checkDevice();
    return true;
  }

  async changeUser(): Promise<boolean> {
    if (this.#typed !== undefined) return false;
    this.#form = undefined;
    await this.phone.changeUser();
    return true;
  }

  async #findWrites(): Promise<readonly offline.PendingTransactionQDescrip[]> {
    return (await offline.PersistenceManager.getInstance()).getPendingTransactionQ();
  }

  async #checkDevice(): Promise<void> {
    const row = await this.#open(local);
    if (row) this.promises.show(this.#place.read(row), 'The device');
  }

  async #create(): Promise<model.Row> {
    const row = await new services.DataManager().createRow('accounts', EDIT_VEIW);
    // Kept because the record has no server key yet. Records that a repeated request created twice
    // can be found by this same value.
    this.#conflictId = String(row.get('ConflictId'));
    return row;
  }

  async #list(): Promise<void> {
    const request = { resourceName: 'accounts', queryNames: ['default'], useElastic: true };
    await services.DataBroker.getInstance().fetchObjects(Object.assign(new services.DataBrokerRequest(), request));
  }

  async #open(source: typeof local | typeof remote): Promise<model.Row | undefined> {
    const PartyId = await this.#findKey();
    if (PartyId === undefined) return undefined;
    const isLocal = util.Utility.isLocalPrimaryKey(PartyId);
    // The server can't know a local key, so such a record is read from the device even if `remote`
    // was asked for.
    const request = ['accounts', DETAIL_VIEW, ['default'], { PartyId }, '', 0, 1, isLocal ? local : source] as const;
    // A failed fetch is treated like a missing record, so callers then skip their check or report
    // that the event did nothing.
    const page = await new services.DataManager().fetchObjects(...request).catch(() => undefined);
    const row = page?.getRows()[0];
    // A record that the device only knows from lists lacks its notes, so nobody can edit it yet.
    return row && (!this.#place.record || 'Note' in row.getCurrentValues()) ? row : undefined;
  }

  /** The key under which lists show the record. */
  async #findKey(): Promise<unknown> {
    const key = this.#key;
    if (!util.Utility.isLocalPrimaryKey(key)) return key;
    const id = util.Utility.getPrimaryKeyFromLocalPrimaryKey(key);
    // Until the device knows the server's key, the local one stays in use.
    return (await new services.DataManager().findPrimaryKeyFromObjectId(id)) ?? key;
  }

  async #findRecords(): Promise<readonly Values[]> {
    if (this.#place.record) {
      const record = await this.phone.callAtDesk('GET', `${accounts}/${this.#key}?expand=Note`);
      return record ? [record] : [];
    }
    if (this.#conflictId === undefined) return [];
    const { items = [] } = Object(await this.phone.callAtDesk('GET', `${accounts}?limit=500`));
    // May return several records. `#findValues` passes on the values of all of them, so two copies
    // are reported as "Exists 2 times".
    return (items as readonly Values[]).filter(({ ConflictId }) => ConflictId === this.#conflictId);
  }

  #latestText(record: Values): string {
    // Notes come first where a deletion would remove them; without notes, the place's own value
    // counts.
    return this.#place.findDeletedText?.(record) ?? this.#place.find(record)[0] ?? nothing;
  }

  async #findValues(): Promise<readonly string[]> {
    return (await this.#findRecords()).flatMap((record) => this.#place.find(record));
  }

  /** Observes the values that the app reports as lost to other users'. */
  handleReport(record: Parameters<offline.PendingTransactionProcessor['addToTransactionLog']>[0]): void {
    const { transactionResolution, transactionType, clientEdits, conflictData } = record;
    if (transactionResolution !== serverWins) return;
    const names = Object.keys(conflictData ?? {});
    // Keeps just the user's values for the conflicting fields. If `conflictData` names only
    // PhoneNumber, other edits in `clientEdits` don't count as lost.
    const lost = Object.fromEntries(names.map((name) => [name, clientEdits?.[name]]));
    this.promises.report(lost, transactionType === deletion ? this.promises.stored : conflictData);
  }
}

/**
 * Stands after the class, whose prototype it reads at once. Its order is also the order in which
 * the search tries events, and so decides which of several equally short sequences is printed for
 * a fault.
 */
const events = {
  edit: Sequence.prototype.edit,
  'edit again': Sequence.prototype.editAgain,
  save: Sequence.prototype.save,
  'lose the answer': Sequence.prototype.loseAnswer,
  'lose the request': Sequence.prototype.loseRequest,
  'colleague writes': Sequence.prototype.colleagueWrites,
  read: Sequence.prototype.read,
  'read a lagging list': Sequence.prototype.readLaggingList,
  replay: Sequence.prototype.replay,
  discard: Sequence.prototype.discard,
  restart: Sequence.prototype.restart,
  'other user signs in': Sequence.prototype.changeUser,
} as const;

export type SequenceEvent = keyof typeof events;

export const allEvents = Object.keys(events) as readonly SequenceEvent[];
