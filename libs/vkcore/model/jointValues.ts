import { Hook } from '../runtime/hook.ts';
import { type ChangeTree, isChildChange } from '../util/changes.ts';
import { isChildCollection, type RecordValues } from '../util/values.ts';
import type { ResourceTypeDefinition } from './resourceTypeDefinition.ts';
import type { Row } from './row.ts';
import type { ShapedTypeDefinition } from './shapedTypeDefinition.ts';

type ItemType = Pick<ResourceTypeDefinition, 'attributes'>;

export type JointNamesFinder = (type: ItemType, name: string) => readonly string[];

/**
 * Returns all attributes that form one value with the given one, such as the parts of an address. If two users change
 * different parts, the result would be an address that doesn't exist.
 */
export const findJointNames = new Hook<JointNamesFinder>(() => []);

/**
 * Returns the attribute by which the items of a list differ, such as the person in a list of participants, or the
 * product of a deal. If two users add the same one, the list must contain it once. Undefined if items can be equal.
 */
export const findUniqueName = new Hook<(type: ItemType) => string | undefined>(() => undefined);

/** Returns the attributes that contain several codes, separated by commas. Those of two users are combined. */
export const findCodeLists = new Hook<(row: Row) => Promise<readonly string[]>>(async () => []);

/** Returns the attribute that marks one item of a list, such as the main address. */
export const findMarkName = ({ attributes }: ItemType): string | undefined =>
  [...attributes.values()].find(({ properties }) => properties.primaryFlag === 'true')?.name;

/** Adds the unchanged parts of changed values, so that the server gets and compares all of them. */
export function completeJointValues(row: Row, changes: ChangeTree): ChangeTree {
  if (row.isNewRow()) return changes;
  const shape = row.getDefinition();
  const isComplete = row.isReadCompletely();
  const completed = Object.entries(changes).map(([name, change]) => {
    const itemShape = shape.children.get(name);
    if (!isChildChange(change) || !itemShape) return [name, change];
    const { primaryKey } = itemShape.typeDefinition;
    const collection = row.currentValues[name];
    const items = isChildCollection(collection) ? collection.items : [];
    const children = change.children.map((item) => {
      if (item.type !== 'updated') return item;
      const values = items.find((each) => String(each[primaryKey]) === String(item.primaryKey));
      return values ? { ...item, changes: addParts(item.changes, values, itemShape, isComplete) } : item;
    });
    return [name, { ...change, children }];
  });
  return addParts(Object.fromEntries(completed), row.currentValues, shape, isComplete);
}

function addParts(
  changes: ChangeTree,
  values: RecordValues,
  { typeDefinition: type, fields }: ShapedTypeDefinition,
  isComplete: boolean,
): ChangeTree {
  const names = new Set(Object.keys(changes));
  // Parts can have further parts: a deal's stage belongs to its status, and this to its closing date.
  for (const name of names) for (const part of findJointNames.current(type, name)) names.add(part);
  const missing = [...names].filter(
    (name) => !(name in changes) && (name in values || (isComplete && fields.has(name))),
  );
  const parts = missing.map((name) => [name, { change: 'updated', value: values[name] ?? null }] as const);
  return { ...changes, ...Object.fromEntries(parts) };
}
