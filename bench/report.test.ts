/*
 * Checks how raw durations become a median, a verdict and a printed line. The verdict and table
 * tests start from one shared outcome and override single fields, so each case shows the effect of
 * just those fields.
 */
import { describe, expect, it } from 'vitest';
import { judge, median, type Outcome, table } from './report.ts';

/**
 * Goals and limits are inclusive: with a ratio of 1.5 and a median of 30, a goal of 1.5 or a limit
 * of 30 is met, while 1.49 or 29 is missed.
 */
const outcome: Outcome = { name: 'core/read', median: 30, baseline: 20, ratio: 1.5, goal: undefined, limit: undefined };

describe('median', () => {
  it.each([
    [[7], 7],
    [[10, 9, 100], 10],
    [[4, 1, 3, 2], 2.5],
  ])('of %j is %d', (values, expected) => {
    expect(median(values)).toBe(expected);
  });
});

describe('judge', () => {
  it.each([
    [{}, 'no goal'],
    [{ goal: 1.5 }, 'met'],
    [{ goal: 1.49 }, 'missed'],
    [{ limit: 30 }, 'met'],
    [{ goal: 1.5, limit: 29 }, 'missed'],
    [{ goal: 1.49, limit: 30 }, 'missed'],
    [{ goal: 1.5, ratio: Number.NaN }, 'missed'],
  ])('%j: %s', (change, verdict) => {
    expect(judge({ ...outcome, ...change }).verdict).toBe(verdict);
  });
});

it('lists measurements and failures in columns', () => {
  const findings = [
    judge({ ...outcome, goal: 1.6, limit: 300 }),
    judge({ ...outcome, name: 'core/write 20,000 rows', median: 1234.5, baseline: 0.123 }),
    judge({ name: 'core/broken', error: 'no such table' }),
  ];
  expect(`\n${table(findings)}\n`).toBe(`
name                     median  baseline  ratio          goal
core/read               30.0 ms   20.0 ms   1.50  1.60, 300 ms  met
core/write 20,000 rows  1235 ms   0.12 ms   1.50                no goal, set goal: 1.88
core/broken                                                     failed: no such table
`);
});
