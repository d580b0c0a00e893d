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

test('classes and styles of several records add up, and equal values may come twice', () => {
  const merged = mergeProps(
    { id: 'a', class: 'a', style: { color: 'red', gap: 1 } },
    { id: 'a', class: undefined, title: undefined },
    { class: 'b', style: { color: 'blue' }, tabIndex: 0 },
  );
  expect(merged).toEqual({ id: 'a', class: 'a b', style: { color: 'blue', gap: 1 }, tabIndex: 0 });
});

test('handlers of one event run in the order of their records', () => {
  const calls: string[] = [];
  const onClick = (name: string) => (event: string) => calls.push(`${name} ${event}`);
  const onBlur = vi.fn();
  const merged = mergeProps({ onClick: onClick('first') }, { onClick: onClick('second'), onBlur });
  merged.onClick('tap');
  expect(calls).toEqual(['first tap', 'second tap']);
  expect(merged.onBlur).toBe(onBlur);
});

test.each([
  [{ id: 'a' }, { id: 'b' }, "Unable to merge prop 'id'. Only support 'className', 'style', and event handlers"],
  [{ data: null }, { data: null }, "Unable to merge prop 'data'"],
  [{}, { style: 'color: red' }, "Unable to merge prop 'style'. Only support 'style' objects not 'style' strings"],
])('%j and %j cannot be merged', (first, second, message) => {
  expect(() => mergeProps(first, second)).toThrow(message);
});

test('only nodes that are there come before the others', () => {
  expect(beforeVNode('node', null, false)).toBe('node');
  expect(beforeVNode(['a', 'b'], 'first')).toEqual(['first', 'a', 'b']);
  expect(beforeVNode(undefined, 'first')).toEqual(['first']);
});

test.each([
  ['', 0, 0],
  ['abcde', 5, 5],
  ['😀😀', 4, 2],
])('"%s" is %i units and %i characters long', (text, units, points) => {
  expect([calcLength(text), calcLength(text, 'codePoint')]).toEqual([units, points]);
});

test.each([
  ['abcde', 3, 'codeUnit', 'abc'],
  ['😀😁😂😃', 3, 'codePoint', '😀😁😂'],
  ['a😀', 2, 'codeUnit', 'a'],
  ['😀😁', 2, 'codeUnit', '😀'],
  ['abc', undefined, 'codeUnit', 'abc'],
] as const)('"%s" cut to %s by %s: "%s"', (text, max, countBy, expected) => {
  expect(filter(text, max, countBy)).toBe(expected);
});

test('no text fits into less than one character', () => {
  expect(() => filter('a', 0)).toThrow("length filter's max option cannot be less than 1. max option is 0");
});

test('what counts as empty', () => {
  for (const value of [null, undefined, '', ' \n', [], 5, {}]) expect(isEmptyOrUndefined(value)).toBe(true);
  for (const value of ['a', [0]]) expect(isEmpty(value)).toBe(false);
});

test('a hash is the same everywhere', () => {
  expect([hashCode(''), hashCode('abc')]).toEqual([0, 96354]);
  expect(hashCode('a long text that wraps around')).toBe(hashCode('a long text that wraps around') | 0);
});

test('class names that are absent leave no blank', () => {
  expect(classNames(['a', false, undefined, '', 'b'])).toBe('a b');
});
