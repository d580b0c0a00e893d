import type { Random } from 'definition';
import { actions, type model, offline, services, state, util } from 'vkcore';
import { ExpectedRecord, type ExpectedValue } from './expectedRecord.ts';
import { Screens } from './screens.ts';
import { loggedKey } from './serverRecords.ts';
import { type TrialCollection, type TrialResource, trialItems, trialKinds } from './trialKinds.ts';
import type { Outcome, TrialPhone } from './trialPhone.ts';

const {
  EDIT_VEIW,
  OFFLINE_TRANSACTION_TYPE_CREATE: creation,
  OFFLINE_TRANSACTION_TYPE_UPDATE: update,
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
} = util.Constants;
const editTypes: readonly unknown[] = [creation, update, deletion];

const maxRecordCount = 40;

type Entry = offline.PendingTransactionQDescrip;

/** Prefix of all texts that the salesperson types. */
export const ownText = 'Write';

/** An appointment on three consecutive days. The server creates the single appointments. */
const series = {
  RecurRecType: 'S',
  RecurTypeCode: 'DAILY',
  RecurEveryOptionFlag: 'true',
  RecurFrequency: 1,
  RecurNumberOfInstances: 3,
};

/** Updates the expected records. Called when it's known whether a save was confirmed. */
type Expectation = (isCertain: boolean) => void;

/** Part of the message when the app can't determine whether the server has a new record. */
const unsureReason = /may already have this change/;
/** Part of the message when a colleague has deleted the account or contact of a new record. */
const refusedReason = /has deleted the (account|contact)/;

/** Works with records all day, and remembers their expected state. */
export class Salesperson {
  readonly records: ExpectedRecord[];
  readonly #screens: Screens;
  /** Series must not be changed again: the server would also write the change to the single appointments. */
  readonly #series = new Set<ExpectedRecord>();
  /** The server deletes the single appointments of a discarded series, but only when it gets the request. */
  #hasDiscardedSeries = false;
  /** Whether the request to convert a lead was confirmed, by the lead's name. */
  readonly conversions = new Map<string, boolean>();
  /** Texts that were saved on a full phone. Offline, the phone may show older texts instead. */
  readonly textsOfFullPhone = new Set<string>();
  /** Keys of the records whose pending changes were discarded, as in the server's log. */
  readonly #discarded = new Set<string>();
  #writes = 0;

  constructor(
    private readonly phone: TrialPhone,
    private readonly random: Random,
    known: readonly ExpectedRecord[],
    /** Looks for a new record on the server, as the app asks the user to do. Returns its key if it exists. */
    private readonly findRecord: (conflictId: string) => Promise<string | undefined>,
  ) {
    this.records = [...known];
    this.#screens = new Screens(phone, random);
  }

  /** Creates, changes or deletes a random record. */
  async write(): Promise<void> {
    this.#writes++;
    const count = this.#living().length;
    if (count < 10 || (count < maxRecordCount && this.random.chance(0.2))) return this.create();
    if (this.random.chance(0.08)) return this.#delete();
    if (this.random.chance(0.06)) return this.#toggleFavorite();
    if (this.random.chance(0.06)) return this.#attach();
    if (this.random.chance(0.04)) return this.#discard();
    if (this.random.chance(0.05)) return this.#convertLead();
    if (this.random.chance(0.1)) return this.#changeTwo();
    const record = this.#pick();
    const row = record && (await this.#screens.open(record));
    if (record && row) await this.#save(row, record, this.#edit(record, row));
  }

  /** Reads the list of accounts from the search service, and changes an account as it is stored on the device then. */
  async browse(): Promise<void> {
    const request = { resourceName: 'accounts', queryNames: ['default'], useElastic: true };
    await this.phone.attempt(() =>
      services.DataBroker.getInstance().fetchObjects(Object.assign(new services.DataBrokerRequest(), request)),
    );
    const record = this.#pick('accounts');
    const row = record && (await this.#screens.openFromDevice(record));
    if (record && row) await this.#save(row, record, this.#edit(record, row));
  }

  /**
   * Retries all failed writes, except those that the server already has. New records among these are discarded, like
   * those whose account or contact a colleague has deleted. Edits are retried when the server works without faults, so
   * that the app can find their new notes.
   */
  async retryFailed(isServerHealthy = false): Promise<void> {
    const manager = await offline.PersistenceManager.getInstance();
    const processor = offline.PendingTransactionProcessor.getInstance();
    for (const entry of await manager.getPendingTransactionQ([util.Constants.OFFLINE_TRANSACTION_STATE_FAILED])) {
      if (refusedReason.test(entry.exception)) {
        await this.#discard((edits) => edits.find(({ seqNo }) => seqNo === entry.seqNo));
        continue;
      }
      const isUnsure = unsureReason.test(entry.exception);
      const id: string | undefined = Object(entry.modifiedPayload?.ConflictId).value;
      if (isUnsure && !id && !isServerHealthy) continue;
      const isThere = isUnsure && id && (await this.findRecord(id)) !== undefined;
      await (isThere ? processor.deletePTQEntry(entry.seqNo) : processor.retryPTQEntry(entry.seqNo));
    }
  }

  /** Whether the app may have restored earlier values of the record. */
  hasDiscarded(key: string): boolean {
    return this.#discarded.has(key);
  }

  hasSeen(text: string): boolean {
    return this.#screens.haveShown(text);
  }

  /** Adds a record that the server has created, to work with it from now on. */
  addExisting(resource: TrialResource, key: string): void {
    if (this.records.some(({ identity }) => identity.name === 'key' && identity.value === key)) return;
    const record = new ExpectedRecord(resource, { name: 'key', value: key });
    if (this.#hasDiscardedSeries) record.expectDiscard(true);
    this.records.push(record);
  }

  /** Continues with the records in the lists, after another user has worked with the phone. */
  async comeBack(findListedKey: (record: ExpectedRecord) => string | undefined): Promise<void> {
    await this.#screens.reopen(findListedKey);
  }

  #living(): readonly ExpectedRecord[] {
    return this.records.filter(
      (record) => record.isThere.value && this.#screens.findKey(record) && !this.#series.has(record),
    );
  }

  #pick(resource?: TrialResource): ExpectedRecord | undefined {
    const choices = this.#living().filter((record) => !resource || record.resource === resource);
    return choices[this.random.integer(0, choices.length - 1)];
  }

  #text(): string {
    const text = `${ownText} ${this.#writes}.${this.random.integer(1, 999_999)}`;
    if (this.phone.room.isFull) this.textsOfFullPhone.add(text);
    return text;
  }

  async create(resource = this.random.pick<TrialResource>(['accounts', 'contacts', 'activities'])): Promise<void> {
    const { texts, names, account: accountField } = trialKinds[resource];
    const opened = await this.phone.attempt(() => new services.DataManager().createRow(names[0], EDIT_VEIW));
    if (opened.kind !== 'done') return;
    const row = opened.value;
    const record = new ExpectedRecord(resource, { name: 'ConflictId', value: String(row.get('ConflictId')) });
    const expectations = texts.map((name) => this.#put(record, row, name, this.#text()));
    const account = accountField && this.#pick('accounts');
    if (account) expectations.push(this.#put(record, row, accountField, account));
    if (this.random.chance(0.3)) expectations.push(this.#addItem(record, row, 'Note', this.#text()));
    if (resource === 'activities') expectations.push(...this.#plan(record, row));
    this.records.push(record);
    await this.#save(row, record, (isCertain) => {
      record.isThere.write(true, isCertain);
      for (const apply of expectations) apply(isCertain);
    });
  }

  /** Sets the time of an appointment, sometimes makes it a series, and adds a contact. */
  #plan(record: ExpectedRecord, row: model.Row): readonly Expectation[] {
    row.put('ActivityStartDate', '2026-03-02T09:00:00+00:00');
    row.put('ActivityEndDate', '2026-03-02T10:00:00+00:00');
    if (this.random.chance(0.2)) {
      for (const [name, value] of Object.entries(series)) row.put(name, value);
      this.#series.add(record);
    }
    const contact = this.#pick('contacts');
    return contact ? [this.#addItem(record, row, 'ActivityContact', contact)] : [];
  }

  async #delete(): Promise<void> {
    const record = this.#pick();
    const row = record && (await this.#screens.open(record));
    if (!record || !row) return;
    const outcome = await this.phone.attempt(() => new services.DataManager().deleteRow(row));
    if (this.#mayCount(outcome)) record.expectDeletion(outcome.kind === 'done');
    this.#screens.setShown(record, undefined);
  }

  /** Discards a pending change, by default a random one. The app also discards those that depend on it. */
  async #discard(choose = (edits: readonly Entry[]) => edits[this.random.integer(0, edits.length - 1)]): Promise<void> {
    const findRecord = ({ primaryKey, modifiedPayload }: Entry) => {
      // The phone may have died before it could show the key of a new record.
      const id = Object(modifiedPayload?.ConflictId).value;
      return this.records.find(
        (record) => record.identity.value === id || this.#screens.findKey(record) === String(primaryKey),
      );
    };
    let discarded: readonly Entry[] = [];
    await this.phone.attempt(async () => {
      const manager = await offline.PersistenceManager.getInstance();
      const before = await manager.getPendingTransactionQ();
      const edit = choose(before.filter((entry) => editTypes.includes(entry.type) && findRecord(entry)));
      if (!edit) return;
      // If the phone dies now, any of them may be discarded.
      discarded = before;
      await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(edit.seqNo);
      const left = new Set((await manager.getPendingTransactionQ()).map(({ seqNo }) => seqNo));
      // A new record that the server may have stays in the queue until it's deleted there.
      discarded = before.filter((entry) => entry === edit || !left.has(entry.seqNo));
    });
    for (const entry of discarded) {
      this.#discarded.add(loggedKey(entry.primaryKey));
      const record = findRecord(entry);
      record?.expectDiscard(entry.type !== creation);
      if (record) this.#screens.setShown(record, undefined);
      // With a series, the server deletes its single appointments.
      const isSeries = record && this.#series.has(record);
      if (isSeries) this.#hasDiscardedSeries = true;
      for (const other of isSeries ? this.records : []) {
        if (other.resource === 'activities' && other.identity.name === 'key') other.expectDiscard(true);
      }
    }
  }

  async #toggleFavorite(): Promise<void> {
    const record = this.#pick(this.random.pick<TrialResource>(['accounts', 'contacts']));
    const row = record && (await this.#screens.open(record));
    if (!record || !row) return;
    const isFavorite = !row.isFavorite();
    const entry = `favorite_${record.resource}_${row.getPrimaryKeyValue()}`;
    const outcome = await this.phone.attempt(async () => {
      await state.store.dispatch(actions.toggleFavorite('trial', { objectName: record.resource }, row));
      const isMarked = await this.phone.waitFor(() => {
        const { isLoading, success } = state.store.getState().row[entry] ?? {};
        return isLoading ? undefined : success;
      });
      if (!isMarked) throw new Error('The server refused the favorite');
    });
    if (this.#mayCount(outcome)) record.isFavorite.write(isFavorite, outcome.kind === 'done');
  }

  async #attach(): Promise<void> {
    const record = this.#pick('accounts');
    const row = record && (await this.#screens.open(record));
    if (!record || !row) return;
    const text = this.#text();
    const item = row.getChildRow('Attachment', row.addNewChildRow('Attachment')) ?? {};
    const stored = await this.phone.attempt(async () =>
      (await services.AttachmentsProvider.getInstance()).storeAttachmentBlob(new File([text], 'offer.txt')),
    );
    if (stored.kind !== 'done') return this.#screens.setShown(record, undefined);
    Object.assign(item, { FileName: text, FileContents: `%%${stored.value}%%` });
    const id = String(item.ConflictId);
    await this.#save(row, record, (isCertain) => record.expectItem('Attachment', id, text, isCertain));
  }

  /** Creates a lead, and has the server convert it into an opportunity. */
  async #convertLead(): Promise<void> {
    const name = this.#text();
    const outcome = await this.phone.attempt(async () => {
      const manager = new services.DataManager();
      const row = await manager.createRow('leads', EDIT_VEIW);
      row.put('Name', name);
      const lead = await manager.commitRow(row);
      await manager.invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
    });
    this.conversions.set(name, outcome.kind === 'done');
  }

  /** Changes two records and saves them together. */
  async #changeTwo(): Promise<void> {
    const [one, other] = [this.#pick(), this.#pick()];
    const rows = [one && (await this.#screens.open(one)), other && (await this.#screens.open(other))] as const;
    if (!one || !other || one === other || !rows[0] || !rows[1]) return;
    const both = [rows[0], rows[1]];
    const expectations = [this.#edit(one, rows[0]), this.#edit(other, rows[1])];
    await this.#press([one, other], expectations, () => new services.DataManager().commitRows(both));
  }

  /**
   * Whether the write may have had an effect. Refused ones have none, but a full phone may have sent a write that it
   * couldn't store.
   */
  #mayCount({ kind }: Outcome<unknown>): boolean {
    return kind !== 'failed' || this.phone.room.isFull;
  }

  async #save(row: model.Row, record: ExpectedRecord, expectation: Expectation): Promise<void> {
    await this.#press([record], [expectation], async () => [await new services.DataManager().commitRow(row)]);
  }

  /** Presses "Save", and may press it again after a failure. */
  async #press(
    records: readonly ExpectedRecord[],
    expectations: readonly Expectation[],
    save: () => Promise<readonly model.Row[]>,
  ): Promise<void> {
    for (let retries = this.random.integer(0, 2); ; retries--) {
      const outcome = await this.phone.attempt(save);
      if (outcome.kind === 'failed' && unsureReason.test(String(outcome.error)) && (await this.#find(records))) {
        for (const apply of expectations) apply(true);
        return;
      }
      if (this.#mayCount(outcome)) for (const apply of expectations) apply(outcome.kind === 'done');
      if (outcome.kind === 'failed' && retries > 0) continue;
      const saved = outcome.kind === 'done' ? outcome.value : [];
      for (const [position, record] of records.entries()) {
        saved[position]?.createSnapshot();
        this.#screens.setShown(record, saved[position]);
      }
      return;
    }
  }

  /** Whether the server has all of the records. If so, the user continues with those in the lists. */
  async #find(records: readonly ExpectedRecord[]): Promise<boolean> {
    const keys = await Promise.all(
      records.map(({ identity: { name, value } }) => (name === 'key' ? value : this.findRecord(value))),
    );
    if (keys.includes(undefined)) return false;
    for (const [index, record] of records.entries()) this.#screens.openFromList(record, keys[index] ?? '');
    return true;
  }

  #edit(record: ExpectedRecord, row: model.Row): Expectation {
    const { texts } = trialKinds[record.resource];
    const expectations: Expectation[] = [];
    if (this.random.chance(0.75)) expectations.push(this.#put(record, row, this.random.pick(texts), this.#text()));
    if (expectations.length === 0 || this.random.chance(0.3)) expectations.push(this.#changeNotes(record, row));
    return (isCertain) => {
      for (const apply of expectations) apply(isCertain);
    };
  }

  #put(record: ExpectedRecord, row: model.Row, name: string, value: ExpectedValue): Expectation {
    row.put(name, this.#toValue(value));
    return (isCertain) => record.expectField(name, value, isCertain);
  }

  #addItem(record: ExpectedRecord, row: model.Row, collection: TrialCollection, value: ExpectedValue): Expectation {
    const item = row.getChildRow(collection, row.addNewChildRow(collection)) ?? {};
    item[trialItems[collection]] = this.#toValue(value);
    return (isCertain) => record.expectItem(collection, String(item.ConflictId), value, isCertain);
  }

  #toValue(value: ExpectedValue): string | undefined {
    return value instanceof ExpectedRecord ? this.#screens.findKey(value) : value;
  }

  /** Adds a note, or changes or deletes an earlier one. Also changes notes that someone else has written. */
  #changeNotes(record: ExpectedRecord, row: model.Row): Expectation {
    for (const [id, { collection, value }] of record.items) {
      if (collection !== 'Note') continue;
      const count = row.getChildRowCount('Note');
      const index = Array.from({ length: count }, (_, at) => row.getChildRow('Note', at)?.NoteTxt).indexOf(value);
      if (value === undefined || index < 0 || this.random.chance(0.5)) continue;
      if (this.random.chance(0.4)) {
        row.removeChildRow('Note', index);
        return (isCertain) => record.expectItem('Note', id, undefined, isCertain);
      }
      const text = this.#text();
      Object.assign(row.getChildRow('Note', index) ?? {}, { NoteTxt: text });
      return (isCertain) => record.expectItem('Note', id, text, isCertain);
    }
    const notes = Array.from({ length: row.getChildRowCount('Note') }, (_, at) => row.getChildRow('Note', at));
    const others = notes.filter((note) => note?.ConflictId && !record.items.has(String(note.ConflictId)));
    const note = others[this.random.integer(0, others.length - 1)];
    if (!note || this.random.chance(0.5)) return this.#addItem(record, row, 'Note', this.#text());
    const [original, text] = [String(note.NoteTxt), this.#text()];
    note.NoteTxt = text;
    return (isCertain) => record.expectItem('Note', String(note.ConflictId), text, isCertain, original);
  }
}
