import { records } from '../constants/records.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { type ChangeTree, type FieldLabels, mergeChanges } from '../util/changes.ts';
import { isFaultMarker } from '../util/faultMarker.ts';
import { generateUID } from '../util/ids.ts';
import { getPrimaryKeyFromObjectId, isLocalPrimaryKey } from '../util/keys.ts';
import { getEtag } from '../util/recordContext.ts';
import { type ChildCollection, isChildCollection, type RecordValues } from '../util/values.ts';
import { applyChanges, calculateChanges, createChildCollection, originalValues } from './changeTree.ts';
import { type ChildSortCriterion, sortItems } from './childSort.ts';
import { type KnownStates, pickKnownStates, withoutDuplicates } from './knownStates.ts';
import type { ResourceTypeDefinition } from './resourceTypeDefinition.ts';
import type { ShapedTypeDefinition } from './shapedTypeDefinition.ts';
import { copyValues } from './snapshot.ts';

/** A row in the form in which it's stored. `shapedTypeDefinition` is the id of its shape. */
export interface RowExport {
  readonly shapedTypeDefinition: string;
  readonly currentValues: RecordValues;
  readonly newRow: boolean;
  readonly snapshots?: readonly RecordValues[];
  readonly favorite?: boolean;
  readonly baseEtag?: string;
  /** States that the server may have received. Only set if the last save got no answer. */
  readonly base?: KnownStates;
}

/** A child collection that is stored separately from its parent record. */
export interface LargeChildList {
  readonly [records.ROW_LARGE_CHILD_LIST_CHILD_NAME]: string;
  readonly [records.ROW_LARGE_CHILD_LIST_CHILD_VALUE]: ChildCollection;
  [records.ROW_LARGE_CHILD_LIST_CHILD_URL]?: string;
}

/** A record, with its current values, earlier states and shape. */
export class Row {
  lastChildKeyTimestamp = 0;
  lastChildKeyPostFix = 2;
  currentValues: RecordValues;
  /** Earlier states. Changes are calculated from the last one. */
  snapshots: RecordValues[] = [];
  lastCached = new Date();
  /** The server's keys of child items, by their previous local keys. */
  localToRemoteKeyMap: Record<string, unknown> = {};
  /** ETag of the server's state that the changes are based on. Null if it's the one in the current values. */
  baseEtag: string | null = null;
  /**
   * States that the user knows in addition to the snapshots. They may contain only the fields and items that were
   * changed. If the last save got no answer, the last state has all values that it sent.
   */
  base: KnownStates = [];
  /** Changed fields that the user was allowed to edit, if the snapshots can't show this. */
  editableFields: FieldLabels = {};
  /** The server's values after a write caused a conflict. Empty if the write was a deletion. */
  conflictValues: RecordValues | null = null;
  /**
   * True if the values were read after a write, because the server's response didn't contain them. Another user may
   * have changed the record in between.
   */
  wasReadAfterWrite = false;
  /**
   * Values after the last save that no other user has changed since the user saw them. Includes those that the server
   * has calculated from the user's changes.
   */
  savedValues: RecordValues = {};
  /** True if the server has confirmed a write, but the record couldn't be read again. */
  isUnread = false;
  /** True if the last save got no answer. Saving the row again must not create duplicates. */
  isUnanswered = false;
  oldLocalKey: string | null = null;
  favorite: boolean;
  /** True while a queued call of a server method for this record is pending. */
  outstandingCustomMethod = false;
  /** The record as sent by the search service. */
  elasticValues: RecordValues | null = null;
  #keylessId: string | undefined;

  constructor(
    readonly shapedTypeDefinition: ShapedTypeDefinition,
    values: RecordValues = {},
    public newRow = false,
  ) {
    this.currentValues = values;
    this.createSnapshot();
    if (newRow) addDefaults(values, shapedTypeDefinition);
    this.favorite = Boolean(values._userFavorite);
  }

  /**
   * Copies the named values. A name is an attribute, or "child.attribute". The latter copies child items that the
   * target doesn't have yet, comparing them by that attribute.
   */
  static clone(source: Row, target: Row, names: readonly string[]): void {
    for (const name of names) {
      const [childName = '', identifier] = name.split('.');
      if (identifier !== undefined) cloneItems(source, target, childName, identifier, name.split('.'));
      // Copied, since two records that share a collection would both change when one of them is edited.
      else if (Object.hasOwn(source.currentValues, name)) {
        Object.assign(target.currentValues, copyValues({ [name]: source.get(name) }));
      }
    }
  }

  static getChildPrimaryKeyName(childName: string, type: ResourceTypeDefinition): string | undefined {
    return type.children.get(childName)?.primaryKey;
  }

  export(): RowExport {
    return {
      shapedTypeDefinition: this.shapedTypeDefinition.id,
      currentValues: this.currentValues,
      newRow: this.newRow,
      snapshots: this.snapshots,
      favorite: this.favorite,
      ...(this.baseEtag !== null && { baseEtag: this.baseEtag }),
      // The server may have received the current values with the unanswered save.
      ...(this.isUnanswered && { base: this.base.length > 0 ? this.base : [this.currentValues] }),
    };
  }

  getDefinition(): ShapedTypeDefinition {
    return this.shapedTypeDefinition;
  }

  _getResourceName(): string {
    return this.shapedTypeDefinition.typeDefinition.resourceName;
  }

  /** Returns the live object, which callers edit. */
  getCurrentValues(): RecordValues {
    return this.currentValues;
  }

  setCurrentValues(values: RecordValues): void {
    this.currentValues = values;
  }

  get(name: string): unknown {
    return this.currentValues[name];
  }

  put(name: string, value: unknown): void {
    this.currentValues[name] = value;
  }

  set(name: string, value: unknown): void {
    this.put(name, value);
  }

  getPrimaryKeyValue(): unknown {
    return this.get(this.shapedTypeDefinition.typeDefinition.primaryKey);
  }

  setPrimaryKeyValue(value: unknown): void {
    this.put(this.shapedTypeDefinition.typeDefinition.primaryKey, value);
  }

  isNewRow(): boolean {
    return this.newRow;
  }

  setIsNewRow(isNew: boolean): void {
    this.newRow = isNew;
  }

  isFavorite(): boolean {
    return this.favorite;
  }

  setIsFavorite(isFavorite: boolean): void {
    this.favorite = isFavorite;
  }

  getConflictValues(): RecordValues | null {
    return this.conflictValues;
  }

  setConflictValues(values: RecordValues | null): void {
    this.conflictValues = values;
  }

  setElasticValues(values: RecordValues | null): void {
    this.elasticValues = values;
  }

  setLastCached(date: Date): void {
    this.lastCached = date;
  }

  setHasOutstandingCustomMethod(isOutstanding: boolean): void {
    this.outstandingCustomMethod = isOutstanding;
  }

  getEtag(): string {
    return getEtag(this.currentValues);
  }

  /**
   * Returns the ETag of the server's state that the changes are based on. It's the latest state that the user has seen
   * completely.
   */
  getBaseEtag(): string {
    return this.baseEtag ?? this.getEtag();
  }

  /** Returns the record's title: the value, not the name, of the first primary display attribute that has one. */
  getPrimaryDisplayAttributeName(): string {
    const attribute = this.shapedTypeDefinition.typeDefinition.displayAttributes.find(
      ({ id, importance }) => importance === 'primary' && this.get(id),
    );
    return attribute ? String(this.get(attribute.id)) : '';
  }

  /** Returns an independent row of the same record, with the same unsaved changes. */
  copy(): Row {
    const { currentValues, snapshots } = this;
    return Object.assign(new Row(this.shapedTypeDefinition), this, {
      currentValues: copyValues(currentValues),
      snapshots: [...snapshots],
    });
  }

  /** Returns the same key for all rows of a record. A row without a primary key gets its own. */
  getUniqueKey(): string {
    const key = this.getPrimaryKeyValue();
    if (key) return `${this._getResourceName()}_${key}`;
    this.#keylessId ??= generateUID();
    return this.#keylessId;
  }

  createSnapshot(clear = false): void {
    if (clear) this.snapshots = [];
    this.snapshots.push(copyValues(this.currentValues));
  }

  /** Returns the latest snapshot unless an index is given. */
  getSnapshot(index = this.snapshots.length - 1): RecordValues | undefined {
    return this.snapshots[index];
  }

  setSnapshots(snapshots: RecordValues[]): void {
    this.snapshots = snapshots;
  }

  /** Returns the changes since the latest snapshot. */
  getChanges(): ChangeTree {
    return calculateChanges(this.currentValues, this.getSnapshot() ?? {}, this.shapedTypeDefinition.typeDefinition);
  }

  /**
   * Returns what a save has to send. If the last one got no answer, this includes what the user has reverted since,
   * because the server may have it.
   */
  getUnsavedChanges(): ChangeTree {
    const changes = this.getChanges();
    const sentValues = this.isUnanswered ? this.base.at(-1) : undefined;
    if (!sentValues) return changes;
    const { typeDefinition: type } = this.shapedTypeDefinition;
    const sentNames = Object.keys(calculateChanges(sentValues, this.getSnapshot() ?? {}, type));
    const pick = (values: RecordValues) => Object.fromEntries(sentNames.map((name) => [name, values[name]]));
    return mergeChanges(changes, calculateChanges(pick(this.currentValues), pick(sentValues), type));
  }

  /** Restores the named fields and child collections from the latest snapshot. */
  revert(names: readonly string[]): void {
    const before = copyValues(this.getSnapshot() ?? {});
    for (const name of names) {
      if (Object.hasOwn(before, name)) this.currentValues[name] = before[name];
      else delete this.currentValues[name];
    }
  }

  /** Applies changes without taking a snapshot, so that `getChanges` includes them. */
  applyChanges(changes: ChangeTree): void {
    applyChanges(this.currentValues, changes, this.shapedTypeDefinition.typeDefinition, this.#createMissing());
  }

  /**
   * Whether the values that the row lacks are empty. Lists and searches don't read all values. A record that the device
   * knows only from these has no child collections, even if it's opened offline.
   */
  isReadCompletely(): boolean {
    const { viewType, children } = this.shapedTypeDefinition;
    const [first = this.currentValues] = this.snapshots;
    return viewType !== 'list' && (children.size === 0 || [...children.keys()].some((name) => name in first));
  }

  /** Returns the states that the user knows, limited to what the changes affect. */
  getKnownStates(changes: ChangeTree): KnownStates {
    const { typeDefinition, fields, children } = this.shapedTypeDefinition;
    const isComplete = this.isReadCompletely();
    const isRead = (name: string, childName = '') =>
      isComplete && ((children.get(childName)?.fields ?? fields).has(name) || children.has(name));
    return withoutDuplicates([...pickKnownStates(this.snapshots, changes, typeDefinition, isRead), ...this.base]);
  }

  calculateOriginalPayloadValuesForChanges(changes: ChangeTree): RecordValues {
    return originalValues(changes, this.getSnapshot() ?? {}, this.shapedTypeDefinition.typeDefinition);
  }

  /** Returns a new item with a local key and the defaults, without adding it to its collection. */
  createNewChildRow(childName: string): RecordValues {
    const shape = this.shapedTypeDefinition.children.get(childName);
    if (!shape) {
      throw new VKCoreError(VKCoreErrorCode.ROW_CHILD_DEF_NOT_FOUND, `Child def not found: ${childName}`);
    }
    const item: RecordValues = {};
    const { primaryKey } = shape.typeDefinition;
    if (primaryKey) item[primaryKey] = getPrimaryKeyFromObjectId(this.#createChildId());
    addDefaults(item, shape);
    return item;
  }

  #createChildId(): string {
    const now = Date.now();
    const isTaken = now === this.lastChildKeyTimestamp;
    this.lastChildKeyTimestamp = now;
    return isTaken ? `${now}_${this.lastChildKeyPostFix++}` : String(now);
  }

  insertChildRow(childName: string, item: RecordValues): void {
    const collection = this.#getChild(childName) ?? this.#createMissing()();
    collection.items.push(item);
    collection.count = (collection.count ?? 0) + 1;
    this.currentValues[childName] = collection;
  }

  /** Returns the new item's index. */
  addNewChildRow(childName: string): number {
    this.insertChildRow(childName, this.createNewChildRow(childName));
    return this.getChildRowCount(childName) - 1;
  }

  getChildRow(childName: string, index: number): RecordValues | undefined {
    return this.#getChild(childName)?.items[index];
  }

  getChildRowCount(childName: string): number {
    return this.#getChild(childName)?.items.length ?? 0;
  }

  removeChildRow(childName: string, index: number): boolean {
    const collection = this.#getChild(childName);
    if (!collection?.items[index]) return false;
    collection.items.splice(index, 1);
    if (collection.count) collection.count--;
    return true;
  }

  /**
   * Adds a fetched page to a child collection. Also adds it to the snapshot, so that it never counts as a change, but
   * unsaved edits still do.
   */
  mergeChildren(childName: string, page: ChildCollection, snapshot = true): void {
    try {
      const base = copyValues(this.getSnapshot() ?? {});
      const baseItems = ensureChild(base, childName).items;
      const collection = ensureChild(this.currentValues, childName);
      const keyName = Row.getChildPrimaryKeyName(childName, this.shapedTypeDefinition.typeDefinition) ?? '';
      // Includes the items of the snapshot, or items that the user has removed would come back.
      const existingKeys = new Set([...collection.items, ...baseItems].map((item) => String(item[keyName])));
      const newItems = page.items.filter((item) => !existingKeys.has(String(item[keyName])));
      if (newItems.length > 0) {
        const { offset, limit, hasMore } = page;
        Object.assign(collection, { items: [...collection.items, ...newItems], offset, limit, hasMore });
        collection.count = collection.items.length;
      }
      if (!snapshot) return;
      baseItems.push(...newItems.map(copyValues));
      this.snapshots.push(base);
    } catch (error) {
      VKCoreLogger.getLogger().error('Error in mergeChildren ', error);
    }
  }

  replaceChild(childName: string, collection: ChildCollection): void {
    this.currentValues[childName] = collection;
  }

  sortChildList(childName: string, criteria: readonly ChildSortCriterion[] = []): void {
    const attributes = this.shapedTypeDefinition.typeDefinition.children.get(childName)?.attributes;
    const collection = this.#getChild(childName);
    if (collection && attributes) sortItems(collection.items, criteria, attributes);
  }

  /** Returns the child collections that have more items on the server. */
  getChildrenWithHasMore(): LargeChildList[] {
    return Object.entries(this.currentValues).flatMap(([name, value]) =>
      isChildCollection(value) && value.hasMore
        ? [
            {
              [records.ROW_LARGE_CHILD_LIST_CHILD_NAME]: name,
              [records.ROW_LARGE_CHILD_LIST_CHILD_VALUE]: value,
            },
          ]
        : [],
    );
  }

  getChildNamesWithFaultMarker(): string[] {
    return Object.keys(this.currentValues).filter((name) => isFaultMarker(this.currentValues[name]));
  }

  /** Updates a new child item with the values that the server returned for it, including its key. */
  substituteRemoteChildKey(childName: string, localKey: string, remoteItem: RecordValues): void {
    const keyName = Row.getChildPrimaryKeyName(childName, this.shapedTypeDefinition.typeDefinition) ?? '';
    const item = this.#getChild(childName)?.items.find((candidate) => candidate[keyName] === localKey);
    if (!item) return;
    Object.assign(item, remoteItem);
    this.localToRemoteKeyMap[localKey] = remoteItem[keyName];
  }

  /**
   * Returns a function that creates collections that the row lacks. If the record wasn't read completely, the server may
   * have more items.
   */
  #createMissing(): () => ChildCollection {
    const isNew = this.newRow || isLocalPrimaryKey(this.getPrimaryKeyValue());
    const isComplete = isNew || this.isReadCompletely();
    return () => ({ ...createChildCollection(), ...(!isComplete && { hasMore: true, limit: 0 }) });
  }

  #getChild(childName: string): ChildCollection | undefined {
    const value = this.currentValues[childName];
    return isChildCollection(value) ? value : undefined;
  }
}

/** Adds the defaults to a new record or item, and an id that identifies repeated writes. Keeps given values. */
function addDefaults(values: RecordValues, { defaultValues, typeDefinition }: ShapedTypeDefinition): void {
  for (const [name, value] of defaultValues) if (values[name] === undefined) values[name] = value;
  if (typeDefinition.attributes.has(records.CONFLICT_ID)) values[records.CONFLICT_ID] ??= generateUID();
}

function ensureChild(values: RecordValues, childName: string): ChildCollection {
  const value = values[childName];
  if (isChildCollection(value)) return value;
  const collection = createChildCollection();
  values[childName] = collection;
  return collection;
}

function cloneItems(
  source: Row,
  target: Row,
  childName: string,
  identifier: string,
  copiedNames: readonly string[],
): void {
  const sourceItems = source.get(childName);
  if (!isChildCollection(sourceItems)) return;
  const targetItems = target.get(childName);
  const existingIds = new Set(isChildCollection(targetItems) ? targetItems.items.map((item) => item[identifier]) : []);
  for (const item of sourceItems.items) {
    if (existingIds.has(item[identifier])) continue;
    const newItem = target.getChildRow(childName, target.addNewChildRow(childName));
    for (const name of copiedNames) if (newItem && Object.hasOwn(item, name)) newItem[name] = item[name];
  }
}
