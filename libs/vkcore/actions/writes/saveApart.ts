import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import { Row } from '../../model/row.ts';
import { copyValues } from '../../model/snapshot.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { isFaultMarker } from '../../util/faultMarker.ts';
import { getEtag } from '../../util/recordContext.ts';
import { isChildCollection, isFormOf, type RecordValues } from '../../util/values.ts';

/** A row has the same copy each time: by it, a save knows one before it that got no answer. */
class Copies {
  readonly ofRow = new WeakMap<Row, Row>();
}

/**
 * Saves copies of the rows, and gives the rows what became of these. Screens go on editing a row while a slow save is on its
 * way: what they do meanwhile is neither overwritten by the answer nor taken for saved, and goes out with the next save.
 */
export async function saveApart(
  rows: readonly Row[],
  save: (copies: readonly Row[]) => Promise<readonly Row[]>,
): Promise<readonly Row[]> {
  const writes = rows.map((row) => ({ row, copy: renewCopy(row), sent: copyValues(row.getCurrentValues()) }));
  try {
    const saved = await save(writes.map(({ copy }) => copy));
    for (const { copy } of writes) copy.createSnapshot();
    return saved.map((each) => writes.find(({ copy }) => copy === each)?.row ?? each);
  } finally {
    // A save that fails may have learnt keys and conflicts all the same.
    for (const { row, copy, sent } of writes) {
      const states = { sent, saved: copy.getCurrentValues(), unedited: row.getSnapshot() ?? {} };
      merge(row.getCurrentValues(), states, row.getDefinition().typeDefinition, copy.localToRemoteKeyMap);
      const { newRow, snapshots, baseEtag, conflictValues } = copy;
      const etag = row.baseEtag ?? getEtag(sent);
      Object.assign(row, { newRow, snapshots, baseEtag, conflictValues });
      rebaseOnSeenValues(row, states, etag, copy.wasReadLater);
    }
  }
}

function renewCopy(row: Row): Row {
  const { ofRow } = Runtime.current.get(Copies);
  const copy = ofRow.get(row) ?? new Row(row.getDefinition());
  ofRow.set(row, copy);
  return Object.assign(copy, row, { currentValues: copyValues(row.getCurrentValues()), snapshots: [...row.snapshots] });
}

/**
 * What the user has written into a field while the save was on its way hides what somebody else has written there. The next
 * save must not overwrite that as if they had seen it. `etag` is of the state before the save.
 */
function rebaseOnSeenValues(row: Row, { sent, saved, unedited }: States, etag: string, wasReadLater: boolean): void {
  const isHidden = (name: string) =>
    !isChildCollection(saved[name]) &&
    row.get(name) !== saved[name] &&
    saved[name] !== sent[name] &&
    // The server may keep what it was sent in another form.
    (sent[name] === unedited[name] ||
      name in (row.getConflictValues() ?? {}) ||
      (wasReadLater && !isFormOf(saved[name], sent[name])));
  const hidden = Object.keys(saved).filter(isHidden);
  if (hidden.length === 0) return;
  const seen = Object.fromEntries(hidden.map((name) => [name, unedited[name]]));
  row.setSnapshots([...row.snapshots.slice(0, -1), { ...row.getSnapshot(), ...seen }]);
  row.baseEtag = etag;
}

/** Of a record, or of one of its items. */
interface States {
  /** When the save began. */
  readonly sent: RecordValues;
  /** What the save has made of that. */
  readonly saved: RecordValues;
  /** Without the user's edits. Items that were loaded meanwhile are among these, and must not pass for new ones. */
  readonly unedited: RecordValues;
}

/** The server's keys of items, by their local ones. */
type ItemKeys = Readonly<Record<string, unknown>>;

/** Changes the values in place, those of items too: forms hold them. */
function merge(values: RecordValues, states: States, type: ResourceTypeDefinition, keys: ItemKeys): void {
  for (const name of Object.keys({ ...values, ...states.saved })) {
    const [own, saved, itemType] = [values[name], states.saved[name], type.children.get(name)];
    if (itemType && isChildCollection(own) && !isFaultMarker(saved)) {
      const items = mergeItems(name, values, states, itemType, keys);
      if (isChildCollection(saved)) Object.assign(own, saved);
      if (own.count !== undefined) own.count += items.length - own.items.length;
      own.items = items;
    } else if (own === states.sent[name] || (!itemType && isChildCollection(own))) {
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
  const [own, sent, saved, unedited] = [
    itemsOf(values),
    itemsOf(states.sent),
    itemsOf(states.saved),
    itemsOf(states.unedited),
  ];
  const kept = [...saved].flatMap(([key, item]) => {
    const edited = own.get(key);
    if (!edited) return sent.has(key) ? [] : [item];
    const before = unedited.get(key) ?? {};
    merge(edited, { sent: sent.get(key) ?? before, saved: item, unedited: before }, type, keys);
    return [edited];
  });
  const added = [...own].filter(([key]) => ![sent, saved, unedited].some((items) => items.has(key)));
  return [...kept, ...added.map(([, item]) => item)];
}

function toItemsByKey(collection: unknown, keyName: string, keys: ItemKeys): ReadonlyMap<string, RecordValues> {
  const items = new Map<string, RecordValues>();
  for (const item of isChildCollection(collection) ? collection.items : []) {
    let key = String(keys[String(item[keyName])] ?? item[keyName]);
    // Items without a key of their own are told apart by their order.
    while (items.has(key)) key += '+';
    items.set(key, item);
  }
  return items;
}
