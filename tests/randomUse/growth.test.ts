/*
 * Checks that `findLeaks` only reports resources that grow by enough in every round after the
 * first.
 */
import { expect, test } from 'vitest';
import { findLeaks, type ResourceUsage } from './growth.ts';

/**
 * Listeners and kilobytes stay the same by default, so only the nodes can grow.
 */
const usage = (nodes: number, listeners = 9, kilobytes = 5000): ResourceUsage => ({ nodes, listeners, kilobytes });

// The last page adds 1 node, 1 listener and 10 kilobytes per round, each below its minimum.
test.for<[string, readonly ResourceUsage[], readonly string[]]>([
  ['grows with each round', [usage(100), usage(120), usage(140)], ['nodes grow with each round: 100, 120, 140']],
  ['grows once', [usage(100), usage(400), usage(400), usage(400)], []],
  ['shrinks in between', [usage(100), usage(400), usage(100), usage(400)], []],
  ['has too few rounds', [usage(100), usage(120)], []],
  ['hardly grows', [usage(100, 9, 5000), usage(101, 10, 5010), usage(102, 11, 5020)], []],
])('reports a leak only for steady growth: a page that %s', ([, rounds, findings]) => {
  expect(findLeaks(rounds)).toEqual(findings);
});
