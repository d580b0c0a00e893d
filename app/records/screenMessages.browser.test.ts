/*
 * Exercises the messages that reach the user outside of forms: failed and pending writes, failed
 * scripts, and records created on another screen. Most tests drive the real store or cache and
 * then read the texts in `PageMessages`, while spies replace the services behind them. The
 * followers must be registered before a change is dispatched, because they compare it with the
 * state they saw earlier.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { actions, services, state, util } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { alertOnFailedScripts } from '../dialogs/failedScripts.ts';
import { PageMessages } from '../dialogs/pageMessages.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { Constants } from '../vocabulary/index.ts';
import { receiveCreatedRecord } from './saving/createdRecord.ts';
import { reportWriteFailures } from './saving/writeFailures.ts';

type Queue = NonNullable<NonNullable<state.State['ptq']['transactions']>['data']>;

const app = useOfflineApp();

afterEach(() => vi.restoreAllMocks());

const messages = () => PageMessages.getInstance().shown.value.map(({ message }) => message);

// Each row holds the outcome, the expected messages and the number of logged gestures. Only keys
// ending in `-commit` are logged, and that happens before the assistant's error is skipped, so its
// row shows nothing but counts 1. `list-2` was never registered, and an empty error falls back to
// the text for its code.
it.for([
  [{ key: 'list-1' }, ['Locked'], 0],
  [{ key: 'favorite_leads_7' }, ['Locked'], 0],
  [{ key: 'list-1-commit' }, ['Locked'], 1],
  [{ key: 'list-1-commit', errorCode: util.VKCoreErrorCode.BOT_COMMIT_ERROR }, [], 1],
  [{ key: 'list-1-commit', methodName: 'convertLeadToOpty' }, [], 0],
  [{ key: 'list-2' }, [], 0],
  [{ key: 'list-1', error: '' }, ['Couldn’t save your changes. Try again when you’re back online.'], 0],
] as const)('when a write fails with %j, shows %j', ([failure, shown, logged]) => {
  const log = vi.spyOn(services.UserActionStatisticsProvider.getInstance(), 'logUserAction').mockReturnValue();
  reportWriteFailures('list-1', 'leads');
  state.store.dispatch({ type: 'CUSTOM_METHOD_ERROR', error: 'Locked', ...failure });
  expect([messages(), log.mock.calls.length]).toEqual([shown, logged]);
});

it('informs the user once about a change that stays pending while online, and never about earlier changes', () => {
  // Offline, a pending write would be marked as checked without a message.
  vi.spyOn(services.DeviceInfoProvider.getInstance(), 'isOffline').mockReturnValue(false);
  reportWriteFailures('list-1', 'leads');
  const now = Date.now();
  const write = {
    type: 'u',
    objectType: 'leads',
    primaryKey: 7,
    transactionStatus: 'pending',
    timestamp: now,
  } as const;
  const publish = (...data: Queue) => state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data });
  const exception = 'No answer came in time';
  // This write is a minute older than the follower, so it's never announced itself, but its
  // exception still marks the queue as unanswered.
  const earlierWrite = { ...write, seqNo: 1, timestamp: now - 60_000, exception };
  publish(earlierWrite, { ...write, seqNo: 2, transactionStatus: 'in_progress' });
  // Without an exception in the queue, write 2 isn't marked as checked, so it can still be
  // announced below.
  publish({ ...write, seqNo: 2 });
  expect(messages()).toEqual([]);
  // Write 2 is announced because of its own exception, write 3 because of the earlier write's.
  // Publishing the same queue again shows nothing, since the sequence number is already checked.
  for (const queue of [[{ ...write, seqNo: 2, exception }], [earlierWrite, { ...write, seqNo: 3 }]]) {
    publish(...queue);
    expect(messages()).toEqual([expect.stringContaining('saved on this device')]);
    PageMessages.getInstance().remove(() => true);
    publish(...queue);
    expect(messages()).toEqual([]);
  }
});

it('says that the record is saved, and why a later step failed', () => {
  alertOnFailedScripts(app.runtime);
  const reportFailure = app.runtime.read(actions.reportScriptFailure);
  reportFailure('No budget');
  // The message must outlast the screen on which the script failed.
  PageMessages.getInstance().leaveScreen();
  expect(messages()).toEqual([expect.stringMatching(/are saved, .* No budget$/)]);
  reportFailure('');
  expect(messages()).toEqual([expect.stringMatching(/are saved, .* failed\. /)]);
});

const storeCreatedRecord = (created: object) =>
  ApplicationCacheService.getInstance().set(Constants.CREATED_RECORD_DETAILS, created);

it('announces a new record on the screen of its type', async () => {
  vi.spyOn(services.AppSettingsProvider.prototype, 'getAppSettings').mockResolvedValue({
    features: { toastBanner: { enabled: true } },
  });
  // The task doesn't belong on a screen of leads, so only the lead stored after it may be
  // announced.
  storeCreatedRecord({ objectName: 'tasks', key: 1, recordTitle: 'Call' });
  receiveCreatedRecord('list-1', 'leads');
  storeCreatedRecord({ objectName: 'leads', key: 2, recordTitle: 'Cold room' });
  receiveCreatedRecord('list-1', 'leads');
  await expect.poll(messages).toEqual([expect.stringContaining('Cold room')]);
});

it("saves the wrap-up of a logged interaction only once, and without the interaction's references", async () => {
  const wrapUp = await sampleRecord('tasks', {});
  const create = vi.spyOn(services.DataManager.prototype, 'createRow').mockResolvedValue(wrapUp);
  storeCreatedRecord({ objectName: 'interactions', wrapUpFields: { InteractionId: 9, interactionReferences: {} } });
  receiveCreatedRecord('list-1', 'leads');
  // The second call must find nothing left to save.
  receiveCreatedRecord('list-1', 'leads');
  // Saving runs in the background, so the calls are counted only after the commit has finished.
  await expect.poll(() => state.store.getState().row['list-1-commit']?.isLoading).toBe(false);
  expect(create.mock.calls.map(([type]) => type)).toEqual(['wrapUps']);
  expect([wrapUp.get('InteractionId'), wrapUp.get('interactionReferences')]).toEqual([9, undefined]);
});
