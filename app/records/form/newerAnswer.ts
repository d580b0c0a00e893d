import { model, util } from 'vkcore';
import { findJointNames } from '../../templates/jointValues.ts';
import { itemsOf } from '../../templates/record.ts';

type RecordValues = model.Row['currentValues'];

const isSame = (one: unknown, other: unknown) => JSON.stringify(one ?? null) === JSON.stringify(other ?? null);

/** Adds the other parts of edited values, such as those of an address. */
const withJointNames = (
  type: model.ResourceTypeDefinition | undefined,
  names: readonly string[],
): readonly string[] => [...new Set([...names, ...(type ? names.flatMap((name) => findJointNames(type, name)) : [])])];

function copyOver(source: RecordValues, target: RecordValues, names: Iterable<string>): void {
  for (const name of names) {
    if (Object.hasOwn(source, name)) target[name] = source[name];
    else delete target[name];
  }
}

/**
 * Updates a row that is being edited with the server's current values. Fields that the user has changed, and those in
 * `touchedFields`, keep their values. If the server has changed these fields too, the row also keeps its old ETag: the
 * user saw outdated values, so the save must report the conflict. Returns false if there is nothing new.
 */
export function mergeNewerAnswer(row: model.Row, newer: model.Row, touchedFields: readonly string[]): boolean {
  const oldSnapshot = row.getSnapshot() ?? {};
  const newRow = newer.copy();
  const newSnapshot = newRow.getSnapshot() ?? {};
  if (
    [...new Set([...Object.keys(oldSnapshot), ...Object.keys(newSnapshot)])].every((name) =>
      isSame(oldSnapshot[name], newSnapshot[name]),
    )
  )
    return false;
  const { typeDefinition } = row.getDefinition();
  const editedNames = withJointNames(typeDefinition, [...touchedFields, ...Object.keys(row.getChanges())]);
  const hasConflict = editedNames.some((name) => !isSame(oldSnapshot[name], newSnapshot[name]));
  const keptNames = hasConflict ? [...editedNames, ...util.metadataNames] : editedNames;
  const newValues = newRow.currentValues;
  copyOver(row.currentValues, newValues, keptNames);
  // Also merges the earlier states, which are needed if the user discards pending changes.
  const [oldStates, newStates] = [row.snapshots, newRow.snapshots];
  const states = Array.from({ length: Math.max(oldStates.length, newStates.length) }, (_, index) => {
    const state = { ...(newStates[index] ?? newSnapshot) };
    copyOver(oldStates[index] ?? oldSnapshot, state, keptNames);
    return state;
  });
  row.setCurrentValues(newValues);
  row.setSnapshots(states);
  return true;
}

/** Item of a child collection that the user has edited. */
export interface EditedItem {
  readonly childName: string;
  readonly index: number;
  /** Fields that the user has edited. */
  readonly editedFields: readonly string[];
  /** Other fields of the form. Only scripts can have changed them, and will calculate them again. */
  readonly untouchedFields: readonly string[];
}

/**
 * Compares an edited item with the server's version. Undefined if the item must stay as it is: either the server's
 * version is the same, or it conflicts with the user's edits, which the save must report.
 */
function compareItem(
  row: model.Row,
  newer: model.Row,
  { childName, index, editedFields, untouchedFields }: EditedItem,
) {
  const keyName = model.Row.getChildPrimaryKeyName(childName, row.getDefinition().typeDefinition) ?? '';
  const item = row.getChildRow(childName, index);
  const newRow = newer.copy();
  const findIndex = (values: RecordValues | undefined) =>
    itemsOf(values, childName).findIndex((each) => util.isSameKey(each[keyName], item?.[keyName]));
  const newIndex = findIndex(newRow.currentValues);
  const newItem = newRow.getChildRow(childName, newIndex);
  const oldItem = itemsOf(row.getSnapshot(), childName)[findIndex(row.getSnapshot())];
  if (!item || !oldItem || !newItem || isSame(oldItem, newItem)) return undefined;
  // Also finds edits to values without a field, such as a complete address.
  const changedNames = Object.keys(item).filter((name) => !isSame(item[name], oldItem[name]));
  const editedNames = withJointNames(row.getDefinition().typeDefinition.children.get(childName), [
    ...editedFields,
    ...changedNames.filter((name) => !untouchedFields.includes(name)),
  ]);
  if (editedNames.some((name) => !isSame(oldItem[name], newItem[name]))) return undefined;
  return { item, newRow, newItem, newIndex, editedNames, findIndex };
}

/**
 * Like `mergeNewerAnswer`, for a child item that is edited in its own form. Returns the item's new index, or undefined
 * if nothing was updated.
 */
export function mergeNewerItem(row: model.Row, newer: model.Row, edited: EditedItem): number | undefined {
  const versions = compareItem(row, newer, edited);
  if (!versions) return undefined;
  const { item, newRow, newItem, newIndex, editedNames } = versions;
  copyOver(item, newItem, editedNames);
  row.setCurrentValues(newRow.currentValues);
  row.setSnapshots([...newRow.snapshots]);
  return newIndex;
}

/**
 * Like `mergeNewerItem`, but updates only the item, not the rest of its record. Returns false if nothing was updated.
 */
export function mergeIntoRecord(row: model.Row, newer: model.Row, edited: EditedItem): boolean {
  const versions = compareItem(row, newer, edited);
  if (!versions) return false;
  const { item, newItem, editedNames, findIndex } = versions;
  const newNames = Object.keys(newItem).filter((name) => !editedNames.includes(name));
  const snapshots = row.snapshots.map(model.copyValues);
  for (const snapshot of snapshots) {
    const oldItem = itemsOf(snapshot, edited.childName)[findIndex(snapshot)];
    if (oldItem) copyOver(newItem, oldItem, newNames);
  }
  copyOver(newItem, item, newNames);
  row.setSnapshots(snapshots);
  return true;
}
