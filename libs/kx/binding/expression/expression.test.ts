/*
 * Checks expressions from their text to their result, through `evaluatorOf` and `writerOf`. The
 * two tables share one context: the first compares values, the second error messages. Assignments
 * use a separate target, so they can't affect the shared data.
 */
import { describe, expect, it } from 'vitest';
import { evaluatorOf, writerOf } from './index.ts';

const data = {
  a: 1,
  b: 2,
  none: null,
  person: { name: 'Kim', tags: ['x', 'y'], hello: (greeting: string) => `${greeting} Kim` },
  // Reads `b` through `this`, so `double(a + 1)` gives 2 * 2 = 4 only if the call passes `$data`
  // as the receiver.
  double(value: number) {
    return this.b * value;
  },
};
/**
 * `a` is in both places, and the results below need the 1 from `$data`, which is looked up first.
 * `key` is only here, so it is found in the second step.
 */
const context = { $data: data, $current: { data: { title: 'Row' }, index: 3 }, a: 'hidden by the data', key: 'name' };
const evaluate = (text: string) => evaluatorOf(text)(context);

// Some results depend on grouping: `(a + b) * 3 % 4` is 9 % 4 = 1, and `a + "1" + b` becomes "11",
// then "112". In `none?.name.first`, the missing object must end the whole chain, not just the
// first access.
describe('An expression', () => {
  it.each([
    ['a + b * 3 - 1', 6],
    ['(a + b) * 3 % 4', 1],
    ['a + "1" + b', '112'],
    ['-a - -b', 1],
    ['a < b && b <= 2 && "b" > "a" && !(a === "1") && a == "1"', true],
    ['none ?? $data.missing?.length ?? "none"', 'none'],
    ['a > 1 ? "more" : b > 1 ? "b" : "none"', 'b'],
    ['person.tags[a]', 'y'],
    ['person[key].length', 3],
    ["person.hello('Hi')", 'Hi Kim'],
    ['double(a + 1)', 4],
    ['$current.data.title + $current.index', 'Row3'],
    ['none?.name.first', undefined],
    ['none?.name()', undefined],
    ['typeof person', 'object'],
    ['"name" in person', true],
    ['["it\\u0027s", 1.5e1, .5,]', ["it's", 15, 0.5]],
    ['{ title: person.name, "font-size": b, a }', { title: 'Kim', 'font-size': 2, a: 1 }],
  ])('is evaluated: %s', (text, expected) => {
    expect(evaluate(text)).toEqual(expected);
  });

  // The text is compiled inside the function given to `expect`, so syntax errors and evaluation
  // errors are both caught. A part of the message is enough to match. The computed keys show that
  // a name is checked after it is joined or converted to a string.
  it.each([
    ['a +', 'Unexpected end in expression "a +"'],
    ['a b', 'Unexpected "b" in expression "a b"'],
    ['a = 1', 'Unexpected "=" in expression "a = 1"'],
    ['unknown', '"unknown" is not defined in expression "unknown"'],
    ['none.name', 'Cannot access "name" of null in expression "none.name"'],
    ['a()', '"a" is not a function in expression "a()"'],
    ['person.constructor', '"constructor" is not allowed'],
    ['constructor("alert(1)")', '"constructor" is not allowed'],
    ['person["con" + "structor"]', '"constructor" is not allowed'],
    ['person[["__proto__"]]', '"__proto__" is not allowed'],
    ['double?.prototype', '"prototype" is not allowed'],
    ['{ __proto__: person }', '"__proto__" is not allowed'],
  ])('is rejected: %s', (text, message) => {
    expect(() => evaluate(text)).toThrow(message);
  });

  it('assigns values to the property that it refers to', () => {
    const target = { a: 1, person: { name: 'Kim' } };
    writerOf('a')?.({ $data: target }, 5);
    writerOf('person["na" + "me"]')?.({ $data: target }, 'Lee');
    expect(target).toEqual({ a: 5, person: { name: 'Lee' } });
    // A call, a calculation, a negation and a literal have no property to assign to, so there is
    // no writer.
    expect(['double(1)', 'a + 1', '!a', '"text"'].map(writerOf)).toEqual([undefined, undefined, undefined, undefined]);
    expect(() => writerOf('person["__proto__"]')?.({ $data: target }, {})).toThrow('is not allowed');
  });
});
