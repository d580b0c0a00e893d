/*
 * Checks the shared helpers for comparing keys, copying records, handling text and asserting, and
 * the event source that calls registered handlers. The cases pin down the edges that callers can
 * depend on, such as which objects are shared after a copy and which handler a removal affects.
 */
import { expect, test } from 'vitest';
import { Assert, CollectionUtils, KeyUtils, StringUtils } from '../ids/kxcore-base.ts';
import { EventSourceBase } from './eventSource.ts';

// Each pair is compared in both directions, so the result must not depend on the order of the
// arguments. The order of properties doesn't matter either, but 1 and "1" are different keys.
test.each([
  [1, 1, true],
  [1, '1', false],
  [{ id: 1, part: 'a' }, { part: 'a', id: 1 }, true],
  [['a', 1], ['a', 1], true],
  [['a', 1], ['a', 2], false],
  [null, {}, false],
])('compares the keys %j and %j: %s', (first, second, expected) => {
  expect([KeyUtils.equals(first, second), KeyUtils.equals(second, first)]).toEqual([expected, expected]);
});

test('merges records in a deep copy, without sharing any objects', () => {
  const target = { a: { x: 1, y: 1 }, list: [1, 2, 3] };
  const source = { a: { y: 2 }, list: [{ z: 1 }], date: new Date(5) };
  expect(CollectionUtils.copyInto(target, source, null, true)).toBe(target);
  // Records are merged, so `x` survives next to the new `y`. An array replaces the old one as a
  // whole: the three numbers give way to one object.
  expect(target).toEqual({ a: { x: 1, y: 2 }, list: [{ z: 1 }], date: source.date });
  expect(target.list[0]).not.toBe(source.list[0]);
  expect(CollectionUtils.copyInto({}, source, (key) => `_${key}`)).toHaveProperty('_a', source.a);
  expect(CollectionUtils.copyInto({}, { a: { b: source } }, null, true, 1)).toHaveProperty('a.b', source);
});

// `JSON.parse` creates an own property called `__proto__`, while an object literal would set the
// prototype instead. The second lookup checks that plain objects elsewhere haven't gained the
// property.
test("doesn't change the prototype of the target when copying", () => {
  const copy = CollectionUtils.mergeDeep(
    {},
    JSON.parse('{"__proto__":{"admin":true},"constructor":{"prototype":{"admin":true}}}'),
  );
  expect([Reflect.get(copy, 'admin'), Reflect.get({}, 'admin')]).toEqual([undefined, undefined]);
});

test('treats blank text as empty', () => {
  expect([undefined, null, ' \n', 'a', 0].map(StringUtils.isEmptyOrUndefined)).toEqual([
    true,
    true,
    true,
    false,
    false,
  ]);
  expect([StringUtils.trim(' a '), StringUtils.trim(5)]).toEqual(['a', 5]);
});

test('throws the message of a failed assertion', () => {
  Assert.assertNumber(0);
  expect(() => Assert.assert(false, 'index out of bounds')).toThrow('index out of bounds');
  expect(() => Assert.assertNumber('1')).toThrow('1 is not a number');
});

test('an event source calls its handlers, and returns false if one of them returns false', () => {
  const source = new EventSourceBase<{ add: number; remove: number }>();
  const events: unknown[] = [];
  const owner = { note: 'owner' };
  function handler(this: unknown, payload: number) {
    events.push([this, payload]);
    return payload > 1 ? false : undefined;
  }
  source.on('add', handler, owner);
  source.on('add', handler);
  // Without handlers, as for "remove", the result is true. A handler that returns undefined
  // doesn't change that.
  expect([source.handleEvent('add', 1), source.handleEvent('remove', 1)]).toEqual([true, true]);
  // Removes only the registration without an owner. The one with `owner` still runs, and its false
  // becomes the result.
  source.off('add', handler);
  expect(source.handleEvent('add', 2)).toBe(false);
  expect(events).toEqual([
    [owner, 1],
    [undefined, 1],
    [owner, 2],
  ]);
});
