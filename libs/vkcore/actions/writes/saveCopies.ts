import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import type { Row } from '../../model/row.ts';
import { copyValues } from '../../model/snapshot.ts';
import { isFaultMarker } from '../../util/faultMarker.ts';
import { getEtag } from '../../util/recordContext.ts';
import { isChildCollection, isSameServerValue, type RecordValues } from '../../util/values.ts';

/**
 * Saves copies of the rows, and merges the results into the rows. Users can continue editing while a slow save is
 * running. Their edits are neither overwritten by the answer nor marked as saved, and the next save includes them.
 */
export async function saveCopies(
  rows: readonly Row[],
  save: (copies: readonly Row[]) => Promise<readonly Row[]>,
): Promise<readonly Row[]> {
  const writes = rows.map((row) => ({ row, copy: row.copy(), sent: copyValues(row.currentValues) }));
  try {
    const saved = await save(writes.map(({ copy }) => copy));
    for (const { copy } of writes) copy.createSnapshot();
    return saved.map((each) => writes.find(({ copy }) => copy === each)?.row ?? each);
  } finally {
    // Even a failed save may have received keys and conflicts from the server.
    for (const { row, copy, sent } of writes) {
      const states = { sent, saved: copy.currentValues, unedited: row.getSnapshot() ?? {} };
      merge(row.currentValues, states, row.getDefinition().typeDefinition, copy.localToRemoteKeyMap);
      const { newRow, snapshots, baseEtag, base, conflictValues, isUnanswered } = copy;
      const etag = row.baseEtag ?? getEtag(sent);
      Object.assign(row, { newRow, snapshots, baseEtag, base, conflictValues, isUnanswered });
      const { wasReadAfterWrite, localToRemoteKeyMap: keys } = copy;
      const outcome = { conflicts: conflictValues ?? {}, wasReadAfterWrite, keys };
      // After a failed save, the copy still contains the user's unsaved values, but its snapshot doesn't.
      const stored = { ...states, saved: row.getSnapshot() ?? {} };
      const seenState = findSeenState(row.currentValues, stored, row.getDefinition().typeDefinition, outcome);
      if (seenState) Object.assign(row, { snapshots: [copyValues(seenState)], baseEtag: etag });
    }
  }
}

/** Maps the local keys of items to the server's. */
type ItemKeys = Readonly<Record<string, unknown>>;

interface SaveOutcome {
  /** The server's values that have won over the user's. */
  readonly conflicts: RecordValues;
  readonly wasReadAfterWrite: boolean;
  readonly keys: ItemKeys;
}

/**
 * Returns the saved values, but with the values that the user has seen in fields and items that the user edited during
 * the save. The next save then can't overwrite the server's new values unnoticed. Undefined if the user has seen all
 * values.
 */
function findSeenState(
  shown: RecordValues,
  states: States,
  type: ResourceTypeDefinition,
  outcome: SaveOutcome,
): RecordValues | undefined {
  const { sent, saved, unedited } = states;
  const isUsersValue = (name: string) =>
    saved[name] === sent[name] ||
    // The server may have reformatted the sent value.
    (sent[name] !== unedited[name] &&
      !(name in outcome.conflicts) &&
      (!outcome.wasReadAfterWrite || isSameServerValue(saved[name], sent[name])));
  // New items have no unedited state. The user knows them as they were sent.
  const known = { ...sent, ...unedited };
  const seen = Object.entries(saved).flatMap(([name, value]): [string, unknown][] => {
    if (!isChildCollection(value)) return shown[name] === value || isUsersValue(name) ? [] : [[name, known[name]]];
    const itemType = type.children.get(name);
    const items = itemType ? findSeenItems(name, shown, states, itemType, outcome) : value.items;
    return items.every((item, index) => item === value.items[index]) ? [] : [[name, { ...value, items }]];
  });
  return seen.length > 0 ? { ...saved, ...Object.fromEntries(seen) } : undefined;
}

/** Returns the saved items of a collection. Replaces items of which the user sees another state. */
function findSeenItems(
  name: string,
  shown: RecordValues,
  states: States,
  type: ResourceTypeDefinition,
  outcome: SaveOutcome,
): readonly RecordValues[] {
  const itemsOf = (record: RecordValues) => toItemsByKey(record[name], type.primaryKey, outcome.keys);
  const [shownItems, sentItems, uneditedItems] = [itemsOf(shown), itemsOf(states.sent), itemsOf(states.unedited)];
  const conflicts = [outcome.conflicts[name] ?? []].flat().map(Object);
  return [...itemsOf(states.saved)].map(([key, saved]) => {
    const unedited = uneditedItems.get(key) ?? {};
    const sent = sentItems.get(key) ?? unedited;
    // The user has deleted items that aren't shown. Read-only values, such as dates, change with every save.
    const shownItem = shownItems.get(key) ?? { ...saved, ...pickEditable({ ...sent, ...unedited }, type) };
    const itemOutcome = { ...outcome, conflicts: Object.assign({}, ...conflicts.filter(({ _id }) => _id === key)) };
    return findSeenState(shownItem, { sent, saved, unedited }, type, itemOutcome) ?? saved;
  });
}

const pickEditable = (values: RecordValues, { attributes }: ResourceTypeDefinition): RecordValues =>
  Object.fromEntries(Object.entries(values).filter(([name]) => attributes.get(name)?.getUpdatable()));

/** States of a record, or of one of its items, around a save. */
interface States {
  /** Values when the save began. */
  readonly sent: RecordValues;
  /** Values after the save. */
  readonly saved: RecordValues;
  /**
   * Values without the user's edits. They include items that were loaded in the meantime, so that these don't count as
   * new.
   */
  readonly unedited: RecordValues;
}

/** Changes the values and their items in place, because forms refer to these objects. */
function merge(values: RecordValues, states: States, type: ResourceTypeDefinition, keys: ItemKeys): void {
  for (const name of Object.keys({ ...values, ...states.saved })) {
    const [current, saved, itemType] = [values[name], states.saved[name], type.children.get(name)];
    if (itemType && isChildCollection(current) && !isFaultMarker(saved)) {
      const items = mergeItems(name, values, states, itemType, keys);
      if (isChildCollection(saved)) Object.assign(current, saved);
      if (current.count !== undefined) current.count += items.length - current.items.length;
      current.items = items;
    } else if (current === states.sent[name] || (!itemType && isChildCollection(current))) {
      if (saved === undefined) delete values[name];
      else values[name] = saved;
    }
  }
}

function mergeItems(
  name: string,
  values: RecordValues,
  states: States,
  type: ResourceTypeDefinition,
  keys: ItemKeys,
): RecordValues[] {
  const itemsOf = (record: RecordValues) => toItemsByKey(record[name], type.primaryKey, keys);
  const [current, sent, saved, unedited] = [
    itemsOf(values),
    itemsOf(states.sent),
    itemsOf(states.saved),
    itemsOf(states.unedited),
  ];
  const remaining = [...saved].flatMap(([key, item]) => {
    const edited = current.get(key);
    if (!edited) return sent.has(key) ? [] : [item];
    const uneditedItem = unedited.get(key) ?? {};
    merge(edited, { sent: sent.get(key) ?? uneditedItem, saved: item, unedited: uneditedItem }, type, keys);
    return [edited];
  });
  const added = [...current].filter(([key]) => ![sent, saved, unedited].some((items) => items.has(key)));
  return [...remaining, ...added.map(([, item]) => item)];
}

function toItemsByKey(collection: unknown, keyName: string, keys: ItemKeys): ReadonlyMap<string, RecordValues> {
  const items = new Map<string, RecordValues>();
  for (const item of isChildCollection(collection) ? collection.items : []) {
    let key = String(keys[String(item[keyName])] ?? item[keyName]);
    // Items without a key are distinguished by their order.
    while (items.has(key)) key += '+';
    items.set(key, item);
  }
  return items;
}
