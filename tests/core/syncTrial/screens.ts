import type { Random } from 'definition';
import { type model, services, util } from 'vkcore';
import type { ExpectedRecord } from './expectedRecord.ts';
import { trialKinds } from './trialKinds.ts';
import type { TrialPhone } from './trialPhone.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;
const { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey } = util.Utility;

/** What the salesperson has before their eyes: records as they were when they were last opened or saved. */
export class Screens {
  readonly #rows = new Map<ExpectedRecord, model.Row>();
  /** The keys under which the records were last seen. */
  readonly #keys = new Map<ExpectedRecord, string>();
  /** All that was ever shown, each record as one text. */
  readonly #shown: string[] = [];

  constructor(
    private readonly phone: TrialPhone,
    private readonly random: Random,
  ) {}

  findKey(record: ExpectedRecord): string | undefined {
    const { name, value } = record.identity;
    return this.#keys.get(record) ?? (name === 'key' ? value : undefined);
  }

  haveShown(text: string): boolean {
    return this.#shown.some((shown) => shown.includes(`"${text}"`));
  }

  hold(record: ExpectedRecord, row: model.Row | undefined): void {
    if (!row) {
      this.#rows.delete(record);
      return;
    }
    this.#rows.set(record, row);
    this.#shown.push(JSON.stringify(row.getCurrentValues()));
    this.#keys.set(record, String(row.getPrimaryKeyValue()));
  }

  /** From now on the record is opened from a list, which shows it under this key. */
  meet(record: ExpectedRecord, key: string): void {
    this.#rows.delete(record);
    this.#keys.set(record, key);
  }

  /** The phone has forgotten the local keys of records that the server has. Lists show these under its own keys. */
  async reopen(findListedKey: (record: ExpectedRecord) => string | undefined): Promise<void> {
    this.#rows.clear();
    for (const [record, key] of this.#keys) {
      const current = isLocalPrimaryKey(key) ? ((await this.#findCurrentKey(key)) ?? findListedKey(record)) : key;
      if (current) this.#keys.set(record, current);
      else this.#keys.delete(record);
    }
  }

  /** Undefined when the phone doesn't know the record. */
  async #findCurrentKey(key: string): Promise<string | undefined> {
    const find = () => new services.DataManager().findPrimaryKeyFromObjectId(getPrimaryKeyFromLocalPrimaryKey(key));
    const outcome = await this.phone.attempt(find);
    return outcome.kind === 'done' ? outcome.value : undefined;
  }

  /** The record as a screen shows it, or as it showed it some time ago. */
  async open(record: ExpectedRecord): Promise<model.Row | undefined> {
    const held = this.#rows.get(record);
    if (held && this.random.chance(0.4)) return held;
    return this.#read(record, this.phone.isOnline ? [remote, local] : [local]);
  }

  /** The record as the device has it, which a screen shows until the server has answered. */
  openAtOnce(record: ExpectedRecord): Promise<model.Row | undefined> {
    return this.#read(record, [local]);
  }

  async #read(
    record: ExpectedRecord,
    wanted: readonly (typeof local | typeof remote)[],
  ): Promise<model.Row | undefined> {
    const name = this.random.pick(trialKinds[record.resource].names);
    const outcome = await this.phone.attempt(async () => {
      const manager = new services.DataManager();
      const known = this.findKey(record) ?? '';
      const key = isLocalPrimaryKey(known)
        ? ((await manager.findPrimaryKeyFromObjectId(getPrimaryKeyFromLocalPrimaryKey(known))) ?? known)
        : known;
      const { texts } = trialKinds[record.resource];
      const sources = isLocalPrimaryKey(key) ? [local] : wanted;
      const values = { [trialKinds[record.resource].key]: key };
      for (const source of sources) {
        const request = [name, DETAIL_VIEW, ['default'], values, undefined, 0, 1, source] as const;
        const page = await manager.fetchObjects(...request).catch(() => undefined);
        const row = page?.getRows()[0];
        // Of a record that only a list has shown, nobody knows what else is in it.
        if (row && texts.every((text) => text in row.getCurrentValues())) return row;
      }
      return undefined;
    });
    const row = outcome.kind === 'done' ? outcome.value : undefined;
    this.hold(record, row);
    return row;
  }
}
