/*
 * Checks how a newer answer from the server is merged into a row that the user may have edited.
 * The tests build both rows the same way, edit the first one directly, merge, and then compare
 * values or pending changes. Several also compare the ETag, which shows whether the row now counts
 * as based on the old or the new answer.
 */
import { expect, test } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { mergeNewerAnswer, mergeNewerItem } from './newerAnswer.ts';

useOfflineApp();

/**
 * Ids follow the position, so `products(5)` changes the quantity of item 1 and removes item 2.
 */
const products = (...quantities: readonly number[]) => ({
  items: quantities.map((Quantity, index) => ({ RevnId: index + 1, Quantity })),
});

const originalValues = { OptyId: 7, Name: 'Ice', Comments: 'Quay', ChildRevenue: products(1, 2) };

async function createAnswer(values: Readonly<Record<string, unknown>>, tag: string) {
  const row = await sampleRecord('opportunities', { ...values, '@context': { headers: { ETag: tag } } });
  row.setIsNewRow(false);
  // The snapshot has to come before any edit, since getChanges is expected to report just what
  // changed after it.
  row.createSnapshot(true);
  return row;
}

const edited = { Name: 'Ice for all' };
const renamed = { Name: { change: 'updated', value: 'Ice for all' } };

// The last column is the expected ETag. It stays 'old' if a server change was held back for an
// edited or touched field, and becomes 'new' if all server changes were taken over.
test.each([
  ['updates untouched fields', edited, [], { Comments: 'Pier' }, { ...edited, Comments: 'Pier' }, renamed, 'new'],
  [
    'keeps an edited field, so that its save reports the conflict',
    edited,
    [],
    { Name: 'Snow' },
    edited,
    renamed,
    'old',
  ],
  ['keeps a text that the user is typing', {}, ['Comments'], { Comments: 'Pier' }, {}, {}, 'old'],
  [
    'updates untouched child items',
    edited,
    [],
    { ChildRevenue: products(5) },
    { ...edited, ChildRevenue: products(5) },
    renamed,
    'new',
  ],
])('a newer answer from the server %s', async (_, edits, touchedFields, serverChanges, expected, changes, tag) => {
  const row = await createAnswer(originalValues, 'old');
  Object.assign(row.currentValues, edits);
  expect(mergeNewerAnswer(row, await createAnswer({ ...originalValues, ...serverChanges }, 'new'), touchedFields)).toBe(
    true,
  );
  // The context contains the ETag, which is compared separately below.
  const { '@context': _context, ...values } = row.currentValues;
  expect(values).toEqual({ ...originalValues, ...expected });
  expect([row.getChanges(), row.getEtag()]).toEqual([changes, tag]);
});

test('keeps the values from before pending changes, in case the user discards these changes', async () => {
  const pending = { Name: 'Pending' };
  const createPendingAnswer = async (values: object) => {
    const row = await createAnswer({ ...originalValues, ...values }, 'tag');
    Object.assign(row.currentValues, pending);
    // This second snapshot puts the pending name on top of the server's values, so the row knows
    // two earlier states.
    row.createSnapshot();
    return row;
  };
  const row = await createPendingAnswer({});
  Object.assign(row.currentValues, edited);
  expect(mergeNewerAnswer(row, await createPendingAnswer({ Comments: 'Pier' }), [])).toBe(true);
  // Both states cover just the edited field: first the server's 'Ice', then 'Pending'. Comments
  // isn't among them, since it was merged and not edited.
  expect(row.getKnownStates({ ...row.getChanges() })).toEqual([{ Name: originalValues.Name }, pending]);
});

test('keeps all child items if the user has edited one of them, and ignores an unchanged answer', async () => {
  const row = await createAnswer(originalValues, 'old');
  Object.assign(row.getChildRow('ChildRevenue', 1) ?? {}, { Quantity: 9 });
  const changes = row.getChanges();
  // The result is true although the items and the ETag stay as they were, so it doesn't tell
  // whether values were taken over. Only the identical answer below gives false.
  expect(mergeNewerAnswer(row, await createAnswer({ ...originalValues, ChildRevenue: products(1) }, 'new'), [])).toBe(
    true,
  );
  expect(row.get('ChildRevenue')).toEqual(products(1, 9));
  expect([row.getChanges(), row.getEtag()]).toEqual([changes, 'old']);
  expect(
    mergeNewerAnswer(await createAnswer(originalValues, 'old'), await createAnswer(originalValues, 'old'), []),
  ).toBe(false);
});

// The third column is the item's index after the merge, or undefined if the item wasn't updated.
test.each([
  ['keeps the edited field and updates the others', { Price: 5, Total: 5 }, 0, { Quantity: 9, Price: 5, Total: 5 }],
  ["isn't updated if the server has changed the same field", { Quantity: 3 }, undefined, { Quantity: 9, Total: 9 }],
  [
    "isn't updated if the user and the server have changed the same value, even if the form has no field for it",
    { Place: 'Pier' },
    undefined,
    { Quantity: 9, Total: 9, Place: 'Quay 9' },
  ],
])('an item that is being edited %s', async (_, serverChanges, expectedIndex, expectedItem) => {
  const [other, item] = [
    { RevnId: 1, Quantity: 1 },
    { RevnId: 2, Quantity: 2, Price: 1, Total: 2, Place: 'Quay' },
  ];
  // The item is copied because `item` is also the base of the newer answer, which must not contain
  // the user's edits.
  const row = await createAnswer({ OptyId: 7, ChildRevenue: { items: [other, { ...item }] } }, 'old');
  // Total changes along with Quantity but is listed as untouched, so the first case expects the
  // server's 5 instead of 9. Place is in neither list, and a conflict there still prevents the
  // update.
  const edits = { Quantity: 9, Total: 9, ...('Place' in serverChanges && { Place: 'Quay 9' }) };
  Object.assign(row.getChildRow('ChildRevenue', 1) ?? {}, edits);
  // Another user has also removed the first item.
  const newer = await createAnswer({ OptyId: 7, ChildRevenue: { items: [{ ...item, ...serverChanges }] } }, 'new');
  const edited = {
    childName: 'ChildRevenue',
    index: 1,
    editedFields: ['Quantity'],
    untouchedFields: ['Price', 'Total'],
  };
  // With the first item removed, the edited one moves from index 1 to 0, so callers have to
  // continue with the returned index.
  expect(mergeNewerItem(row, newer, edited)).toBe(expectedIndex);
  expect(row.getChildRow('ChildRevenue', expectedIndex ?? 1)).toMatchObject(expectedItem);
});
