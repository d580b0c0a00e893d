/*
 * Checks comparison by content in both directions, then the cases that end in a warning. Those
 * depend on object identity, so the shared and cyclic values are built once, up here.
 */
import { expect, test } from 'vitest';
import { Logger } from '../ids/kxlogger.ts';
import { compareValues } from './equality.ts';

/**
 * Its instances aren't plain records, and `valueOf` returns the object itself. So equal amounts
 * don't make them equal, while dates compare by their time.
 */
class Money {
  constructor(readonly amount: number) {}
}
const shared = { city: 'Bern' };
const circle: unknown[] = [];
circle.push(circle);
/**
 * A second cycle is needed, because comparing `circle` with itself would succeed at once by
 * identity.
 */
const otherCircle: unknown[] = [];
otherCircle.push(otherCircle);

test.each<[unknown, unknown, boolean]>([
  [1, 1, true],
  [1, '1', false],
  [null, undefined, false],
  [null, {}, false],
  [Number.NaN, Number.NaN, false],
  [{}, {}, true],
  [{ a: [1, { b: 2 }] }, { a: [1, { b: 2 }] }, true],
  [{ a: 1, b: undefined }, { a: 1 }, false],
  [{ a: 1 }, { a: 1, b: undefined }, false],
  [{ a: undefined }, { b: undefined }, false],
  [[1, 2], [1], false],
  [new Array(2), [1, 2], false],
  [[1], { 0: 1 }, false],
  [[['a'], ['a']], [['a'], ['a']], true],
  [new Date(5), new Date(5), true],
  [new Date(5), new Date(6), false],
  [new Money(5), new Money(5), false],
  [{ from: shared, to: shared }, { from: shared, to: shared }, true],
])('compares %o and %o: %s', (first, second, expected) => {
  expect(compareValues(first, second)).toBe(expected);
  expect(compareValues(second, first)).toBe(expected);
});

test('treats cycles and records that occur twice as unequal, and logs a warning', () => {
  const warnings: unknown[] = [];
  const options = Logger.option();
  Logger.option({ level: Logger.LEVEL_WARN, writer: { warn: (message) => void warnings.push(message) } });
  // In the first pair, `shared` is recorded at `from` and met again at `to`. In the second, each
  // list contains itself while it is still open.
  const results = [
    compareValues({ from: shared, to: shared }, { from: { ...shared }, to: { ...shared } }),
    compareValues(circle, otherCircle),
  ];
  // Restores the logger before the assertions, so that a failure can't leave the test's writer in
  // place.
  Logger.option(options);
  expect(results).toEqual([false, false]);
  expect(warnings).toEqual(['cyclic dependency detected', 'cyclic dependency detected']);
});
