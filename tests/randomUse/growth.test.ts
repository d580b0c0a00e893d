import { expect, test } from 'vitest';
import { findLeaks, type ResourceUsage } from './growth.ts';

const holding = (nodes: number, listeners = 9, kilobytes = 5000): ResourceUsage => ({ nodes, listeners, kilobytes });

test.for<[string, readonly ResourceUsage[], readonly string[]]>([
  ['grows with each round', [holding(100), holding(120), holding(140)], ['nodes grow with each round: 100, 120, 140']],
  ['grows once', [holding(100), holding(400), holding(400), holding(400)], []],
  ['shrinks in between', [holding(100), holding(400), holding(100), holding(400)], []],
  ['has too few rounds', [holding(100), holding(120)], []],
  ['hardly grows', [holding(100, 9, 5000), holding(101, 10, 5010), holding(102, 11, 5020)], []],
])('reports a leak only for steady growth: a page that %s', ([, rounds, findings]) => {
  expect(findLeaks(rounds)).toEqual(findings);
});
