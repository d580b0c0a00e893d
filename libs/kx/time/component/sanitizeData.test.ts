import { expect, test } from 'vitest';
import { sanitizeData } from './sanitizeData.ts';

const own = { taskId: 't1', label: 'Visit' };
const emptyRow = { id: 'r1', tasks: [] };

test.each<[string, kind: string, data: Record<string, unknown>, expected: unknown]>([
  [
    'a task without template by its own id',
    'task',
    { _noTemplate: true, _itemData: own },
    { id: 't1', label: 'Visit' },
  ],
  ['an item from a template', 'item', { id: 1, _itemData: own }, { id: 1 }],
  ['an item that came by itself', 'item', { id: 1 }, { id: 1 }],
  ['a row with its tasks', 'row', { id: 'r1', tasks: [{ id: 1, _itemData: own }] }, { id: 'r1', tasks: [{ id: 1 }] }],
  [
    'a series without template as it was supplied',
    'series',
    { id: 's', _itemData: { name: 'Calls' }, items: [{ _noTemplate: true, _itemData: { id: 2 } }] },
    { name: 'Calls', items: [{ id: 2 }] },
  ],
])('Applications get %s', (_, kind, data, expected) => {
  expect(sanitizeData(data, kind)).toEqual(expected);
});

test('A row without tasks is handed on as it is, and inherited fields of a task are not lost', () => {
  expect(sanitizeData(emptyRow, 'row')).toBe(emptyRow);
  const task: object = Object.create({ label: 'Visit' }, { _itemData: { value: own, enumerable: true } });
  expect(sanitizeData({ tasks: [task] }, 'row')).toEqual({ tasks: [{ label: 'Visit' }] });
});
