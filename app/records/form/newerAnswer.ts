import type { model } from 'vkcore';

type RecordValues = model.Row['currentValues'];

/** Metadata that the server adds to the attributes of a record. */
const marks = ['@context', 'links'];

const isSame = (one: unknown, other: unknown) => JSON.stringify(one ?? null) === JSON.stringify(other ?? null);

function copyOver(source: RecordValues, target: RecordValues, names: Iterable<string>): void {
  for (const name of names) {
    if (Object.hasOwn(source, name)) target[name] = source[name];
    else delete target[name];
  }
}

/**
 * Updates a row that is being edited with the server's current values. Changed fields, and those in `touchedFields`, keep their
 * values. If the server has changed these fields too, the row also keeps its old ETag: the user saw outdated values, so
 * the save must report the conflict. Returns false if there is nothing new.
 */
export function mergeNewerAnswer(row: model.Row, newer: model.Row, touchedFields: readonly string[]): boolean {
  const before = row.getSnapshot() ?? {};
  const fresh = newer.copy();
  const base = { ...fresh.getSnapshot() };
  if ([...new Set([...Object.keys(before), ...Object.keys(base)])].every((name) => isSame(before[name], base[name])))
    return false;
  const own = new Set([...touchedFields, ...Object.keys(row.getChanges())]);
  const isOvertaken = [...own].some((name) => !isSame(before[name], base[name]));
  const kept = isOvertaken ? [...own, ...marks] : own;
  const values = fresh.getCurrentValues();
  copyOver(row.getCurrentValues(), values, kept);
  copyOver(before, base, kept);
  row.setCurrentValues(values);
  row.setSnapshots([base]);
  return true;
}
