/*
 * Runs whole simulated days through `runTrial`, which returns a list of faults, and expects that
 * list to be empty for each conflict policy and for stricter server dialects. The remaining tests
 * break the server or the phone on purpose and expect faults, which proves that the checks can
 * fail at all.
 */
import type { HttpRequest } from 'platform';
import { expect, test } from 'vitest';
import { util } from 'vkcore';
import { policies, runTrial, type TrialOptions } from './trial.ts';

/** Long enough for any busy machine, since a trial takes seconds. Only ends one that hangs. */
const timeout = 15 * 60_000;

// The position in `policies` gives the seed, so reordering them changes the days: the empty policy
// comes first and runs as "none" with seed 1.
test.for(
  policies.map((conflictPolicy, index) => [conflictPolicy || 'none', { conflictPolicy, seed: index + 1 }] as const),
)('no write is lost or duplicated with the policy: %s', { timeout }, async ([, options]) => {
  expect(await runTrial({ ...options, writes: 300 })).toEqual([]);
});

test.for([
  { seed: 5, writes: 300, conflictPolicy: '' },
  // The session ends after creating a record, before the phone asks for its key.
  { seed: 106, writes: 40, conflictPolicy: util.Constants.SERVER_WIN_POLICY },
])(
  'no write is lost or duplicated if the server answers like those of other companies: day $seed',
  { timeout },
  async (day) => {
    expect(await runTrial({ ...day, dialects: 'strict' })).toEqual([]);
  },
);

test("a server that can't find earlier writes gets some of them twice", { timeout }, async () => {
  const faults = await runTrial({ seed: 1, writes: 300, conflictPolicy: '', isForgetful: true });
  expect(faults).toContainEqual(expect.stringContaining('twice'));
});

/**
 * The added values come last, so they replace what the phone sent: `{"PhoneNumber":"1"}` becomes
 * `{"PhoneNumber":null}`. Other requests pass unchanged.
 */
const addToUpdates =
  (values: object) =>
  (request: HttpRequest): HttpRequest =>
    request.method === 'PATCH' && typeof request.data === 'string'
      ? { ...request, data: JSON.stringify({ ...JSON.parse(request.data), ...values }) }
      : request;

test.for<[string, Partial<TrialOptions>]>([
  ["doesn't know that the server wins", { conflictPolicy: util.Constants.SERVER_WIN_POLICY, phonePolicy: '' }],
  ['sends old values of unchanged fields', { tamper: addToUpdates({ URL: 'ballymore.test' }) }],
  ['clears a field with every update', { tamper: addToUpdates({ PhoneNumber: null }) }],
])('the trial detects a phone that %s', { timeout }, async ([, fault]) => {
  let faults: readonly string[] = [];
  // One day may not expose the fault, so up to eight seeds are tried, ending at the first that
  // does.
  for (let seed = 1; seed <= 8 && faults.length === 0; seed++) {
    // `fault` must come last to override the empty policy. An empty `phonePolicy` still counts as
    // set, because `runTrial` falls back only on undefined or null.
    faults = await runTrial({ seed, writes: 100, conflictPolicy: '', ...fault });
  }
  expect(faults).not.toEqual([]);
});
