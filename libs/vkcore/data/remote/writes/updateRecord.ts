import type { RequestHandler } from '../../../connection/requestHandler.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import type { Action } from '../../../model/action.ts';
import type { Row } from '../../../model/row.ts';
import { UrlDefinition } from '../../../model/urlDefinition.ts';
import type { ChangeTree } from '../../../util/changes.ts';
import type { RemoteDataUpdater } from '../../updaters/remoteDataUpdater.ts';
import { hasCode } from './failures.ts';
import { createPayload } from './payload.ts';
import { toPayloadText } from './payloadText.ts';
import { getRecordAction, getSelfLink } from './recordLinks.ts';
import { isRecord, takeOver } from './serverState.ts';

/** Sends changes of a record's own attributes, and leaves the row with what the server has then. */
export async function updateRecord(
  row: Row,
  changes: ChangeTree,
  updater: RemoteDataUpdater,
  handler: RequestHandler,
): Promise<void> {
  const { typeDefinition } = row.getDefinition();
  const [action, link] = [getRecordAction(row, 'update'), getSelfLink(row)];
  const payload = await createPayload(row, changes, false);
  if (Object.keys(payload).length === 0) return;
  const condition = updater.etagHeader();
  try {
    const url = new UrlDefinition(row.getDefinition(), link, toPayloadText(payload, typeDefinition));
    const answer = await handler.invokeAction(action, url, condition);
    if (isRecord(answer?.data)) takeOver(row, answer.data);
  } catch (error) {
    // Without a condition it is no conflict: the server refuses for a reason of its own.
    if (!condition || !hasCode(error, VKCoreErrorCode.PRECONDITION_FAILED)) throw error;
    await sendAgain(row, action, updater, handler);
  }
  row.setConflictValues(updater.getConflicts()?.getServerValues() ?? null);
}

/** Sends what the company's policy leaves of the changes, now that somebody else has changed the record. */
async function sendAgain(row: Row, action: Action, updater: RemoteDataUpdater, handler: RequestHandler): Promise<void> {
  const left = await updater.resolveChanges();
  const remote = updater.getRemoteRow() ?? row;
  const payload = await createPayload(remote, left, false);
  let result = remote;
  if (Object.keys(payload).length > 0) {
    const shape = row.getDefinition();
    const text = toPayloadText(payload, shape.typeDefinition);
    const url = new UrlDefinition(shape, action.getEndpoint(), text);
    result = await updater.processUpdate(row, action, text, url, handler);
  }
  takeOver(row, remote.getCurrentValues());
  takeOver(row, result.getCurrentValues());
}
