import { expect, test } from 'vitest';
import { policies, runTrial } from './trial.ts';

/** A day takes seconds. Only one that hangs may run out of time, however busy the machine is. */
const timeout = 15 * 60_000;

test.for(
  policies.map((conflictPolicy, index) => [conflictPolicy || 'none', { conflictPolicy, seed: index + 1 }] as const),
)('no write is lost and none doubled under the policy: %s', { timeout }, async ([, options]) => {
  expect(await runTrial({ ...options, writes: 300 })).toEqual([]);
});

test('a server that cannot find writes again gets some of them twice', { timeout }, async () => {
  const faults = await runTrial({ seed: 1, writes: 300, conflictPolicy: '', isForgetful: true });
  expect(faults).toContainEqual(expect.stringContaining('twice'));
});
