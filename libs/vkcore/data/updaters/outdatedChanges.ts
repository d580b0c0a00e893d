import { type Assumption, findAssumptionsOfChange } from '../../model/assumptions.ts';
import { findJointNames, findUniqueName } from '../../model/jointValues.ts';
import { findNewerNames, isKnown, itemsOf, type KnownStates, toWrittenState } from '../../model/knownStates.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import { type ChangeTree, type ItemChange, isChildChange } from '../../util/changes.ts';
import { isSameKey } from '../../util/keys.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';
import { ConflictData, ConflictDataType, ConflictSet } from './conflicts.ts';
import { addItemConflict } from './processChangeObject.ts';

type ItemType = Pick<ResourceTypeDefinition, 'attributes' | 'primaryKey'>;

interface Versions {
  readonly known: KnownStates;
  readonly server: RecordValues;
}

/** Adds the items to `conflicts` that another user has added to a list. Returns whether there are any. */
function addNewItems(name: string, type: ItemType, { known, server }: Versions, conflicts: ConflictSet): boolean {
  const lists = known.map((state) => state[name]).filter(isChildCollection);
  const knownKeys = lists.flatMap(({ items }) => items.map((item) => item[type.primaryKey]));
  const isNew = (item: RecordValues) => !knownKeys.some((key) => isSameKey(key, item[type.primaryKey]));
  const newItems = lists.length > 0 ? itemsOf(server[name]).filter(isNew) : [];
  const [, existing] = conflicts.get(name) ?? [];
  const itemConflicts =
    existing?.getChildren() ?? new ConflictSet(...conflicts.getEtags(), conflicts.getChangeObject());
  const names = [...type.attributes.values()].filter(({ mandatory }) => mandatory).map((each) => each.name);
  for (const item of newItems)
    addItemConflict(itemConflicts, { type: 'deleted', primaryKey: item[type.primaryKey] }, names, item);
  const data = new ConflictData(name, [ConflictDataType.CHILD, itemConflicts]);
  if (newItems.length > 0) conflicts.add(name, data, data);
  return newItems.length > 0;
}

/** Adds the assumed values that another user has changed since to `conflicts`. Returns whether there are any. */
export function addOutdated(
  assumptions: readonly Assumption[],
  versions: Versions,
  conflicts: ConflictSet,
  { children }: Pick<ResourceTypeDefinition, 'children'>,
): boolean {
  const { known, server } = versions;
  const newItems = assumptions.filter(({ name }) => {
    const itemType = children.get(name);
    return itemType && addNewItems(name, itemType, versions, conflicts);
  });
  const outdated = assumptions.filter(
    ({ name, isHarmless }) =>
      !children.has(name) &&
      findNewerNames([name], server, known).length > 0 &&
      !known.some((state) => name in state && isHarmless?.(server[name], state[name])),
  );
  const names = outdated.flatMap(({ name, descriptions = [] }) => [name, ...descriptions]);
  const toData = (name: string, value: unknown) => new ConflictData(name, [ConflictDataType.ATTRIBUTE, value]);
  for (const name of names.filter((each) => !conflicts.get(each)))
    conflicts.add(name, toData(name, known.at(-1)?.[name]), toData(name, server[name]));
  return names.length + newItems.length > 0;
}

/**
 * Whether new items, such as products, replace one that another user has changed or replaced. The list would contain
 * both.
 */
function isReplacementOutdated(
  name: string,
  changes: readonly ItemChange[],
  type: ItemType | undefined,
  versions: Versions,
  conflicts: ConflictSet,
): boolean {
  if (!type || !findUniqueName.current(type) || !changes.some((item) => item.type === 'created')) return false;
  const deletedKeys = changes.filter((item) => item.type === 'deleted').map(({ primaryKey }) => primaryKey);
  const isDeleted = (key: unknown) =>
    !itemsOf(versions.server[name]).some((item) => isSameKey(item[type.primaryKey], key));
  const isChanged = (key: unknown) => conflicts.get(name)?.[1].getChildren()?.get(String(key)) !== undefined;
  return deletedKeys.some(isChanged) || (deletedKeys.some(isDeleted) && addNewItems(name, type, versions, conflicts));
}

/**
 * Leaves out changes that rely on values that another user has changed since, such as marking a deal as won whose price
 * is another one now. Adds these values to `conflicts`. `changes` are those that the server doesn't have yet.
 */
export function withoutOutdatedChanges(
  changes: ChangeTree,
  { known, server }: Versions,
  type: ResourceTypeDefinition,
  conflicts: ConflictSet,
): ChangeTree {
  const ownChanges = conflicts.getChangeObject();
  const versions = { server, known: [...known, toWrittenState(ownChanges, type)] };
  const outdated = Object.entries(ownChanges).filter(([name, change]) => {
    const isSaved = !(name in changes) && !conflicts.get(name);
    const assumptions = findAssumptionsOfChange(type, name, change, known[0]?.[name]);
    return !isSaved && addOutdated(assumptions, versions, conflicts, type);
  });
  for (const name of outdated.flatMap(([each]) => [each, ...findJointNames.current(type, each)]))
    if (name in ownChanges) conflicts.dependentNames.add(name);
  for (const [name, change] of Object.entries(ownChanges))
    if (
      isChildChange(change) &&
      isReplacementOutdated(name, change.children, type.children.get(name), versions, conflicts)
    )
      conflicts.dependentNames.add(name);
  // The other user hasn't changed all parts of a joint value.
  const isOwnPart = (name: string) => type.attributes.has(name) && isKnown(name, server[name], known);
  for (const name of conflicts.keys().filter(isOwnPart)) conflicts.makeDependent(name);
  return Object.fromEntries(Object.entries(changes).filter(([name]) => !conflicts.dependentNames.has(name)));
}
