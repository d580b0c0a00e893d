import type { Random } from 'definition';
import { actions, type model, services, state, util } from 'vkcore';
import { ExpectedRecord } from './expectedRecord.ts';
import type { Outcome, TrialPhone } from './trialPhone.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, EDIT_VEIW } = util.Constants;
const { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey } = util.Utility;

const highestCount = 40;

/** How all begins that the salesperson types. */
export const ownText = 'Write';

/** Attributes to write texts into, by resource. */
const texts = {
  accounts: ['OrganizationName', 'NextStep', 'PhoneNumber', 'URL'],
  contacts: ['PersonLastName', 'JobTitle', 'MobileNumber'],
} as const;

export type TrialResource = keyof typeof texts;

export const trialResources = Object.keys(texts) as readonly TrialResource[];

/** Tells the records what becomes of them, once it is known whether a save was confirmed. */
type Note = (isCertain: boolean) => void;

/** Works with accounts and contacts all day, and remembers how they should look. */
export class Salesperson {
  readonly records: ExpectedRecord[];
  /** What the screens hold: records as they were when they were last opened or saved. */
  readonly #rows = new Map<ExpectedRecord, model.Row>();
  /** The keys under which the records were last seen. */
  readonly #keys = new Map<ExpectedRecord, string>();
  /** By the names of leads, whether it is certain that the server was told to make opportunities of them. */
  readonly conversions = new Map<string, boolean>();
  #writes = 0;
  /** All that the screens ever showed, as one text. */
  readonly #shown: string[] = [];

  constructor(
    private readonly phone: TrialPhone,
    private readonly random: Random,
    known: readonly ExpectedRecord[],
  ) {
    this.records = [...known];
    for (const record of known) this.#keys.set(record, record.identity.value);
  }

  /** Creates, changes or deletes something. */
  async write(): Promise<void> {
    this.#writes++;
    const count = this.#living().length;
    if (count < 10 || (count < highestCount && this.random.chance(0.2))) return this.create();
    if (this.random.chance(0.08)) return this.#delete();
    if (this.random.chance(0.06)) return this.#toggleFavorite();
    if (this.random.chance(0.06)) return this.#attach();
    if (this.random.chance(0.05)) return this.#convertLead();
    if (this.random.chance(0.1)) return this.#changeTwo();
    const record = this.#pick();
    const row = record && (await this.#open(record));
    if (record && row) await this.#save(row, record, this.#edit(record, row));
  }

  hasSeen(text: string): boolean {
    return this.#shown.some((shown) => shown.includes(`"${text}"`));
  }

  #living(): readonly ExpectedRecord[] {
    return this.records.filter((record) => record.isThere.value && this.#keys.has(record));
  }

  #pick(resource?: TrialResource): ExpectedRecord | undefined {
    const choices = this.#living().filter((record) => !resource || record.resource === resource);
    return choices[this.random.whole(0, choices.length - 1)];
  }

  #text(): string {
    return `${ownText} ${this.#writes}.${this.random.whole(1, 999_999)}`;
  }

  async create(): Promise<void> {
    const resource = this.random.chance(0.5) ? 'accounts' : 'contacts';
    const opened = await this.phone.attempt(() => new services.DataManager().createRow(resource, EDIT_VEIW));
    if (opened.kind !== 'done') return;
    const row = opened.value;
    const record = new ExpectedRecord(resource, { name: 'ConflictId', value: String(row.get('ConflictId')) });
    const notes = texts[resource].map((name) => this.#put(record, row, name));
    const account = resource === 'contacts' ? this.#pick('accounts') : undefined;
    if (account) {
      row.put('AccountPartyId', this.#keys.get(account));
      notes.push((isCertain) => record.expectField('AccountPartyId', account, isCertain));
    }
    if (this.random.chance(0.3)) notes.push(this.#addNote(record, row));
    this.records.push(record);
    await this.#save(row, record, (isCertain) => {
      record.isThere.write(true, isCertain);
      for (const note of notes) note(isCertain);
    });
  }

  async #delete(): Promise<void> {
    const record = this.#pick();
    const row = record && (await this.#open(record));
    if (!record || !row) return;
    const outcome = await this.phone.attempt(() => new services.DataManager().deleteRow(row));
    if (outcome.kind !== 'failed') record.expectDeletion(outcome.kind === 'done');
    this.#rows.delete(record);
  }

  async #toggleFavorite(): Promise<void> {
    const record = this.#pick();
    const row = record && (await this.#open(record));
    if (!record || !row) return;
    const isFavorite = !row.isFavorite();
    const entry = `favorite_${record.resource}_${row.getPrimaryKeyValue()}`;
    const outcome = await this.phone.attempt(async () => {
      await state.store.dispatch(actions.toggleFavorite('trial', { objectName: record.resource }, row));
      return this.phone.waitFor(() => {
        const { isLoading, success } = state.store.getState().row[entry] ?? {};
        return isLoading ? undefined : success;
      });
    });
    if (outcome.kind !== 'failed') record.isFavorite.write(isFavorite, outcome.kind === 'done');
  }

  async #attach(): Promise<void> {
    const record = this.#pick('accounts');
    const row = record && (await this.#open(record));
    if (!record || !row) return;
    const text = this.#text();
    const item = row.getChildRow('Attachment', row.addNewChildRow('Attachment')) ?? {};
    const outcome = await this.phone.attempt(async () => {
      const provider = await services.AttachmentsProvider.getInstance();
      const name = await provider.storeAttachmentBlob(new File([text], 'offer.txt'));
      Object.assign(item, { FileName: text, FileContents: `%%${name}%%` });
      return new services.DataManager().commitRow(row);
    });
    const saved = outcome.kind === 'done' ? outcome.value : undefined;
    const id = String(item.ConflictId);
    this.#settle(outcome.kind, record, saved, (isCertain) => record.expectFile(id, text, isCertain));
  }

  /** Lets the server make an opportunity of a new lead. */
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

  /** Saves two records at once. */
  async #changeTwo(): Promise<void> {
    const [one, other] = [this.#pick(), this.#pick()];
    const rows = [one && (await this.#open(one)), other && (await this.#open(other))] as const;
    if (!one || !other || one === other || !rows[0] || !rows[1]) return;
    const both = [rows[0], rows[1]];
    const notes = [this.#edit(one, rows[0]), this.#edit(other, rows[1])];
    const outcome = await this.phone.attempt(() => new services.DataManager().commitRows(both));
    this.#settle(outcome.kind, one, outcome.kind === 'done' ? outcome.value[0] : undefined, notes[0]);
    this.#settle(outcome.kind, other, outcome.kind === 'done' ? outcome.value[1] : undefined, notes[1]);
  }

  async #save(row: model.Row, record: ExpectedRecord, note: Note): Promise<void> {
    const outcome = await this.phone.attempt(() => new services.DataManager().commitRow(row));
    this.#settle(outcome.kind, record, outcome.kind === 'done' ? outcome.value : undefined, note);
  }

  #settle(kind: Outcome<unknown>['kind'], record: ExpectedRecord, saved: model.Row | undefined, note?: Note): void {
    // What was refused stays as it was. The screen would show why.
    if (kind !== 'failed') note?.(kind === 'done');
    saved?.createSnapshot();
    this.#hold(record, saved);
  }

  #hold(record: ExpectedRecord, row: model.Row | undefined): void {
    if (!row) {
      this.#rows.delete(record);
      return;
    }
    this.#rows.set(record, row);
    this.#shown.push(JSON.stringify(row.getCurrentValues()));
    this.#keys.set(record, String(row.getPrimaryKeyValue()));
  }

  /** The record as a screen shows it, or as it showed it some time ago. */
  async #open(record: ExpectedRecord): Promise<model.Row | undefined> {
    const held = this.#rows.get(record);
    if (held && this.random.chance(0.4)) return held;
    const outcome = await this.phone.attempt(async () => {
      const manager = new services.DataManager();
      const known = this.#keys.get(record) ?? '';
      const current =
        isLocalPrimaryKey(known) && (await manager.findPrimaryKeyFromObjectId(getPrimaryKeyFromLocalPrimaryKey(known)));
      const key = current || known;
      const sources = this.phone.isOnline && !isLocalPrimaryKey(key) ? [remote, local] : [local];
      for (const source of sources) {
        const request = [record.resource, DETAIL_VIEW, ['default'], { PartyId: key }, undefined, 0, 1, source] as const;
        const page = await manager.fetchObjects(...request).catch(() => undefined);
        const row = page?.getRows()[0];
        if (row) return row;
      }
      return undefined;
    });
    const row = outcome.kind === 'done' ? outcome.value : undefined;
    this.#hold(record, row);
    return row;
  }

  #edit(record: ExpectedRecord, row: model.Row): Note {
    const names = texts[record.resource === 'accounts' ? 'accounts' : 'contacts'];
    const notes: Note[] = [];
    if (this.random.chance(0.75)) {
      notes.push(this.#put(record, row, names[this.random.whole(0, names.length - 1)] ?? names[0]));
    }
    if (notes.length === 0 || this.random.chance(0.3)) notes.push(this.#changeNotes(record, row));
    return (isCertain) => {
      for (const note of notes) note(isCertain);
    };
  }

  #put(record: ExpectedRecord, row: model.Row, name: string): Note {
    const text = this.#text();
    row.put(name, text);
    return (isCertain) => record.expectField(name, text, isCertain);
  }

  #addNote(record: ExpectedRecord, row: model.Row): Note {
    const text = this.#text();
    const item = row.getChildRow('Note', row.addNewChildRow('Note'));
    Object.assign(item ?? {}, { NoteTxt: text });
    return (isCertain) => record.expectNote(String(item?.ConflictId), text, isCertain);
  }

  /** Adds a note, or changes or deletes one of an earlier day. */
  #changeNotes(record: ExpectedRecord, row: model.Row): Note {
    for (const [id, { value }] of record.notes) {
      const count = row.getChildRowCount('Note');
      const index = Array.from({ length: count }, (_, at) => row.getChildRow('Note', at)?.NoteTxt).indexOf(value);
      if (value === undefined || index < 0 || this.random.chance(0.5)) continue;
      if (this.random.chance(0.4)) {
        row.removeChildRow('Note', index);
        return (isCertain) => record.expectNote(id, undefined, isCertain);
      }
      const text = this.#text();
      Object.assign(row.getChildRow('Note', index) ?? {}, { NoteTxt: text });
      return (isCertain) => record.expectNote(id, text, isCertain);
    }
    return this.#addNote(record, row);
  }
}
