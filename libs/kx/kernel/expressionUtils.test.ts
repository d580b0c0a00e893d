/*
 * Checks that expression text becomes a function of one record, and that an evaluator set in
 * `Config` is used instead.
 */
import { expect, test } from 'vitest';
import { Config } from '../ids/kxconfig.ts';
import { createGenericExpressionEvaluator } from '../ids/kxexpressionutils.ts';

test('evaluates names in an expression as members of the record', () => {
  expect(createGenericExpressionEvaluator('a + b')({ a: 1, b: 2 })).toBe(3);
  expect(() => createGenericExpressionEvaluator('a +')).toThrow(/ in expression "a \+"$/);
});

// The evaluator gets the record inside an array of contexts. `Config` is shared, so the evaluator
// is unset again at the end.
test('uses the evaluator that the application has configured', () => {
  Config.setExpressionEvaluator({ createEvaluator: (text) => ({ evaluate: (contexts) => [text, contexts] }) });
  expect(createGenericExpressionEvaluator('a')({ a: 1 })).toEqual(['a', [{ a: 1 }]]);
  Config.setExpressionEvaluator(undefined);
});
