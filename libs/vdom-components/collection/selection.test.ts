/*
 * Checks selection changes as steps from one value to the next, with letters as keys. Two helpers
 * build both the inputs and the expected results, one for each form of a selection: the selected
 * keys, or all except the deleted ones. Some checks compare object identity, because useSelection
 * reports a change only if it gets a different object.
 */
import { describe, expect, it } from 'vitest';
import { addKey, containsKey, removeKey, type SelectedKeys } from './keys.ts';
import { chooseItem, extendSelection } from './selection.ts';

const some = (...keys: readonly string[]): SelectedKeys<string> => ({ all: false, keys: new Set(keys) });
const allBut = (...keys: readonly string[]): SelectedKeys<string> => ({ all: true, deletedKeys: new Set(keys) });

it('creates a new selection for a change, and returns the same one if nothing changes', () => {
  // In the form with deleted keys, adding A empties the set of exceptions, and removing B enlarges
  // it.
  const [ab, allButA] = [some('A', 'B'), allBut('A')];
  expect([addKey(ab, 'C'), removeKey(ab, 'A'), addKey(allButA, 'A'), removeKey(allButA, 'B')]).toEqual([
    some('A', 'B', 'C'),
    some('B'),
    allBut(),
    allBut('A', 'B'),
  ]);
  const single = some('A');
  expect(addKey(ab, 'A')).toBe(ab);
  expect(removeKey(ab, 'C')).toBe(ab);
  // The third argument protects the last key, so removing A from a selection of only A gives back
  // the same object.
  expect(removeKey(single, 'A', true)).toBe(single);
  expect([containsKey(allButA, 'A'), containsKey(allButA, 'Z'), containsKey(undefined, 'A')]).toEqual([
    false,
    true,
    false,
  ]);
});

describe('choosing an item', () => {
  const multiple = { mode: 'multiple', behavior: 'replace' } as const;
  const toggling = { mode: 'multiple', behavior: 'toggle' } as const;
  const single = { mode: 'single', behavior: 'replace' } as const;
  it.each([
    ['adds it', toggling, some('A'), 'B', false, some('A', 'B')],
    ['removes it if it is selected', toggling, some('A', 'B'), 'B', false, some('A')],
    ['removes it if all are selected', toggling, allBut(), 'B', false, allBut('B')],
    ['selects only this item', multiple, some('A'), 'B', false, some('B')],
    ['adds it with Control', multiple, some('A'), 'B', true, some('A', 'B')],
    ['deselects all others', multiple, some('A', 'B'), 'B', false, some('B')],
    ['keeps the only selected item', multiple, some('B'), 'B', false, some('B')],
    ['replaces the selected item', single, some('A'), 'B', true, some('B')],
    ['removes the selected item with Control', single, some('B'), 'B', true, some()],
    ['keeps the last item if one is required', { ...single, keepsOne: true }, some('B'), 'B', true, some('B')],
  ])('%s', (_name, rules, before, key, isToggling, after) => {
    expect(chooseItem(before, key, rules, isToggling)).toEqual(after);
  });
});

it('Shift and the arrow keys extend and shrink a selection', () => {
  const order = 'ABCD';
  // D is selected but not part of a range. With no range end yet, the first step starts again from
  // the current item A, so D disappears.
  let state = { selected: some('D'), rangeEnd: undefined as string | undefined };
  const press = (step: number) => {
    const findNext = (key: string) => order[order.indexOf(key) + step];
    state = extendSelection(state.selected, { rangeEnd: state.rangeEnd, current: 'A', findNext });
    return [...(state.selected.all ? [] : state.selected.keys)].join('');
  };
  // The third step goes from C back to B, which is already selected, so C is removed. The last
  // step finds nothing after D and leaves the selection as it is.
  expect([press(1), press(1), press(-1), press(1), press(1), press(1)]).toEqual([
    'AB',
    'ABC',
    'AB',
    'ABC',
    'ABCD',
    'ABCD',
  ]);
});
