import type { Random } from 'definition';
import { type model, services, util } from 'vkcore';
import type { ExpectedRecord } from './expectedRecord.ts';
import { trialKinds } from './trialKinds.ts';
import type { TrialPhone } from './trialPhone.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;
const { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey } = util.Utility;

/** The records on the salesperson's screens, as they were when last opened or saved. */
export class Screens {
  readonly #rows = new Map<ExpectedRecord, model.Row>();
  /** The last known keys of the records. */
  readonly #keys = new Map<ExpectedRecord, string>();
  /** The values of all records that were ever shown, as JSON. */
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

  setShown(record: ExpectedRecord, row: model.Row | undefined): void {
    if (!row) {
      this.#rows.delete(record);
      return;
    }
    this.#rows.set(record, row);
    this.#shown.push(JSON.stringify(row.getCurrentValues()));
    this.#keys.set(record, String(row.getPrimaryKeyValue()));
  }

  /** Makes the next screen open the record from a list, which shows it under this key. */
  openFromList(record: ExpectedRecord, key: string): void {
    this.#rows.delete(record);
    this.#keys.set(record, key);
  }

  /**
   * Replaces local keys of records that the server has. The phone has forgotten these keys, but lists show the
   * server's.
   */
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

  /** Returns the record as a screen shows it, possibly from some time ago. */
  async open(record: ExpectedRecord): Promise<model.Row | undefined> {
    const existing = this.#rows.get(record);
    if (existing && this.random.chance(0.4)) return existing;
    return this.#read(record, this.phone.isOnline ? [remote, local] : [local]);
  }

  /** Returns the record from the device, which a screen shows until the server has answered. */
  openFromDevice(record: ExpectedRecord): Promise<model.Row | undefined> {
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
      const sources = isLocalPrimaryKey(key) ? [local] : wanted;
      const values = { [trialKinds[record.resource].key]: key };
      for (const source of sources) {
        const request = [name, DETAIL_VIEW, ['default'], values, undefined, 0, 1, source] as const;
        const page = await manager.fetchObjects(...request).catch(() => undefined);
        const row = page?.getRows()[0];
        // Skips records that the device only knows from lists. The search service may have sent outdated values.
        if (row?.isReadCompletely()) return row;
      }
      return undefined;
    });
    const row = outcome.kind === 'done' ? outcome.value : undefined;
    this.setShown(record, row);
    return row;
  }
}
