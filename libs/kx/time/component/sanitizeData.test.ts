/*
 * Checks what an application gets back for its tasks, items, rows and series: its own record if
 * there was no template, and otherwise the element's data without `_itemData`. Data with nothing
 * to remove has to come through unchanged.
 */
import { expect, test } from 'vitest';
import { sanitizeData } from './sanitizeData.ts';

const suppliedTask = { taskId: 't1', label: 'Visit' };
const emptyRow = { id: 'r1', tasks: [] };

test.each<[string, kind: string, data: Record<string, unknown>, expected: unknown]>([
  [
    'the supplied task, with its own id, if there was no template',
    'task',
    { _noTemplate: true, _itemData: suppliedTask },
    { id: 't1', label: 'Visit' },
  ],
  ['an item from a template without its internal data', 'item', { id: 1, _itemData: suppliedTask }, { id: 1 }],
  ['an item without internal data as it is', 'item', { id: 1 }, { id: 1 }],
  [
    'a row whose tasks have no internal data',
    'row',
    { id: 'r1', tasks: [{ id: 1, _itemData: suppliedTask }] },
    { id: 'r1', tasks: [{ id: 1 }] },
  ],
  [
    'the supplied series and items if there was no template',
    'series',
    { id: 's', _itemData: { name: 'Calls' }, items: [{ _noTemplate: true, _itemData: { id: 2 } }] },
    { name: 'Calls', items: [{ id: 2 }] },
  ],
])('returns %s', (_, kind, data, expected) => {
  expect(sanitizeData(data, kind)).toEqual(expected);
});

test('returns a row without tasks as it is, and copies inherited fields of a task', () => {
  // `toBe` requires the same object, not just an equal copy.
  expect(sanitizeData(emptyRow, 'row')).toBe(emptyRow);
  // `label` is on the prototype and `_itemData` on the task itself. Object spread would lose the
  // label, as it copies only own properties.
  const task: object = Object.create({ label: 'Visit' }, { _itemData: { value: suppliedTask, enumerable: true } });
  expect(sanitizeData({ tasks: [task] }, 'row')).toEqual({ tasks: [{ label: 'Visit' }] });
});
