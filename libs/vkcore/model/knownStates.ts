import { type ChangeTree, getNewValue, type ItemChange, isChildChange } from '../util/changes.ts';
import { isSameKey } from '../util/keys.ts';
import { hasSameMeaning, isChildCollection, isSameServerValue, type RecordValues } from '../util/values.ts';
import { findAssumptionsOfChange } from './assumptions.ts';
import { findUniqueName } from './jointValues.ts';
import type { ResourceTypeDefinition } from './resourceTypeDefinition.ts';

/**
 * States of a record that the user knows: first the server's record as the user saw it, then the states that the user
 * has written since. Stored with each pending write, limited to what the write changes.
 */
export type KnownStates = readonly RecordValues[];

type ItemType = Pick<ResourceTypeDefinition, 'resource' | 'primaryKey' | 'attributes' | 'children'>;

export const itemsOf = (collection: unknown): readonly RecordValues[] =>
  isChildCollection(collection) ? collection.items : [];

/**
 * Returns only the values and items that the changes affect, and those on which they rely. These include items equal to
 * new ones, such as the same product. Empty values become null.
 * `isRead` returns whether a missing value of the record, or of an item in its list `childName`, is empty. Lists of
 * records don't read all values.
 */
export function pickKnownStates(
  states: KnownStates,
  changes: ChangeTree,
  type: ItemType,
  isRead: (name: string, childName?: string) => boolean,
): KnownStates {
  const assumptions = Object.entries(changes).flatMap(([name, change]) => findAssumptionsOfChange(type, name, change));
  const picked = states.map((state) => {
    const assumedValues = assumptions.flatMap(({ name }) => {
      const keyName = type.children.get(name)?.primaryKey;
      const value = keyName ? { items: itemsOf(state[name]).map((item) => ({ [keyName]: item[keyName] })) } : null;
      return name in state || isRead(name) ? [[name, value ?? state[name] ?? null]] : [];
    });
    const values = Object.entries(changes).map(([name, change]) => {
      if (!isChildChange(change)) return [name, state[name] ?? null];
      const itemType = type.children.get(name);
      const keyName = itemType?.primaryKey ?? '';
      const uniqueName = (itemType && findUniqueName.current(itemType)) ?? '';
      const isAffected = (item: RecordValues) =>
        change.children.some(
          (each) =>
            isSameKey(item[keyName], each.primaryKey) ||
            (each.type === 'created' && isSameKey(item[uniqueName], getNewValue(each.changes[uniqueName]))),
        );
      const readNames = [...(itemType?.attributes.keys() ?? [])].filter((each) => isRead(each, name));
      const emptyItem = Object.fromEntries(readNames.map((each) => [each, null]));
      // New items may replace deleted ones. Then they rely on the others.
      const replaces = ['created', 'deleted'].every((kind) => change.children.some((each) => each.type === kind));
      const isAssumed = replaces || assumptions.some((each) => each.name === name);
      const items = itemsOf(state[name]).flatMap((item) =>
        isAffected(item) ? { ...emptyItem, ...item } : isAssumed ? { [keyName]: item[keyName] } : [],
      );
      const collection = state[name];
      const isPart = isChildCollection(collection) ? collection.hasMore : !isRead(name);
      return [name, { items, ...(isPart && { hasMore: true }) }];
    });
    return Object.fromEntries([...assumedValues, ...values]);
  });
  return withoutDuplicates(picked);
}

/** Compares values as text. Servers may send numbers as text, and empty text for missing values. */
export const isSameValue = (one: unknown, other: unknown) => toText(one) === toText(other);

const toText = (value: unknown) => (typeof value === 'object' && value ? JSON.stringify(value) : String(value ?? ''));

/**
 * Whether the user has seen or written the value. The first state was read from the server, and must have the same
 * meaning. The user wrote the later ones, so the server may have reformatted them.
 */
export function isKnown(name: string, value: unknown, known: KnownStates): boolean {
  const isIn = (state: RecordValues, index: number) =>
    name in state &&
    (isSameValue(value, state[name]) || (index > 0 ? isSameServerValue : hasSameMeaning)(value, state[name]));
  return known.some(isIn) || (isSameValue(value, undefined) && !known.some((state) => name in state));
}

/** Returns the attributes that another user has changed since the user saw them. Ignores how servers format values. */
export const findNewerNames = (names: readonly string[], server: RecordValues, known: KnownStates): readonly string[] =>
  names.filter((name) => {
    const states = known.filter((state) => name in state);
    return name in server && states.length > 0 && !states.some((state) => isSameServerValue(server[name], state[name]));
  });

/** Returns the attributes that a write of the user has changed on the server. `before` is undefined if unknown. */
export const findNewValues = (before: RecordValues | undefined, after: RecordValues): RecordValues =>
  Object.fromEntries(
    Object.entries(after).filter(
      ([name, value]) => !isChildCollection(value) && !(before && isSameValue(before[name], value)),
    ),
  );

/**
 * Adds a state with newer values on which the changes rely, since the other states contain these. Leaves out those that
 * the user has changed, because another user may have changed them at the same time.
 */
export function addKnownValues(states: KnownStates, values: RecordValues, changes: ChangeTree | null): KnownStates {
  const isAssumed = (name: string) => !(changes && name in changes) && states.some((state) => name in state);
  const known = Object.entries(values).filter(([name]) => isAssumed(name));
  return known.length > 0 ? [...states, Object.fromEntries(known)] : states;
}

/** Returns the values of the server's record that are in the states, and that the user knows. */
function pickKnownValues(record: RecordValues, states: KnownStates, type: ItemType): RecordValues {
  const values = Object.entries(record).flatMap(([name, value]): [string, unknown][] => {
    if (!states.some((state) => name in state)) return [];
    const itemType = type.children.get(name);
    if (!itemType || !isChildCollection(value)) return isKnown(name, value, states) ? [[name, value]] : [];
    const items = value.items.map((item) => {
      const isSame = (other: RecordValues) => isSameKey(item[itemType.primaryKey], other[itemType.primaryKey]);
      const itemStates = states.map((state) => itemsOf(state[name]).find(isSame) ?? {});
      return pickKnownValues(item, itemStates, itemType);
    });
    return [[name, { items: items.filter((item) => Object.keys(item).length > 0) }]];
  });
  return Object.fromEntries(values);
}

/**
 * Makes the first state contain what the server has now, as far as the user knows it. The states may come from a form
 * that was opened before the last save.
 */
export function renewFirstState(states: KnownStates, record: RecordValues, type: ItemType): KnownStates {
  const [first, ...others] = states;
  if (!first) return states;
  return withoutDuplicates([withState(first, pickKnownValues(record, states, type), type), ...others, first]);
}

export const withoutDuplicates = (states: KnownStates): KnownStates => [
  ...new Map(states.map((state) => [JSON.stringify(state), state])).values(),
];

/** Returns the values that the changes write. */
export function toWrittenState(changes: ChangeTree, type: ItemType | undefined): RecordValues {
  const values = Object.entries(changes).map(([name, change]) => {
    if (!isChildChange(change)) return [name, change.change === 'deleted' ? null : change.value];
    const itemType = type?.children.get(name);
    const toItem = (item: ItemChange) =>
      item.type === 'deleted'
        ? []
        : { ...toWrittenState(item.changes, itemType), [itemType?.primaryKey ?? '']: item.primaryKey };
    return [name, { items: change.children.flatMap(toItem) }];
  });
  return Object.fromEntries(values);
}

/** Returns the record with the values and items of a partial state. */
export function withState(record: RecordValues, state: RecordValues, type: ItemType): RecordValues {
  const result = { ...record };
  for (const [name, value] of Object.entries(state)) {
    const currentValue = record[name];
    if (!isChildCollection(value)) result[name] = value;
    else if (isChildCollection(currentValue)) {
      const keyName = type.children.get(name)?.primaryKey ?? '';
      const isSame = (one: RecordValues) => (other: RecordValues) => isSameKey(one[keyName], other[keyName]);
      const others = currentValue.items.filter((item) => !value.items.some(isSame(item)));
      result[name] = { ...currentValue, items: [...others, ...value.items] };
    }
  }
  return result;
}
