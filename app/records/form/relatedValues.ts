import type { model } from 'vkcore';
import { currencyName, isAmount, isPartOfRule } from '../../templates/jointValues.ts';
import { isEmpty, itemsOf, type Values } from '../../templates/record.ts';

type ResourceType = Pick<model.ResourceTypeDefinition, 'attributes' | 'children' | 'primaryKey'>;

const isSame = (one: unknown, other: unknown) => JSON.stringify(one ?? null) === JSON.stringify(other ?? null);

const findAmounts = ({ attributes }: Pick<ResourceType, 'attributes'>): readonly string[] =>
  [...attributes.values()].filter(isAmount).map(({ name }) => name);

/**
 * Returns the attributes and child collections on which the meaning of changed values depends: the currency of an
 * amount, the amounts of a currency, and all parts of the rule of a series.
 */
export function findRelatedNames(type: ResourceType, changedNames: readonly string[]): readonly string[] {
  const pricedItems = [...type.children].filter(([, child]) => findAmounts(child).length > 0).map(([name]) => name);
  const amounts = type.attributes.has(currencyName) ? [...findAmounts(type), ...pricedItems] : [];
  return [
    ...(changedNames.some(isPartOfRule) ? [...type.attributes.keys()].filter(isPartOfRule) : []),
    ...(changedNames.includes(currencyName) ? amounts : []),
    ...(changedNames.some((name) => amounts.includes(name)) ? [currencyName] : []),
  ];
}

/** Versions of a record: as the user saw it when the form opened, with the user's changes, and the server's latest. */
interface Versions {
  readonly seen: Values;
  readonly edited: Values;
  readonly newer: Values;
}

/**
 * Returns a function that describes the amounts of an item. Items also contain links, which change with every write.
 */
function describeAmounts({ children }: ResourceType, name: string): (item: Values) => string {
  const child = children.get(name);
  const names = child ? [child.primaryKey, ...findAmounts(child)] : [];
  return (item) => JSON.stringify(names.map((each) => item[each] ?? null));
}

/**
 * Returns the items of a child collection that another user has added, or whose amounts they have changed. Leaves out
 * those that the user has edited or removed: the save reports such conflicts.
 */
export function findNewerItems(type: ResourceType, name: string, versions: Versions): readonly Values[] {
  const describe = describeAmounts(type, name);
  const keyName = type.children.get(name)?.primaryKey ?? '';
  const seenItems = itemsOf(versions.seen, name);
  const seenAmounts = new Set(seenItems.map(describe));
  const isUntouched = (item: Values) => itemsOf(versions.edited, name).some((each) => isSame(each, item));
  const touchedKeys = new Set(seenItems.filter((item) => !isUntouched(item)).map((item) => String(item[keyName])));
  const isNewer = (item: Values) => !seenAmounts.has(describe(item)) && !touchedKeys.has(String(item[keyName]));
  return itemsOf(versions.newer, name).filter(isNewer);
}

/** Adds items to others, or replaces those with the same key. */
export function mergeItems(
  { children }: ResourceType,
  name: string,
  items: readonly Values[],
  newerItems: readonly Values[],
): readonly Values[] {
  const keyName = children.get(name)?.primaryKey ?? '';
  const keyOf = (item: Values) => (isEmpty(item[keyName]) ? item : String(item[keyName]));
  return [...new Map([...items, ...newerItems].map((item) => [keyOf(item), item])).values()];
}

/**
 * Returns those of the related values that another user has changed since the user saw them. With another currency,
 * also returns the amounts that the other user has changed. Leaves out the user's own changes, except for lists in
 * which the other user has changed other items.
 */
export function findRelatedChanges(
  type: ResourceType,
  changedNames: readonly string[],
  versions: Versions,
): readonly string[] {
  const { seen, newer } = versions;
  const isChanged = (name: string) => {
    // Records from lists lack some values.
    if (!Object.hasOwn(seen, name) || !Object.hasOwn(newer, name)) return false;
    const isCollection = type.children.has(name);
    if (changedNames.includes(name)) return isCollection && findNewerItems(type, name, versions).length > 0;
    const read = (values: Values) =>
      isCollection ? itemsOf(values, name).map(describeAmounts(type, name)) : values[name];
    return !isSame(read(seen), read(newer));
  };
  const names = findRelatedNames(type, changedNames).filter(isChanged);
  return [...new Set([...names, ...findRelatedNames(type, names).filter(isChanged)])];
}
