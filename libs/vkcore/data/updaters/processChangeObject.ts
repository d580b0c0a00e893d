import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import {
  type Change,
  type ChangeTree,
  type FieldChange,
  type ItemChange,
  isChildChange,
  valuesWrittenBy,
} from '../../util/changes.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';
import { ConflictData, ConflictDataType, ConflictSet } from './conflicts.ts';

/** The states of a record, or of one of its items, that a write is compared with. */
interface Versions {
  /** Values that the user saw while editing. */
  readonly base: RecordValues;
  readonly server: RecordValues;
}

/**
 * Returns the changes that still have to be sent. Leaves out those that the server already has. Also leaves out those
 * in conflict with another user's changes, and adds them to `conflicts`.
 */
export function processChangeObject(
  changes: ChangeTree,
  versions: Versions,
  type: ResourceTypeDefinition,
  conflicts: ConflictSet,
): ChangeTree {
  const left: ChangeTree = {};
  for (const [name, change] of Object.entries(changes)) {
    const kept = isChildChange(change)
      ? processItems(name, change.children, versions, type, conflicts)
      : processField(name, change, versions, conflicts);
    if (kept) left[name] = kept;
  }
  return left;
}

function processField(
  name: string,
  change: FieldChange,
  versions: Versions,
  conflicts: ConflictSet,
): Change | undefined {
  const verdict = judge(name, change, versions);
  if (verdict === 'conflict') {
    const toData = (value: unknown) => new ConflictData(name, [ConflictDataType.ATTRIBUTE, value]);
    conflicts.add(name, toData(wantedOf(change)), toData(versions.server[name]));
  }
  return verdict === 'send' ? change : undefined;
}

function processItems(
  name: string,
  changes: readonly ItemChange[],
  { base, server }: Versions,
  type: ResourceTypeDefinition,
  conflicts: ConflictSet,
): Change | undefined {
  const itemType = type.children.get(name);
  const keyName = itemType?.primaryKey ?? '';
  const [known, current] = [toItems(base[name], keyName), toItems(server[name], keyName)];
  const inConflict = new ConflictSet(...conflicts.getEtags(), conflicts.getChangeObject());
  const children = changes.flatMap((item) => {
    const key = String(item.primaryKey);
    const found = current.byKey.get(key);
    if (item.type === 'created' || (!found && !current.isWhole)) return item;
    // Compare only attributes, because links change with every write.
    const base = Object.entries(known.byKey.get(key) ?? {}).filter(([attribute]) =>
      itemType?.attributes.has(attribute),
    );
    return processItem(item, Object.fromEntries(base), found, inConflict);
  });
  if (inConflict.keys().length > 0) {
    const data = new ConflictData(name, [ConflictDataType.CHILD, inConflict]);
    conflicts.add(name, data, data);
  }
  return children.length > 0 ? { type: 'child', children } : undefined;
}

function processItem(
  item: Exclude<ItemChange, { type: 'created' }>,
  base: RecordValues,
  server: RecordValues | undefined,
  conflicts: ConflictSet,
): ItemChange | [] {
  if (item.type === 'deleted') {
    const changed =
      server && Object.keys(base).filter((name) => !isKnown(name, item.replaces?.[name], { base, server }));
    if (!changed) return [];
    // If another user has changed the item, they may still need it.
    addItem(conflicts, item, changed, server);
    return changed.length > 0 ? [] : item;
  }
  const left: ChangeTree = {};
  const changed: string[] = [];
  for (const [name, change] of Object.entries(item.changes)) {
    const verdict = isChildChange(change)
      ? 'send'
      : server
        ? judge(name, change, { base, server })
        : resolveDeleted(name, base);
    if (verdict === 'send') left[name] = change;
    else if (verdict === 'conflict') changed.push(name);
  }
  addItem(conflicts, item, changed, server ?? {});
  return Object.keys(left).length > 0 ? { ...item, changes: left } : [];
}

/**
 * Reports a conflict the first time that an item is missing. If the user insists, the change is sent, and the server
 * then reports that the item doesn't exist.
 */
const resolveDeleted = (name: string, base: RecordValues) => (base[name] === null ? 'send' : 'conflict');

function addItem(conflicts: ConflictSet, item: ItemChange, changed: readonly string[], server: RecordValues): void {
  if (changed.length === 0) return;
  const key = String(item.primaryKey);
  const toData = (valueFor: (name: string) => unknown) => {
    const values = Object.fromEntries(changed.map((name) => [name, valueFor(name) ?? null]));
    return new ConflictData(key, [ConflictDataType.CHILD_ATTRIBUTES, values]);
  };
  const wanted = item.type === 'deleted' ? {} : item.changes;
  conflicts.add(
    key,
    toData((name) => wantedOf(wanted[name])),
    toData((name) => server[name]),
  );
}

function judge(name: string, change: FieldChange, { base, server }: Versions): 'send' | 'is there' | 'conflict' {
  // The server's answer doesn't include this attribute.
  if (!Object.hasOwn(server, name)) return 'send';
  if (isSame(server[name], wantedOf(change))) return 'is there';
  return isKnown(name, change, { base, server }) ? 'send' : 'conflict';
}

/** Whether the server's value is one that the user has seen or written. Users can't be in conflict with themselves. */
const isKnown = (name: string, change: Change | undefined, { base, server }: Versions) =>
  !Object.hasOwn(server, name) || [base[name], ...valuesWrittenBy(change)].some((value) => isSame(server[name], value));

function wantedOf(change: Change | undefined): unknown {
  return !change || isChildChange(change) || change.change === 'deleted' ? undefined : change.value;
}

/** Compares values as text. Servers may send numbers as text, and empty text for missing values. */
const isSame = (one: unknown, other: unknown) => toText(one) === toText(other);

const toText = (value: unknown) => (typeof value === 'object' && value ? JSON.stringify(value) : String(value ?? ''));

/** `isWhole` is false if the server may have sent only the first page. */
function toItems(collection: unknown, keyName: string) {
  const { items, hasMore } = isChildCollection(collection) ? collection : { items: [], hasMore: true };
  return { byKey: new Map(items.map((item) => [String(item[keyName]), item])), isWhole: hasMore !== true };
}
