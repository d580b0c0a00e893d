import type { model } from 'vkcore';

type RecordValues = model.Row['currentValues'];

/** What the server says of the record's state, beside its attributes. */
const marks = ['@context', 'links'];

const isSame = (one: unknown, other: unknown) => JSON.stringify(one ?? null) === JSON.stringify(other ?? null);

function copyOver(source: RecordValues, target: RecordValues, names: Iterable<string>): void {
  for (const name of names) {
    if (Object.hasOwn(source, name)) target[name] = source[name];
    else delete target[name];
  }
}

/**
 * Gives a row that is being edited what the server has now, but for the held names and all that was changed in it. When the
 * server has something else there as well, the row keeps its old ETag: what the user saw is outdated, and its save has to
 * meet the conflict. False when there is nothing new.
 */
export function takeNewerAnswer(row: model.Row, newer: model.Row, held: readonly string[]): boolean {
  const before = row.getSnapshot() ?? {};
  const fresh = newer.copy();
  const base = { ...fresh.getSnapshot() };
  if ([...new Set([...Object.keys(before), ...Object.keys(base)])].every((name) => isSame(before[name], base[name])))
    return false;
  const own = new Set([...held, ...Object.keys(row.getChanges())]);
  const isOvertaken = [...own].some((name) => !isSame(before[name], base[name]));
  const kept = isOvertaken ? [...own, ...marks] : own;
  const values = fresh.getCurrentValues();
  copyOver(row.getCurrentValues(), values, kept);
  copyOver(before, base, kept);
  row.setCurrentValues(values);
  row.setSnapshots([base]);
  return true;
}
