/*
 * Turns the user's changes to one existing record and its items into batch operations, and brings
 * the row up to date after the batch. `createParts` resolves the changes once and keeps them, so a
 * retry sends the same set unless `compareAgain` has cleared it or `dropDeletedItems` has reduced
 * it. `finish` builds on what the earlier calls left behind: without parts there was nothing to
 * send for this record, and lost changes become conflict values of the row.
 */
import type { RequestHandler } from '../../../connection/requestHandler.ts';
import { VKCoreLogger } from '../../../log/vkCoreLogger.ts';
import type { Row } from '../../../model/row.ts';
import { type ChangeTree, convertItemChanges, type ItemChange, isChildChange } from '../../../util/changes.ts';
import { isLocalPrimaryKey } from '../../../util/keys.ts';
import { getEtag } from '../../../util/recordContext.ts';
import { ConflictError } from '../../updaters/conflictError.ts';
import { ConflictDataType, ConflictSet } from '../../updaters/conflicts.ts';
import { processChangeObject } from '../../updaters/processChangeObject.ts';
import { type RemoteDataUpdater, toIfMatchHeader } from '../../updaters/remoteDataUpdater.ts';
import type { BatchPart } from './batch.ts';
import type { BatchedWrite } from './batchedWrites.ts';
import { createItemPayload, createPayload } from './payload.ts';
import { isMissingIn, isRecordDeleted } from './presence.ts';
import { findItem, getItemLink, getSelfLink } from './recordLinks.ts';
import { applyServerValues } from './serverState.ts';
import { type RecordReader, readChanged } from './writtenRecord.ts';

/**
 * Order of the operations within one child collection. An item that replaces a deleted one is thus
 * sent after the deletion.
 */
const order = ['deleted', 'updated', 'created'] as const;

/** Updates an existing record as part of a batch. */
export class BatchedUpdate implements BatchedWrite {
  /**
   * Undefined before the first `createParts`, and again after `compareAgain`.
   */
  #changes: ChangeTree | undefined;
  /**
   * Operations of the latest try. `finish` checks whether there were any.
   */
  #parts: readonly BatchPart[] = [];
  /** The user's changes to deleted items. */
  #lostChanges: ConflictSet | undefined;

  constructor(
    private readonly row: Row,
    private readonly updater: RemoteDataUpdater,
    private readonly reader: RecordReader,
    private readonly handler: RequestHandler,
  ) {}

  async createParts(isConditional: boolean): Promise<readonly BatchPart[]> {
    // Resolves only if nothing is kept. Resolving on each try would undo the reduction that
    // `dropDeletedItems` has made.
    this.#changes ??= await this.updater.resolveChanges();
    this.#parts = await createUpdateParts(
      this.row,
      this.#changes,
      isConditional ? this.updater.getRemoteRow() : undefined,
    );
    return this.#parts;
  }

  compareAgain(): boolean {
    // Clearing the changes makes the next `createParts` resolve them again, instead of reusing the
    // result that the server has just refused.
    this.#changes = undefined;
    return this.updater.isConditional();
  }

  async isGone(): Promise<boolean> {
    // Only a definite `true` counts as deleted. With any other result, `sendTogether` goes on to
    // look for deleted items.
    return (await isRecordDeleted(this.row, this.handler)) === true;
  }

  /**
   * Drops the user's changes to deleted items. If the user must decide about them, throws a `ConflictError` instead.
   */
  async dropDeletedItems(): Promise<boolean> {
    const changes = this.#changes ?? {};
    const deletedItems = await findDeletedItems(this.row, changes, this.handler);
    if (deletedItems.size === 0) return false;
    const { typeDefinition: type } = this.row.getDefinition();
    const known = this.row.getKnownStates(changes);
    // The callback keeps an item by returning it and drops it by returning an empty list. Here
    // only the deleted items stay; further down, the same call with swapped results keeps the
    // others.
    const lostChanges = convertItemChanges(changes, (item) => (deletedItems.has(item) ? item : []));
    // Describes a server record whose child collections are all empty, so the lost changes are
    // compared with items that no longer exist. A type with the one collection `Note` gives `{
    // Note: { items: [] } }`.
    const server = Object.fromEntries([...type.children.keys()].map((name) => [name, { items: [] }]));
    this.#lostChanges = new ConflictSet('2', '3', changes);
    processChangeObject(lostChanges, { known, server }, type, this.#lostChanges);
    const mustAsk = this.updater.id !== 'ServerwinDataUpdater' && this.#lostChanges.keys().length > 0;
    // Thrown before `#changes` is reduced, so the user's full changes are still there when the
    // user has to decide.
    if (mustAsk) throw new ConflictError(this.#lostChanges, type);
    this.#changes = convertItemChanges(changes, (item) => (deletedItems.has(item) ? [] : item));
    return true;
  }

  async finish(isReturned: boolean): Promise<Row> {
    const { row, updater } = this;
    // Both flags are set before the record is read, because `#readAgain` sets `isUnread` back to
    // true if it fails.
    row.wasReadAfterWrite = true;
    row.isUnread = false;
    // If this record had nothing to send, the server's row from the comparison is used and no
    // further request is needed. Without such a row, the cases below apply.
    const unchanged = this.#parts.length === 0 ? updater.getRemoteRow() : undefined;
    if (unchanged) applyServerValues(row, unchanged.currentValues);
    else if (!isReturned)
      applyServerValues(row, await readChanged(row, this.#changes ?? {}, this.reader, this.handler));
    else if (Object.keys(updater.getChangeObject()).length > 0) await this.#readAgain();
    // For a name in both sets, the values of the lost item changes win. If both are empty, null
    // replaces any conflict values from an earlier save.
    const conflicts = { ...updater.getConflicts()?.getServerValues(), ...this.#lostChanges?.getServerValues() };
    row.setConflictValues(Object.keys(conflicts).length > 0 ? conflicts : null);
    return row;
  }

  /**
   * Reads the record again, because the answer to a batch doesn't contain changed records. Never rejects: the record is
   * already saved.
   */
  async #readAgain(): Promise<void> {
    try {
      applyServerValues(this.row, (await this.reader.refetchObject(this.row)).currentValues);
    } catch (error) {
      VKCoreLogger.getLogger().warn('Failed to read a saved record again: ', error);
      this.row.isUnread = true;
      // If the server kept its own values instead of the user's, don't show the user's as saved.
      for (const [name, { type, value }] of this.updater.getConflicts()?.getNewData() ?? []) {
        // Child collections are skipped here, so their items keep the user's values until the
        // record is read again.
        if (type === ConflictDataType.ATTRIBUTE) this.row.put(name, value);
      }
    }
  }
}

/** Returns the changes to items that another user has deleted. */
async function findDeletedItems(
  row: Row,
  changes: ChangeTree,
  handler: RequestHandler,
): Promise<ReadonlySet<ItemChange>> {
  const { children } = row.getDefinition().typeDefinition;
  const found = Object.entries(changes).flatMap(([name, change]) => {
    const type = children.get(name);
    if (!type || !isChildChange(change)) return [];
    const address = `${getSelfLink(row)}/child/${name}`;
    return change.children.map(async (item) => {
      // New items aren't on the server yet, so they can't have been deleted there and cause no
      // request.
      const isDeleted = item.type !== 'created' && (await isMissingIn(address, type, item.primaryKey, handler));
      return isDeleted ? item : [];
    });
  });
  // The requests of all collections run at the same time. The set holds the item objects from
  // `changes` themselves, so `has` finds an item only by identity, not by an equal copy.
  return new Set((await Promise.all(found)).flat());
}

/**
 * Returns the batch operations for the changes of an existing record: first its own attributes, then its items. If the
 * changes were compared with the server's record, pass it as `compared`: it must not have changed since.
 */
async function createUpdateParts(
  row: Row,
  changes: ChangeTree,
  compared: Row | undefined,
): Promise<readonly BatchPart[]> {
  const { typeDefinition: type } = row.getDefinition();
  const parts: BatchPart[] = [];
  const toIfMatch = (etag: string | undefined) => toIfMatchHeader(etag ?? '')?.['if-match'];
  const payload = await createPayload(row, changes, false);
  // If only items have changed, the record gets no operation of its own.
  if (Object.keys(payload).length > 0) {
    const ifMatch = toIfMatch(compared?.getBaseEtag());
    parts.push({ operation: 'update', url: getSelfLink(row), payload, type, ifMatch });
  }
  for (const [name, change] of Object.entries(changes)) {
    if (!isChildChange(change)) continue;
    // Items created A, deleted B and updated C become B, C, A. Items of the same kind keep their
    // order.
    const items = order.flatMap((kind) => change.children.filter((item) => item.type === kind));
    // The results keep the positions of `items`, including undefined for items without an
    // operation. The ETags below are matched by index, so the gaps may be removed only after that.
    const itemParts = await Promise.all(items.map((item) => createItemPart(row, name, item)));
    // Takes the ETag from the compared row, not from the user's row. Without a compared row, or if
    // the item isn't in it, the ETag counts as empty.
    const ifMatchOf = (item: ItemChange | undefined) =>
      toIfMatch(getEtag(findItem(compared?.currentValues, name, type, item?.primaryKey) ?? {}));
    parts.push(...itemParts.flatMap((part, index) => (part ? { ...part, ifMatch: ifMatchOf(items[index]) } : [])));
  }
  return parts;
}

/** Returns undefined if there is nothing to do. */
async function createItemPart(row: Row, childName: string, item: ItemChange): Promise<BatchPart | undefined> {
  const type = row.getDefinition().typeDefinition.children.get(childName);
  const key = item.primaryKey;
  if (!type) return undefined;
  if (item.type === 'deleted') {
    // An item that still has a local key needs no request to delete it.
    return isLocalPrimaryKey(key) ? undefined : { operation: 'delete', url: getItemLink(row, childName, key), type };
  }
  const payload = await createItemPayload(row, childName, item);
  if (item.type === 'created') {
    // Runs while `sendBatch` reads the answer, so the row already knows the server's key for the
    // new item when `finish` starts.
    const onCreated: BatchPart['onCreated'] = (record) => row.substituteRemoteChildKey(childName, String(key), record);
    return { operation: 'create', url: `${getSelfLink(row)}/child/${childName}`, payload, type, onCreated };
  }
  // Checked only after the created items have been handled: a new item is sent even with an empty
  // payload, but an update without values is left out.
  if (Object.keys(payload).length === 0) return undefined;
  return { operation: 'update', url: getItemLink(row, childName, key), payload, type };
}
