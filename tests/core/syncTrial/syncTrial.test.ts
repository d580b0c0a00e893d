import { expect, test } from 'vitest';
import { policies, runTrial } from './trial.ts';

test.for(
  policies.map((conflictPolicy, index) => [conflictPolicy || 'none', { conflictPolicy, seed: index + 1 }] as const),
)('no write is lost and none doubled under the policy: %s', { timeout: 60_000 }, async ([, options]) => {
  expect(await runTrial({ ...options, writes: 300 })).toEqual([]);
});

test('a server that cannot find writes again gets some of them twice', { timeout: 60_000 }, async () => {
  const faults = await runTrial({ seed: 1, writes: 300, conflictPolicy: '', isForgetful: true });
  expect(faults).toContainEqual(expect.stringContaining('twice'));
});
