/*
 * Checks when `CommitProcessor` saves a record, which scripts it runs around the save, and which
 * errors reach the caller. `DataManager.commitRow` is replaced, so nothing is sent, and each test
 * can count the saves and inspect their arguments.
 */
import { afterEach, beforeEach, expect, type MockInstance, test, vi } from 'vitest';
import { DataManager } from '../../data/manager/dataManager.ts';
import { runScripts } from '../../data/scripts.ts';
import { AppSettingsProvider } from '../../definition/appSettingsProvider.ts';
import { useCore } from '../../definition/server.testing.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { ScriptError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { sampleShape } from '../../model/library.testing.ts';
import { Row } from '../../model/row.ts';
import { CommitProcessor } from './commitProcessor.ts';

const core = useCore();
let commit: MockInstance<DataManager['commitRow']>;

// By default, a save succeeds and returns the same row, and the recommendation feature is on,
// which the call report test depends on.
beforeEach(() => {
  commit = vi.spyOn(DataManager.prototype, 'commitRow').mockImplementation(async (saved) => saved);
  vi.spyOn(AppSettingsProvider.prototype, 'getFeatureSettings').mockResolvedValue({ enabled: true });
});

afterEach(() => vi.restoreAllMocks());

const row = () => new Row(sampleShape(), { Name: 'Boat' });
const scriptFailure = new ScriptError(VKCoreErrorCode.INVALID_REQUEST, 'No budget');

// Only a `ScriptError` before the save prevents it. Any other error at that point, and even a
// `ScriptError` after the save, leaves the result unchanged.
test.for<[name: string, event: string | undefined, error: Error, isSaved: boolean, failure: object | undefined]>([
  ['no failure', undefined, scriptFailure, true, undefined],
  ['a script that prevents the save', 'beforeSave', scriptFailure, false, scriptFailure],
  ['an unexpected error before the save', 'beforeSave', new Error('x'), true, undefined],
  ['a failure after the save', 'afterSave', scriptFailure, true, undefined],
])('runs scripts and saves a record with %s', async ([, failingEvent, error, isSaved, failure]) => {
  const events: string[] = [];
  // Replaces the script engine: it records each event, and fails at the one that the case names.
  core.runtime.provide(runScripts, async ({ event, row: subject }) => {
    events.push(event);
    if (event === failingEvent) throw error;
    return subject;
  });
  const subject = row();
  const save = CommitProcessor.getInstance().commitRow('deals', subject);
  if (failure) await expect(save).rejects.toMatchObject(failure);
  else await expect(save).resolves.toBe(subject);
  expect(commit).toHaveBeenCalledTimes(isSaved ? 1 : 0);
  // A prevented save must not trigger the scripts that follow a save.
  expect(events).toEqual(isSaved ? ['beforeSave', 'afterSave'] : ['beforeSave']);
});

test('sends the minutes of a call report to be analyzed, and reports why a save has failed', async () => {
  // Overrides the successful save from `beforeEach`.
  commit.mockRejectedValue(new Error('Locked'));
  const save = CommitProcessor.getInstance().commitRow('callReports', row());
  await expect(save).rejects.toBeInstanceOf(ResourceError);
  await expect(save).rejects.toThrow('Locked');
  // The third argument holds the save options. It is recorded even though the save was rejected.
  expect(commit.mock.calls[0]?.[2]).toEqual({ fieldName: 'ActivityMtgMinutes' });
});
