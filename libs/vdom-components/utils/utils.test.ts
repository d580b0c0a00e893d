/*
 * Pins down the small helpers with literal values: how props merge or conflict, how texts are
 * measured and cut, which values count as empty, and what the hash yields. The tests share no
 * state, so their order doesn't matter.
 */
import { expect, test, vi } from 'vitest';
import {
  beforeVNode,
  calcLength,
  classNames,
  filter,
  hashCode,
  isEmpty,
  isEmptyOrUndefined,
  mergeProps,
} from './index.ts';

test('mergeProps combines classes and styles, and allows equal values', () => {
  // The undefined class leaves "a" as it is, and the undefined title is skipped.
  const merged = mergeProps(
    { id: 'a', class: 'a', style: { color: 'red', gap: 1 } },
    { id: 'a', class: undefined, title: undefined },
    { class: 'b', style: { color: 'blue' }, tabIndex: 0 },
  );
  expect(merged).toEqual({ id: 'a', class: 'a b', style: { color: 'blue', gap: 1 }, tabIndex: 0 });
});

test('mergeProps calls handlers of the same event in the order of the records', () => {
  const calls: string[] = [];
  const onClick = (name: string) => (event: string) => calls.push(`${name} ${event}`);
  const onBlur = vi.fn();
  const merged = mergeProps({ onClick: onClick('first') }, { onClick: onClick('second'), onBlur });
  merged.onClick('tap');
  expect(calls).toEqual(['first tap', 'second tap']);
  // A handler that occurs in one record is passed on as it is, without a wrapper.
  expect(merged.onBlur).toBe(onBlur);
});

// Null has the type "object", so mergeProps treats it like a record, and even two nulls conflict.
test.each([
  [{ id: 'a' }, { id: 'b' }, "Unable to merge prop 'id'. Only support 'className', 'style', and event handlers"],
  [{ data: null }, { data: null }, "Unable to merge prop 'data'"],
  [{}, { style: 'color: red' }, "Unable to merge prop 'style'. Only support 'style' objects not 'style' strings"],
])('mergeProps throws for %j and %j', (first, second, message) => {
  expect(() => mergeProps(first, second)).toThrow(message);
});

test('beforeVNode inserts only nodes that exist', () => {
  expect(beforeVNode('node', null, false)).toBe('node');
  expect(beforeVNode(['a', 'b'], 'first')).toEqual(['first', 'a', 'b']);
  expect(beforeVNode(undefined, 'first')).toEqual(['first']);
});

// Each emoji is a surrogate pair: 4 code units minus 2 pairs make 2 code points.
test.each([
  ['', 0, 0],
  ['abcde', 5, 5],
  ['😀😀', 4, 2],
])('"%s" has %i code units and %i code points', (text, units, points) => {
  expect([calcLength(text), calcLength(text, 'codePoint')]).toEqual([units, points]);
});

// Cutting "a😀" after 2 units would split the pair that begins at index 1, so only "a" remains. In
// "😀😁" the same cut falls between the pairs.
test.each([
  ['abcde', 3, 'codeUnit', 'abc'],
  ['😀😁😂😃', 3, 'codePoint', '😀😁😂'],
  ['a😀', 2, 'codeUnit', 'a'],
  ['😀😁', 2, 'codeUnit', '😀'],
  ['abc', undefined, 'codeUnit', 'abc'],
] as const)('filter truncates "%s" to %s by %s: "%s"', (text, max, countBy, expected) => {
  expect(filter(text, max, countBy)).toBe(expected);
});

test('filter throws for a maximum length below 1', () => {
  expect(() => filter('a', 0)).toThrow("length filter's max option cannot be less than 1. max option is 0");
});

test('isEmpty is false only for texts and arrays with content', () => {
  for (const value of [null, undefined, '', ' \n', [], 5, {}]) expect(isEmptyOrUndefined(value)).toBe(true);
  for (const value of ['a', [0]]) expect(isEmpty(value)).toBe(false);
});

test('hashCode returns the same number on every device', () => {
  // For "abc", the hash goes from 97 to 31 * 97 + 98 = 3105, and then to 31 * 3105 + 99 = 96354.
  expect([hashCode(''), hashCode('abc')]).toEqual([0, 96354]);
  // "| 0" changes any number outside the signed 32-bit range, so equality shows that the hash has
  // wrapped.
  expect(hashCode('a long text that wraps around')).toBe(hashCode('a long text that wraps around') | 0);
});

test('classNames skips missing names', () => {
  expect(classNames(['a', false, undefined, '', 'b'])).toBe('a b');
});
