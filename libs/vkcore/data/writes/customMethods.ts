/*
 * Runs a method that the server defines for a record, either at once or through the queue of
 * pending writes. The call is first checked against the actions of the record's type. It is then
 * stored for later if the record or a parameter depends on pending writes, and sent directly
 * otherwise. Both paths build the same kind of entry, whose `base` holds the states against which
 * the method's assumptions are checked.
 */
import { Constants } from '../../constants/index.ts';
import { isOfflineWriteEnabled } from '../../definition/offlineSwitches.ts';
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged } from '../../log/attempts.ts';
import type { Action } from '../../model/action.ts';
import { findAssumptions } from '../../model/assumptions.ts';
import type { Row } from '../../model/row.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { QueueAnnouncer } from '../../offline/overlay/queueAnnouncer.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { isObject } from '../../runtime/isObject.ts';
import type { RecordValues } from '../../util/values.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { expectAssumptions } from './callAssumptions.ts';
import { refersToUnsent, toSentPayload } from './callKeys.ts';
import { callMethod } from './callMethod.ts';
import { readDeviceStates } from './deviceStates.ts';
import { OtherTabs } from './otherTabs.ts';
import { sendOrAskToOverwrite } from './overwritePrompt.ts';
import { createEntry, storeCall } from './queueEntry.ts';
import { usesQueue } from './queueUse.ts';
import { readKnownBefore } from './relatedRecords.ts';
import { sendWrite } from './serverWrites.ts';
import { enqueue, sendQueued } from './writeAhead.ts';

/** Calls a custom method of the server for a record, now or after earlier pending writes. */
export const invokeCustomMethod = (row: Row, name: string, parameters: unknown): Promise<true> =>
  logged<true>('invokeCustomMethod: Exception: ', async () => {
    // The lookup ignores case, but the entry and the assumptions get the name as the caller
    // spelled it.
    const action = row.getDefinition().typeDefinition.getCollectionActions().get(name.toUpperCase());
    if (!action || !hasAllParameters(action, parameters)) {
      const call = `resource: ${row._getResourceName()} methodName: ${name} params: ${JSON.stringify(parameters)}`;
      throw new VKCoreError(VKCoreErrorCode.DM_INVALID_CUSTOM_METHOD, call);
    }
    // From here on, `true` only means that the call is stored. Processing starts without being
    // awaited.
    if ((await usesQueue([row])) || (await refersToUnsent({ parameters }))) {
      await queueCustomMethod(row, name, parameters);
      void PendingTransactionProcessor.getInstance().process();
      return true;
    }
    // Must come before `enqueue`, so that a call rejected here leaves no entry behind.
    if (isOffline()) throw new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE, '');
    const payload = await withRecordsOr<RecordValues>({ parameters }, (manager) =>
      toSentPayload(manager, { parameters }),
    );
    // Needed even if nothing is queued, because `send` reads its `base`.
    const entry = await createMethodEntry(row, name, parameters);
    const entries = (await isOfflineWriteEnabled()) ? await enqueue(entry, () => storeCall(row, entry)) : [];
    await sendQueued({
      entries,
      send: (signal) => {
        const call = async () => {
          // Reads `row.base` on each attempt: after a confirmed conflict, `sendOrAskToOverwrite`
          // puts the accepted server values there and calls this again.
          await expectAssumptions(row, [...entry.base, ...row.base], name);
          await sendWrite(() => callMethod(row, action, payload.parameters, false, signal));
          return [row];
        };
        return entries.length > 0 ? call() : sendOrAskToOverwrite(row, call);
      },
      storeOutcome: async () => {
        OtherTabs.current.report('called', row);
        const manager = await PersistenceManager.getInstance();
        await Promise.all(entries.map((entry) => manager.deleteFromPendingTransactionQ(entry)));
      },
    });
    return true;
  });

async function createMethodEntry(row: Row, method: string, parameters: unknown) {
  const entry = createEntry(row, { method, parameters }, Constants.OFFLINE_TRANSACTION_TYPE_CUSTOM_METHOD);
  const assumptions = findAssumptions.current(row.getDefinition().typeDefinition, method);
  const { fields } = row.getDefinition();
  // In a completely read row, a missing field counts as null. Otherwise its value is unknown, so
  // it stays missing.
  const read = row.isReadCompletely() ? assumptions.filter(({ name }) => fields.has(name)) : [];
  const empty = Object.fromEntries(read.map(({ name }) => [name, null]));
  // The nulls come first, so real values replace them. With `Status` assumed, `{ Name: 'A' }`
  // becomes `{ Status: null, Name: 'A' }`, while `{ Status: 'open' }` stays as it is.
  const states = [...row.snapshots, row.currentValues].map((state) => ({ ...empty, ...state }));
  const known = [...(await readDeviceStates(row, assumptions)), ...(await readKnownBefore(row, {}, method))];
  return Object.assign(entry, { base: [...states, ...known] });
}

export const queueCustomMethod = (row: Row, method: string, parameters: unknown): Promise<true> =>
  logged<true>('commitRow: PTQ WRITE FAILED: ', async () => {
    await storeCall(row, await createMethodEntry(row, method, parameters));
    QueueAnnouncer.getInstance().announce();
    return true;
  });

/** Whether the caller has passed all mandatory parameters. They can be spread over several objects. */
function hasAllParameters(action: Action, parameters: unknown): boolean {
  // `[{ a: 1 }, { b: 2 }]` yields `a` and `b`, and a single object works like a list of one. Only
  // the key counts, so `{ a: undefined }` passes as well.
  const passedNames = new Set([parameters].flat().flatMap((part) => (isObject(part) ? Object.keys(part) : [])));
  // Unlike the method's name, parameter names must match in case. Without declared parameters,
  // anything is accepted.
  return (action.getParameters() ?? []).every(
    (declared) => !isObject(declared) || declared.mandatory !== true || passedNames.has(String(declared.name)),
  );
}
