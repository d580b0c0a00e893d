/*
 * Checks how two conditions on one attribute merge into one, with each condition written as an
 * operator and a value.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { BotQueryParam } from '../contract/botQueryRequest.ts';
import { joinParam } from './joinParams.ts';

// Month 2 is March, so "lt [$sysdate]" ends at 2026-03-11 when it's joined with a range of days.
beforeEach(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 12, 10) }));

// A condition that already implies the other comes back as it was, placeholder included. Undefined
// means that no value meets both.
test.each([
  ['gt 50000', 'lt 100000', 'between 50001::99999'],
  ['gte 50000', 'lte 100000', 'between 50000::100000'],
  ['gt 50000', 'gt 9000', 'gt 50000'],
  ['lt [$sysdate]', 'between 2026-03-09::2026-03-15', 'between 2026-03-09::2026-03-11'],
  ['lt [$sysdate]', 'lt 2026-03-20', 'lt [$sysdate]'],
  ['lt [$sysdate]', 'equals 2026-03-13', undefined],
  ['in NEW,QUALIFIED', 'equals QUALIFIED', 'equals QUALIFIED'],
  ['equals OPEN', 'equals WON', undefined],
  ['notnull true', 'contains Kerrigan', 'contains Kerrigan'],
])('a search for "%s" and "%s" looks for "%s"', (one, other, joined) => {
  const [first, second] = [one, other].map((text) => {
    // Splits at spaces, so a value can't contain one.
    const [operator, value = ''] = text.split(' ');
    return new BotQueryParam('Field', operator, /^\d+$/.test(value) ? Number(value) : value);
  });
  const param = first && second && joinParam(first, second);
  expect(param && `${param.operator} ${param.value}`).toBe(joined);
});
