import { records } from '../../constants/records.ts';
import type { findWinner } from '../../model/assumptions.ts';
import { findMarkName, type JointNamesFinder } from '../../model/jointValues.ts';
import { isKnown, isSameValue, type KnownStates, toWrittenState } from '../../model/knownStates.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import {
  type Change,
  type ChangeTree,
  type FieldChange,
  getNewValue,
  type ItemChange,
  isChildChange,
} from '../../util/changes.ts';
import { isSameKey } from '../../util/keys.ts';
import { hasSameMeaning, isChildCollection, isSameServerValue, type RecordValues } from '../../util/values.ts';
import { ConflictData, ConflictDataType, ConflictSet } from './conflicts.ts';

/** The states of a record, or of one of its items, that a write is compared with. */
interface Versions {
  readonly known: KnownStates;
  readonly server: RecordValues;
  /**
   * Whether the server has confirmed the changes. It may have reformatted a value so that it equals the earlier one.
   */
  readonly isConfirmed?: boolean;
  /** Whether the server has received the changes before. Then the values that it has now are newer. */
  readonly isReceived?: boolean;
  readonly findJointNames?: JointNamesFinder;
  readonly findWinner?: (typeof findWinner)['fallback'];
}

type Verdict = 'send' | 'already saved' | 'conflict';

/**
 * Returns the changes that still have to be sent. Leaves out those that the server already has. Also leaves out those
 * in conflict with another user's changes, and adds them to `conflicts`. A value is in conflict if the user has neither
 * seen nor written it.
 */
export function processChangeObject(
  changes: ChangeTree,
  versions: Versions,
  type: ResourceTypeDefinition,
  conflicts: ConflictSet,
): ChangeTree {
  const changesToSend: ChangeTree = {};
  const verdicts = judgeFields(changes, versions, type);
  for (const [name, change] of Object.entries(changes)) {
    const changeToSend = isChildChange(change)
      ? processItems(name, change.children, versions, type, conflicts)
      : processField(name, change, verdicts.get(name), versions, conflicts);
    if (changeToSend) changesToSend[name] = changeToSend;
  }
  return changesToSend;
}

/** Judges all attributes. If a part of a joint value is in conflict, so are the other parts that would be sent. */
function judgeFields(
  changes: ChangeTree,
  versions: Versions,
  type: ResourceTypeDefinition | undefined,
): ReadonlyMap<string, Verdict> {
  const newValues = toWrittenState(changes, type);
  const verdicts = new Map(
    Object.entries(changes).flatMap(([name, change]) =>
      isChildChange(change) ? [] : [[name, judge(name, change, newValues, versions)] as const],
    ),
  );
  const isInConflict = (name: string) => verdicts.get(name) === 'conflict';
  const findDependent = () =>
    [...verdicts.keys()].find(
      (name) => verdicts.get(name) === 'send' && type && versions.findJointNames?.(type, name).some(isInConflict),
    );
  // Further parts may depend on each of them: a deal's date on its status, and this on its stage.
  for (let name = findDependent(); name !== undefined; name = findDependent()) verdicts.set(name, 'conflict');
  // The server sets read-only values itself. They only explain editable ones with the same label, such as the name of a
  // record whose key it is.
  const isEditable = (name: string) => type?.attributes.get(name)?.getUpdatable() !== false;
  const labels = [...verdicts.keys()]
    .filter((name) => isInConflict(name) && isEditable(name))
    .map((name) => type?.attributes.get(name)?.label);
  for (const name of [...verdicts.keys()].filter(isInConflict))
    if (!isEditable(name) && !labels.includes(type?.attributes.get(name)?.label)) verdicts.set(name, 'already saved');
  return verdicts;
}

/** Whether the server has some of the changes, so that it must have received all of them. */
export function hasReceived(changes: ChangeTree, { known, server }: Versions, type: ResourceTypeDefinition): boolean {
  return Object.entries(changes).some(([name, change]) => {
    if (!isChildChange(change))
      return isSameValue(server[name], getNewValue(change)) && !isSameValue(known[0]?.[name], server[name]);
    const itemType = type.children.get(name);
    return change.children.some((item) => {
      const isSame = (other: RecordValues) => String(other[itemType?.primaryKey ?? '']) === String(item.primaryKey);
      const found = toItems(server[name]).items.find(isSame);
      const states = findStates(known, name, itemType?.primaryKey ?? '', found ?? {});
      return (
        found &&
        itemType &&
        item.type === 'updated' &&
        hasReceived(item.changes, { known: states, server: found }, itemType)
      );
    });
  });
}

/**
 * Returns what the user doesn't know of a record that they are deleting: editable attributes, and lists with new or
 * changed items, in the format of a conflict. With `isPartial`, the known states may lack attributes that the server
 * has filled in.
 */
export function findUnknownValues(
  { known, server }: Versions,
  type: Pick<ResourceTypeDefinition, 'attributes' | 'children'>,
  isPartial = false,
): RecordValues {
  const isFieldKnown = (name: string) =>
    !(name in server) ||
    !type.attributes.get(name)?.getUpdatable() ||
    isKnown(name, server[name], known) ||
    (isPartial && !known.some((state) => name in state));
  const fields = [...type.attributes.keys()].filter((name) => !isFieldKnown(name)).map((name) => [name, server[name]]);
  const lists = [...type.children].flatMap(([name, itemType]) => {
    const items = toItems(server[name]).items.flatMap((item) => {
      const states = findStates(known, name, itemType.primaryKey, item);
      const isItemKnown = states.some(isNotEmpty);
      const values = findUnknownValues({ known: states, server: item }, itemType, isItemKnown);
      return isItemKnown && !isNotEmpty(values) ? [] : { _id: item[itemType.primaryKey], ...values };
    });
    return items.length > 0 ? [[name, items]] : [];
  });
  return Object.fromEntries([...fields, ...lists]);
}

function processField(
  name: string,
  change: FieldChange,
  verdict: Verdict | undefined,
  versions: Versions,
  conflicts: ConflictSet,
): Change | undefined {
  if (verdict === 'conflict' && !change.isUndo) {
    const toData = (value: unknown) => new ConflictData(name, [ConflictDataType.ATTRIBUTE, value]);
    conflicts.add(name, toData(getNewValue(change)), toData(versions.server[name]));
  }
  return verdict === 'send' ? change : undefined;
}

function processItems(
  name: string,
  changes: readonly ItemChange[],
  { known, server, ...receipt }: Versions,
  type: ResourceTypeDefinition,
  conflicts: ConflictSet,
): Change | undefined {
  const itemType = type.children.get(name);
  const keyName = itemType?.primaryKey ?? '';
  const { items, isComplete } = toItems(server[name]);
  const itemConflicts = new ConflictSet(...conflicts.getEtags(), conflicts.getChangeObject());
  const children = changes.flatMap((changedItem) => {
    const found = items.find((each) => String(each[keyName]) === String(changedItem.primaryKey));
    const main = itemType && findNewMainItem(changedItem, { known, server }, name, itemType);
    if (main) {
      const isEditable = (each: string) => itemType.attributes.get(each)?.getUpdatable();
      addItemConflict(itemConflicts, changedItem, Object.keys(main).filter(isEditable), main);
    }
    // If the server's values win, the item is saved without the mark.
    const item = main ? withoutMark(changedItem, itemType) : changedItem;
    if (item.type === 'created' || (!found && !isComplete)) return item;
    const states = findStates(known, name, keyName, { [keyName]: item.primaryKey });
    return processItem(item, { ...receipt, known: states, server: found }, itemType, itemConflicts);
  });
  if (itemConflicts.keys().length > 0) {
    const data = new ConflictData(name, [ConflictDataType.CHILD, itemConflicts]);
    conflicts.add(name, data, data);
  }
  return children.length > 0 ? { type: 'child', children } : undefined;
}

const isMark = (value: unknown) => value === true || value === 'Y';

export function withoutMark(item: ItemChange, type: ResourceTypeDefinition): ItemChange {
  if (item.type === 'deleted') return item;
  const { [findMarkName(type) ?? '']: _mark, ...changes } = item.changes;
  return { ...item, changes };
}

/**
 * If the user marks an item as the main one, such as a new address, returns the one that another user has marked in the
 * meantime. Undefined after the user has been asked about it.
 */
function findNewMainItem(
  item: ItemChange,
  { known, server }: Versions,
  name: string,
  type: ResourceTypeDefinition,
): RecordValues | undefined {
  const markName = findMarkName(type) ?? '';
  const mark = item.type === 'deleted' ? undefined : getNewValue(item.changes[markName]);
  const isMain = (each: RecordValues) => isSameValue(each[markName], mark);
  const main = isMark(mark) ? toItems(server[name]).items.find(isMain) : undefined;
  const states = known.flatMap((state) => toItems(state[name]).items);
  const isAccepted = states.some(({ _id }) => isSameKey(_id, item.primaryKey));
  const oldKeys = [item.primaryKey, ...states.filter(isMain).map((each) => each[type.primaryKey])];
  // Offline, users may add a main item to a list that the device doesn't have.
  const isListUnknown = known.some(({ [name]: list }) => isChildCollection(list) && list.hasMore);
  const isOldUnknown = isListUnknown && oldKeys.every((key) => isSameKey(key, item.primaryKey));
  return isAccepted || isOldUnknown || oldKeys.some((key) => isSameKey(key, main?.[type.primaryKey]))
    ? undefined
    : main;
}

function processItem(
  item: Exclude<ItemChange, { type: 'created' }>,
  { known, server, ...receipt }: Omit<Versions, 'server'> & { readonly server: RecordValues | undefined },
  type: ResourceTypeDefinition | undefined,
  conflicts: ConflictSet,
): ItemChange | [] {
  const markName = type && findMarkName(type);
  const isUnmarked = (name: string) => name === markName && !isMark(server?.[name]);
  if (item.type === 'deleted') {
    if (!server) return [];
    // Links change with every write, and the server sets read-only attributes.
    const isComparable = (name: string) =>
      type?.attributes.get(name)?.getUpdatable() && known.some((state) => name in state);
    const names = Object.keys(server).filter(isComparable);
    // If another user has changed the item, they may still need it. But not if they have only marked another one.
    const changed = names.filter((name) => !isKnown(name, server[name], known) && !isUnmarked(name));
    if (!item.isUndo) addItemConflict(conflicts, item, changed, server);
    return changed.length > 0 ? [] : item;
  }
  const changesToSend: ChangeTree = {};
  const conflictingNames: string[] = [];
  const verdicts = server && judgeFields(item.changes, { ...receipt, known, server }, type);
  for (const [name, change] of Object.entries(item.changes)) {
    const verdict = isChildChange(change) ? 'send' : verdicts ? verdicts.get(name) : resolveDeleted(name, known);
    // An item without a mark may get one. A deleted item has lost its mark anyway.
    const isOpen = verdict === 'conflict' && isUnmarked(name);
    if (verdict === 'send' || (isOpen && server)) changesToSend[name] = change;
    else if (verdict === 'conflict' && !('isUndo' in change) && !(isOpen && !isMark(getNewValue(change))))
      conflictingNames.push(name);
  }
  addItemConflict(conflicts, item, conflictingNames, server);
  return Object.keys(changesToSend).length > 0 ? { ...item, changes: changesToSend } : [];
}

/**
 * Editing a deleted item is a conflict until the user has been asked about it. Only items from accepted conflicts have
 * an "_id".
 */
const resolveDeleted = (name: string, known: KnownStates): Verdict =>
  known.some((state) => '_id' in state && state[name] === null) ? 'send' : 'conflict';

export function addItemConflict(
  conflicts: ConflictSet,
  item: ItemChange,
  names: readonly string[],
  server: RecordValues | undefined,
): void {
  if (names.length === 0) return;
  const key = String(item.primaryKey);
  if (!server) conflicts.deletedItems.add(key);
  const toData = (valueFor: (name: string) => unknown) => {
    const values = Object.fromEntries(names.map((name) => [name, valueFor(name) ?? null]));
    return new ConflictData(key, [ConflictDataType.CHILD_ATTRIBUTES, values]);
  };
  const newChanges = item.type === 'deleted' ? {} : item.changes;
  conflicts.add(
    key,
    toData((name) => getNewValue(newChanges[name])),
    toData((name) => server?.[name]),
  );
}

function judge(name: string, change: FieldChange, newValues: RecordValues, versions: Versions): Verdict {
  const { known, server, isConfirmed, isReceived } = versions;
  // The server's answer doesn't include this attribute.
  if (!Object.hasOwn(server, name)) return 'send';
  const [value, newValue] = [server[name], getNewValue(change)];
  if (isSameValue(value, newValue)) return 'already saved';
  const isIn = (state: RecordValues, each: unknown) => name in state && isSameValue(state[name], each);
  // The server still has an earlier value, even if it's similar to the new one.
  if (!isConfirmed && known.some((state) => isIn(state, value))) return 'send';
  const wasWritten = known.slice(1).some((state) => isIn(state, newValue));
  if (hasSameMeaning(value, newValue) || (wasWritten && isSameServerValue(value, newValue))) return 'already saved';
  if (isKnown(name, value, known)) return 'send';
  // Only one version of the user's value was sent, so it was this one.
  const [, ...ownStates] = known.filter((state) => name in state);
  const isOnlyVersion = ownStates.every((state) => isIn(state, newValue));
  if (isReceived && isOnlyVersion) return 'already saved';
  // After a conflict, the first state contains only what the user has accepted.
  const before = Object.assign({}, ...[...known].reverse());
  const winner = versions.findWinner?.(name, newValues, server, before);
  return winner ? verdictsByWinner[winner] : 'conflict';
}

const verdictsByWinner = { own: 'send', other: 'already saved' } as const;

const isNotEmpty = (state: RecordValues) => Object.keys(state).length > 0;

/** `isComplete` is false if the server may have sent only the first page. */
function toItems(collection: unknown) {
  const { items, hasMore } = isChildCollection(collection) ? collection : { items: [], hasMore: true };
  return { items, isComplete: hasMore !== true };
}

/**
 * Returns the item from each of the known states, or an empty object where it doesn't exist. Also compares conflict
 * IDs, because new items may still have their local keys there.
 */
function findStates(known: KnownStates, name: string, keyName: string, item: RecordValues): KnownStates {
  const { [keyName]: key, [records.CONFLICT_ID]: id } = item;
  const isSameItem = (other: RecordValues) =>
    String(other[keyName]) === String(key) || (id !== undefined && other[records.CONFLICT_ID] === id);
  return known.map((state) => Object.assign({}, ...toItems(state[name]).items.filter(isSameItem)));
}
