/*
 * Checks expressions from text to result against one sample record, with the clock fixed so that
 * "[$sysdate]" has a known value. The cases cover operators, mixed types, dates, child values and
 * invalid texts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useCore } from '../../definition/server.testing.ts';
import { sampleShape } from '../../model/library.testing.ts';
import { Row } from '../../model/row.ts';
import { Expression } from './expression.ts';

useCore();

// Months count from 0, so this is 26 December 2026, 15:30 local time. Only Date is faked; timers
// stay real.
beforeEach(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 26, 15, 30) }));

afterEach(() => vi.useRealTimers());

const values = {
  Status: 'OPEN',
  Amount: 10,
  Code: '9',
  Today: '2026-12-26',
  Late: '2026-12-24',
  Empty: null,
  On: true,
};
const createRow = () => new Row(sampleShape(), { ...values });

test.for<[expression: string, result: unknown]>([
  ["@Status == 'OPEN' && @Amount > 9", true],
  ["@Status != 'COMPLETE' && (@Status != 'OPEN' || @Amount == 11)", false],
  ['@Code < @Amount', true],
  ["@On == 'true' && !@Empty && @Missing == null", true],
  ['@Late && @Late < [$sysdate]', true],
  ['@Today == [$sysdate]', true],
  ['@Today > [$sysdate] || @Empty < [$sysdate] || @Empty > [$sysdate]', false],
  ['@Today < [$sysdate+1] && @Today >= [$sysdate-0]', true],
  ['@Late - [$sysdate]', -2 * 86_400_000],
  ['[$sysdatetime] - @Today', 15.5 * 3_600_000],
])('evaluates %s to %s', ([expression, result]) => {
  expect(Expression.evaluate(expression, createRow())).toBe(result);
});

test("a child item's attributes take precedence over the record's", () => {
  expect(Expression.evaluate("@Status == 'DONE' && @Amount == 10", createRow(), { Status: 'DONE' })).toBe(true);
});

test.for(['@Status ==', '@Status = 1', 'alert(1)', '(@Status', '[$other] == 1', '@a.constructor', ''])(
  'rejects "%s"',
  (expression) => {
    expect(() => Expression.evaluate(expression, createRow())).toThrow(SyntaxError);
  },
);
