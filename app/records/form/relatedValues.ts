import type { model } from 'vkcore';
import { itemsOf, type Values } from '../../templates/record.ts';

type ResourceType = Pick<model.ResourceTypeDefinition, 'attributes' | 'children' | 'primaryKey'>;

/** Contains the currency of a record's amounts. */
const currencyName = 'CurrencyCode';

/** Whether the attribute belongs to the rule of a series. */
export const isPartOfRule = (name: string) => name.startsWith('Recur');

const isSame = (one: unknown, other: unknown) => JSON.stringify(one ?? null) === JSON.stringify(other ?? null);

const findAmounts = ({ attributes }: Pick<ResourceType, 'attributes'>): readonly string[] =>
  [...attributes.values()].filter(({ properties }) => properties.AttributeType === 'Currency').map(({ name }) => name);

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

/** Returns the items of a child collection that another user has added since the user saw it. */
export function findAddedItems(type: ResourceType, name: string, seen: Values, newer: Values): readonly Values[] {
  const keyName = type.children.get(name)?.primaryKey ?? '';
  const seenKeys = new Set(itemsOf(seen, name).map((item) => String(item[keyName])));
  return itemsOf(newer, name).filter((item) => !seenKeys.has(String(item[keyName])));
}

/**
 * Returns those of the related values that another user has changed since the user saw them. Leaves out the user's own
 * changes, except for lists to which the other user has added items.
 */
export function findRelatedChanges(
  type: ResourceType,
  changedNames: readonly string[],
  seen: Values,
  newer: Values,
): readonly string[] {
  const read = (values: Values, name: string) => {
    const child = type.children.get(name);
    if (!child) return values[name];
    // Items also contain links, which change with every write.
    const names = [child.primaryKey, ...findAmounts(child)];
    return itemsOf(values, name).map((item) => names.map((each) => item[each] ?? null));
  };
  return findRelatedNames(type, changedNames).filter(
    (name) =>
      (!changedNames.includes(name) || findAddedItems(type, name, seen, newer).length > 0) &&
      // Records from lists lack some values.
      Object.hasOwn(seen, name) &&
      Object.hasOwn(newer, name) &&
      !isSame(read(seen, name), read(newer, name)),
  );
}
