import { model } from 'vkcore';
import { isPartOfRule } from '../../templates/jointValues.ts';
import { itemsOf, type Values } from '../../templates/record.ts';
import { followMove, hasNewTimes } from './activityTimes.ts';
import type { RecordForm } from './recordForm.ts';
import { findNewerItems, findRelatedChanges, findRelatedNames, mergeItems } from './relatedValues.ts';

const objectNameOf = ({ options }: RecordForm) => options.request.objectName;

const versionsOf = ({ row }: RecordForm, newer: model.Row) => ({
  seen: row.getSnapshot() ?? {},
  edited: row.currentValues,
  newer: newer.currentValues,
});

/**
 * Whether the meaning of the user's changes depends on other values of the record, such as the currency of an amount or
 * the day of new times. Another user may have changed these since the form was opened.
 */
export function dependsOnOtherValues(form: RecordForm): boolean {
  const { row } = form;
  if (row.isNewRow()) return false;
  const { typeDefinition } = row.getDefinition();
  return (
    hasNewTimes(objectNameOf(form), row.currentValues, row.getSnapshot() ?? {}) ||
    findRelatedNames(typeDefinition, Object.keys(row.getChanges())).length > 0
  );
}

/** Returns the names of the values that another user has changed, and on which the user's changes depend. */
export function findChangedByOthers(form: RecordForm, newer: model.Row): readonly string[] {
  const { row } = form;
  const { typeDefinition } = row.getDefinition();
  return findRelatedChanges(typeDefinition, Object.keys(row.getChanges()), versionsOf(form, newer));
}

/**
 * Shows values that another user has changed, and adapts the user's own with the company's scripts. Returns the labels
 * of the changed values.
 */
export function takeOver(form: RecordForm, newer: model.Row, names: readonly string[]): readonly string[] {
  const { row } = form;
  const { typeDefinition } = row.getDefinition();
  const { attributes, children } = typeDefinition;
  const read = (each: readonly string[]) =>
    model.copyValues(Object.fromEntries(each.map((name) => [name, newer.get(name)])));
  // The rule of a series counts as one value. With the other user's in the snapshots, the next save replaces it.
  const seenNames = names.some(isPartOfRule) ? findRelatedNames(typeDefinition, names) : names;
  const changedNames = Object.keys(row.getChanges());
  // Lists that the user has changed, too, only get the items that the other user has added or changed.
  const sharedNames = names.filter((name) => children.has(name) && changedNames.includes(name));
  const versions = versionsOf(form, newer);
  const newerItems = sharedNames.map((name) => [name, findNewerItems(typeDefinition, name, versions)] as const);
  const extend = (values: Values) =>
    Object.fromEntries(
      newerItems.map(([name, added]) => {
        const items = mergeItems(typeDefinition, name, itemsOf(values, name), added);
        return [name, { ...Object(values[name]), items: items.map(model.copyValues) }];
      }),
    );
  row.setSnapshots(row.snapshots.map((snapshot) => ({ ...snapshot, ...read(seenNames), ...extend(snapshot) })));
  Object.assign(row.currentValues, { ...read(names), ...extend(row.currentValues) });
  form.refresh();
  const dependentNames = findRelatedNames(typeDefinition, names).filter((name) => changedNames.includes(name));
  form.runScriptsOf([...new Set([...names, ...dependentNames])]);
  const labelOf = (name: string) =>
    (attributes.get(isPartOfRule(name) ? 'RecurTypeCode' : name) ?? children.get(name))?.label ?? [];
  return [...new Set(names.flatMap(labelOf))];
}

/** Adapts the user's new times if a colleague has moved the record. Returns false if the times don't change. */
export function adaptTimes(form: RecordForm, newer: model.Row): boolean {
  const { row } = form;
  const { seen, edited, newer: newerValues } = versionsOf(form, newer);
  const times = followMove(objectNameOf(form), edited, seen, newerValues);
  const names = Object.keys(times);
  if (names.length === 0) return false;
  // With the colleague's times in the snapshots, the next save doesn't move the new times again.
  const newerTimes = Object.fromEntries(names.map((name) => [name, newer.get(name)]));
  row.setSnapshots(row.snapshots.map((snapshot) => ({ ...snapshot, ...newerTimes })));
  Object.assign(row.currentValues, times);
  form.refresh();
  return true;
}
