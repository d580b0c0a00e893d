import type { RequestHandler } from '../../../connection/requestHandler.ts';
import { VKCoreError } from '../../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import type { Action } from '../../../model/action.ts';
import type { Row } from '../../../model/row.ts';
import { UrlDefinition } from '../../../model/urlDefinition.ts';
import type { ChangeTree } from '../../../util/changes.ts';
import type { RecordValues } from '../../../util/values.ts';
import type { RemoteDataUpdater } from '../../updaters/remoteDataUpdater.ts';
import { hasCode } from './failures.ts';
import { createPayload } from './payload.ts';
import { toPayloadText } from './payloadText.ts';
import { getRecordAction } from './recordLinks.ts';
import { applyServerValues } from './serverState.ts';
import { type RecordReader, readWritten } from './writtenRecord.ts';

/**
 * Sends changes to a record's own attributes, and updates the row with the server's values. With `mayBeReceived`, first
 * looks for the changes on the server.
 */
export async function updateRecord(
  row: Row,
  changes: ChangeTree,
  updater: RemoteDataUpdater,
  handler: RequestHandler,
  reader: RecordReader,
  mayBeReceived: boolean,
): Promise<void> {
  const action = getRecordAction(row, 'update');
  const url = toRequest(row, action, await createPayload(row, changes, false));
  const condition = mayBeReceived ? undefined : updater.etagHeader();
  try {
    // Without an ETag, the records are compared instead, as after a conflict. This also finds an earlier attempt.
    if (url && updater.isConditional() && !condition)
      throw new VKCoreError(VKCoreErrorCode.PRECONDITION_FAILED, 'No ETag');
    const answer = url && (await handler.invokeAction(action, url, condition));
    if (url) applyServerValues(row, await readWritten(answer?.data, row, changes, reader));
  } catch (error) {
    // Without a condition, this isn't a conflict. The server has another reason to refuse.
    if (!updater.isConditional() || !hasCode(error, VKCoreErrorCode.PRECONDITION_FAILED)) throw error;
    await sendAgain(row, action, updater, handler);
  }
  row.setConflictValues(updater.getConflicts()?.getServerValues() ?? null);
}

/** Returns undefined if there is nothing to write. */
function toRequest(row: Row, action: Action, payload: RecordValues): UrlDefinition | undefined {
  const shape = row.getDefinition();
  const text = toPayloadText(payload, shape.typeDefinition);
  return Object.keys(payload).length > 0 ? new UrlDefinition(shape, action.getEndpoint(), text) : undefined;
}

/**
 * Sends the changes again after another user has changed the record, as far as the company's conflict policy allows. If
 * the record changes again in the meantime, compares and sends them once more.
 */
async function sendAgain(
  row: Row,
  action: Action,
  updater: RemoteDataUpdater,
  handler: RequestHandler,
  triesLeft = 3,
): Promise<void> {
  const remainingChanges = await updater.resolveChanges();
  const remote = updater.getRemoteRow() ?? row;
  const url = toRequest(row, action, await createPayload(row, remainingChanges, false));
  try {
    const saved = url && (await updater.processUpdate(row, action, url.getPayload(), url, handler, triesLeft));
    applyServerValues(row, remote.currentValues);
    if (saved) applyServerValues(row, saved.currentValues);
  } catch (error) {
    if (!hasCode(error, VKCoreErrorCode.PRECONDITION_FAILED)) throw error;
    await sendAgain(row, action, updater, handler, triesLeft - 1);
  }
}
