import { KeySetImpl, KeySetUtils } from 'kxs/kxkeyset';
import { describe, expect, it } from 'vitest';
import { fitToMode, selectOnly, selectRange, toggleSelected } from './selection.ts';

const order = ['a', 'b', 'c', 'd'];
const multiple = { mode: 'multiple' } as const;
const single = { mode: 'single' } as const;
const none = { mode: 'none' } as const;

const setOf = (keys: string) => new KeySetImpl([...keys]);
const all = (without: string) =>
  setOf('')
    .addAll()
    .delete([...without]);
const textOf = (selected: KeySetImpl<string> | ReturnType<typeof all>) =>
  (selected.isAddAll() ? '*-' : '') + KeySetUtils.toArray<string>(selected).join('');

describe('a selection', () => {
  it.each([
    ['one alone', selectOnly(setOf('ab'), 'c', multiple), 'c'],
    ['one of several alone', selectOnly(setOf('ab'), 'b', multiple), 'b'],
    ['one alone of all', selectOnly(all('a'), 'b', multiple), 'b'],
    ['one more', toggleSelected(setOf('a'), 'b', multiple), 'ab'],
    ['one less', toggleSelected(setOf('ab'), 'a', multiple), 'b'],
    ['one less of all', toggleSelected(all('a'), 'b', multiple), '*-ab'],
    ['another in place of one', toggleSelected(setOf('a'), 'b', single), 'b'],
    ['none in place of one', toggleSelected(setOf('a'), 'a', single), ''],
    ['the last one, where one is required', toggleSelected(setOf('a'), 'a', { ...multiple, isRequired: true }), 'a'],
    ['a range', selectRange(setOf('d'), order, { from: 'a', to: 'c' }, multiple), 'abc'],
    ['a range upwards', selectRange(setOf(''), order, { from: 'c', to: 'a' }, multiple), 'cba'],
    ['a range more', selectRange(setOf('d'), order, { from: 'a', to: 'b', keepsOthers: true }, multiple), 'dab'],
    ['a range from an item that has gone', selectRange(setOf('a'), order, { from: 'x', to: 'b' }, multiple), 'b'],
    ['a range where only one may be', selectRange(setOf('a'), order, { from: 'a', to: 'c' }, single), 'c'],
    ['too many for one', fitToMode(setOf('cab'), 'single'), 'c'],
    ['too many for none', fitToMode(all(''), 'none'), ''],
  ])('can be %s', (_, selected, expected) => {
    expect(textOf(selected)).toBe(expected);
  });

  it('is the same set when nothing changes', () => {
    const selected = setOf('ab');
    const results = [
      toggleSelected(selected, 'c', none),
      selectOnly(selected, 'c', none),
      selectRange(selected, order, { from: 'b', to: 'a' }, multiple),
      fitToMode(selected, 'multiple'),
    ];
    for (const result of results) expect(result).toBe(selected);
  });

  it('finds keys by what they hold', () => {
    const keys = [{ id: 1 }, { id: 2 }, { id: 3 }];
    const selected = selectRange(new KeySetImpl<object>(), keys, { from: { id: 2 }, to: { id: 3 } }, multiple);
    expect(KeySetUtils.toArray<object>(selected)).toEqual(keys.slice(1));
  });
});
