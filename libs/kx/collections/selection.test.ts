/*
 * Checks the selection functions with single letters as keys, so that sets, orders and results can
 * be written as short strings. The functions in the table run while the tests are being collected,
 * and the test body merely turns the resulting set into text and compares it. Separate tests cover
 * what text can't show: that an unchanged set is returned as the same object, and that keys are
 * compared by value.
 */
import { KeySetImpl, KeySetUtils } from 'kxs/kxkeyset';
import { describe, expect, it } from 'vitest';
import { fitToMode, selectOnly, selectRange, toggleSelected } from './selection.ts';

const order = ['a', 'b', 'c', 'd'];
const multiple = { mode: 'multiple' } as const;
const single = { mode: 'single' } as const;
const none = { mode: 'none' } as const;

/**
 * Spreads the text into letters and keeps their order, which matters for 'cab', where single mode
 * keeps 'c'.
 */
const setOf = (keys: string) => new KeySetImpl([...keys]);
/**
 * Represents every key except the given ones, so all('a') reads as "*-a".
 */
const all = (without: string) =>
  setOf('')
    .addAll()
    .delete([...without]);
/** Returns the keys as text. "*-" means all keys except the following ones. */
const textOf = (selected: KeySetImpl<string> | ReturnType<typeof all>) =>
  (selected.isAddAll() ? '*-' : '') + KeySetUtils.toArray<string>(selected).join('');

// The key 'x' isn't in the order and plays the removed item. With 'b' and 'c' selected, a range
// from 'x' to 'd' starts at 'b' instead and gives 'bcd'.
describe('a selection', () => {
  it.each([
    ['selects an item instead of others', selectOnly(setOf('ab'), 'c', multiple), 'c'],
    ['selects only one of several selected items', selectOnly(setOf('ab'), 'b', multiple), 'b'],
    ['selects only one item after all were selected', selectOnly(all('a'), 'b', multiple), 'b'],
    ['adds an item', toggleSelected(setOf('a'), 'b', multiple), 'ab'],
    ['removes an item', toggleSelected(setOf('ab'), 'a', multiple), 'b'],
    ['removes an item after all were selected', toggleSelected(all('a'), 'b', multiple), '*-ab'],
    ['replaces the item in single mode', toggleSelected(setOf('a'), 'b', single), 'b'],
    ['removes the only item in single mode', toggleSelected(setOf('a'), 'a', single), ''],
    ['keeps the last item if one is required', toggleSelected(setOf('a'), 'a', { ...multiple, isRequired: true }), 'a'],
    ['selects a range', selectRange(setOf('d'), order, { from: 'a', to: 'c' }, multiple), 'abc'],
    ['selects a range upwards', selectRange(setOf(''), order, { from: 'c', to: 'a' }, multiple), 'cba'],
    ['adds a range', selectRange(setOf('d'), order, { from: 'a', to: 'b', keepsOthers: true }, multiple), 'dab'],
    [
      'continues a range from the next selected item if the first one is removed',
      selectRange(setOf('bc'), order, { from: 'x', to: 'd' }, multiple),
      'bcd',
    ],
    [
      'selects only the end of a range if all others are removed',
      selectRange(setOf('x'), order, { from: 'x', to: 'b' }, multiple),
      'b',
    ],
    [
      'selects only the end of a range in single mode',
      selectRange(setOf('a'), order, { from: 'a', to: 'c' }, single),
      'c',
    ],
    ['keeps only the first item in single mode', fitToMode(setOf('cab'), 'single'), 'c'],
    ['keeps nothing if selection is disabled', fitToMode(all(''), 'none'), ''],
  ])('%s', (_, selected, expected) => {
    expect(textOf(selected)).toBe(expected);
  });

  it('returns the same set if nothing changes', () => {
    const selected = setOf('ab');
    // The range from 'b' to 'a' lists the keys in the opposite order of the set. It still counts
    // as unchanged, because size and membership decide.
    const results = [
      toggleSelected(selected, 'c', none),
      selectOnly(selected, 'c', none),
      selectRange(selected, order, { from: 'b', to: 'a' }, multiple),
      fitToMode(selected, 'multiple'),
    ];
    for (const result of results) expect(result).toBe(selected);
  });

  it('compares keys by value', () => {
    const keys = [{ id: 1 }, { id: 2 }, { id: 3 }];
    // The ends of the range are new objects, so a comparison by identity wouldn't find them in the
    // order.
    const selected = selectRange(new KeySetImpl<object>(), keys, { from: { id: 2 }, to: { id: 3 } }, multiple);
    expect(KeySetUtils.toArray<object>(selected)).toEqual(keys.slice(1));
  });
});
