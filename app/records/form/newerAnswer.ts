import type { model } from 'vkcore';

type RecordValues = model.Row['currentValues'];

/** Metadata that the server adds to the attributes of a record. */
const metadataNames = ['@context', 'links'];

const isSame = (one: unknown, other: unknown) => JSON.stringify(one ?? null) === JSON.stringify(other ?? null);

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
  const newSnapshot = { ...newRow.getSnapshot() };
  if (
    [...new Set([...Object.keys(oldSnapshot), ...Object.keys(newSnapshot)])].every((name) =>
      isSame(oldSnapshot[name], newSnapshot[name]),
    )
  )
    return false;
  const editedNames = new Set([...touchedFields, ...Object.keys(row.getChanges())]);
  const hasConflict = [...editedNames].some((name) => !isSame(oldSnapshot[name], newSnapshot[name]));
  const keptNames = hasConflict ? [...editedNames, ...metadataNames] : editedNames;
  const newValues = newRow.currentValues;
  copyOver(row.currentValues, newValues, keptNames);
  copyOver(oldSnapshot, newSnapshot, keptNames);
  row.setCurrentValues(newValues);
  row.setSnapshots([newSnapshot]);
  return true;
}
