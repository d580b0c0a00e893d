import { expect, test } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { mergeNewerAnswer } from './newerAnswer.ts';

useOfflineApp();

const products = (...quantities: readonly number[]) => ({
  items: quantities.map((Quantity, index) => ({ RevnId: index + 1, Quantity })),
});

const originalValues = { OptyId: 7, Name: 'Ice', Comments: 'Quay', ChildRevenue: products(1, 2) };

async function createAnswer(values: Readonly<Record<string, unknown>>, tag: string) {
  const row = await sampleRecord('opportunities', { ...values, '@context': { headers: { ETag: tag } } });
  row.setIsNewRow(false);
  row.createSnapshot(true);
  return row;
}

const edited = { Name: 'Ice for all' };
const renamed = { Name: { change: 'updated', value: 'Ice for all' } };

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
  const { '@context': _context, ...values } = row.currentValues;
  expect(values).toEqual({ ...originalValues, ...expected });
  expect([row.getChanges(), row.getEtag()]).toEqual([changes, tag]);
});

test('keeps the states before pending changes, in case the user discards these', async () => {
  const pending = { Name: 'Pending' };
  const createPendingAnswer = async (values: object) => {
    const row = await createAnswer({ ...originalValues, ...values }, 'tag');
    Object.assign(row.currentValues, pending);
    row.createSnapshot();
    return row;
  };
  const row = await createPendingAnswer({});
  Object.assign(row.currentValues, edited);
  expect(mergeNewerAnswer(row, await createPendingAnswer({ Comments: 'Pier' }), [])).toBe(true);
  expect(row.getKnownStates({ ...row.getChanges() })).toEqual([{ Name: originalValues.Name }, pending]);
});

test('keeps edited child items together, and ignores a repeated answer', async () => {
  const row = await createAnswer(originalValues, 'old');
  Object.assign(row.getChildRow('ChildRevenue', 1) ?? {}, { Quantity: 9 });
  const changes = row.getChanges();
  expect(mergeNewerAnswer(row, await createAnswer({ ...originalValues, ChildRevenue: products(1) }, 'new'), [])).toBe(
    true,
  );
  expect(row.get('ChildRevenue')).toEqual(products(1, 9));
  expect([row.getChanges(), row.getEtag()]).toEqual([changes, 'old']);
  expect(
    mergeNewerAnswer(await createAnswer(originalValues, 'old'), await createAnswer(originalValues, 'old'), []),
  ).toBe(false);
});
