import { Constants } from '../../constants/index.ts';
import { getFavoriteFieldValueFromPayload } from '../../model/favorites.ts';
import { withState } from '../../model/knownStates.ts';
import type { Row } from '../../model/row.ts';
import { copyValues } from '../../model/snapshot.ts';
import { toKeyOf } from '../../model/toKeyOf.ts';
import { type ChangeTree, convertItemChanges } from '../../util/changes.ts';
import { groupBy } from '../../util/groupBy.ts';
import { nameItemKey } from '../../util/keys.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';
import { nameRecord } from '../deletedRecords.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { updateCalculated } from '../hooks.ts';
import type { PersistenceManager } from '../persistenceManager.ts';
import { findServerKeys, resolveLocalKey } from './localReferences.ts';

type Entry = PendingTransactionQDescrip;

const {
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
  OFFLINE_TRANSACTION_TYPE_CUSTOM_METHOD: method,
  OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD: favorite,
} = Constants;

/** The pending writes, grouped by record. */
export class QueuedWrites {
  readonly #byRecord: ReadonlyMap<string, readonly Entry[]>;

  private constructor(
    private readonly manager: PersistenceManager,
    /** In the order in which they were written. */
    readonly entries: readonly Entry[],
    keys: readonly unknown[],
    /** The result of `findServerKeys`. */
    private readonly serverKeys: ReadonlyMap<string, string>,
  ) {
    this.#byRecord = groupBy(entries, ({ objectType }, index) => nameRecord(objectType, keys[index]));
  }

  static async read(manager: PersistenceManager): Promise<QueuedWrites> {
    const entries = await manager.getPendingTransactionQ();
    const [keys, serverKeys] = await Promise.all([
      Promise.all(entries.map((entry) => findKey(manager, entry))),
      findServerKeys(manager, entries),
    ]);
    if (serverKeys.size > 0) for (const entry of entries) renewItemKeys(entry, serverKeys);
    return new QueuedWrites(manager, entries, keys, serverKeys);
  }

  of(row: Row): readonly Entry[] {
    return this.#byRecord.get(nameRecord(row._getResourceName(), row.getPrimaryKeyValue())) ?? [];
  }

  isDeleted(row: Row): boolean {
    return this.of(row).some(({ type }) => type === deletion);
  }

  /**
   * Applies the pending writes to a record, so that the user can continue from there. The first snapshot is the
   * server's record as the user has seen it: pending changes hide newer values of the same fields.
   */
  show(row: Row): void {
    if (this.entries.length === 0) return;
    const { typeDefinition } = row.getDefinition();
    const saves = this.of(row).filter((entry) => entry.getChanges());
    const merge = (values: RecordValues, state: RecordValues) => withState(values, state, typeDefinition);
    // The first state that contains a value has it as the user saw it before changing it.
    const seen = saves.flatMap(({ base }) => base).reduceRight(merge, copyValues(row.currentValues));
    if (!this.applyTo(row)) return;
    const written = saves.flatMap(({ base }) => base.slice(1));
    row.setSnapshots([seen, ...written.map((state) => merge(seen, state))]);
    row.createSnapshot();
    // With the older ETag, the server detects other users' changes that the pending ones hide.
    const older = this.of(row).find((entry) => entry.getChanges() && entry.originalEtag !== row.getEtag());
    row.baseEtag = older?.originalEtag ?? null;
  }

  /** Applies the writes to the record, as unsaved changes. Returns whether they affect it. */
  applyTo(row: Row): boolean {
    const entries = this.of(row);
    const before = entries.length > 0 ? copyValues(row.currentValues) : row.currentValues;
    let isChanged = false;
    for (const entry of entries) {
      const changes = entry.getChanges();
      if (entry.type === method) row.setHasOutstandingCustomMethod(true);
      else if (entry.type === favorite) this.#mark(row, entry);
      else if (changes) {
        row.applyChanges(this.#renewItemKeys(entry, changes));
        this.#renewReferences(row, changes);
        isChanged = true;
      }
    }
    return updateCalculated.current(row, before) || isChanged;
  }

  /**
   * Replaces local keys of records that the server has received since, because lists and screens use their new keys.
   */
  #renewReferences(row: Row, changes: ChangeTree): void {
    if (this.serverKeys.size === 0) return;
    for (const name of Object.keys(changes)) {
      const key = this.serverKeys.get(String(row.get(name)));
      if (key) row.put(name, toKeyOf(row.getDefinition().typeDefinition, name, key));
    }
  }

  /** Replaces local keys of items that the server has received since, because the stored record has their new keys. */
  #renewItemKeys({ primaryKey: recordKey }: Entry, changes: ChangeTree): ChangeTree {
    if (this.serverKeys.size === 0) return changes;
    return convertItemChanges(changes, (item) => ({
      ...item,
      primaryKey: this.serverKeys.get(nameItemKey(recordKey, String(item.primaryKey))) ?? item.primaryKey,
    }));
  }

  #mark(row: Row, { objectType, modifiedPayload }: Entry): void {
    const mark = getFavoriteFieldValueFromPayload(modifiedPayload ?? {}, 'favoriteValue');
    if (!mark || row.isFavorite() === (mark === 'y')) return;
    row.setIsFavorite(mark === 'y');
    // The server's answer has overwritten the mark in the database. If storing it again fails, the database logs the
    // error, and the next read tries again.
    this.manager.setUserFavoriteValue(objectType, String(row.getPrimaryKeyValue()), mark).catch(() => {});
  }
}

/** Replaces local keys of items in the states that the user knew when making the change. */
function renewItemKeys({ primaryKey: recordKey, base }: Entry, serverKeys: ReadonlyMap<string, string>): void {
  for (const item of base.flatMap(Object.values).flatMap((value) => (isChildCollection(value) ? value.items : []))) {
    for (const [name, value] of Object.entries(item)) {
      item[name] = serverKeys.get(nameItemKey(recordKey, String(value))) ?? value;
    }
  }
}

/** Returns the record's current key. Favorite marks contain the key that the record had when the user marked it. */
const findKey = (manager: PersistenceManager, { type, primaryKey, modifiedPayload }: Entry): Promise<unknown> =>
  resolveLocalKey(manager, (type === favorite ? modifiedPayload?.objectId : undefined) ?? primaryKey);
