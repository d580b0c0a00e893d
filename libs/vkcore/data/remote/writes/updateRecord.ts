import type { RequestHandler } from '../../../connection/requestHandler.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import type { Action } from '../../../model/action.ts';
import type { Row } from '../../../model/row.ts';
import { UrlDefinition } from '../../../model/urlDefinition.ts';
import type { ChangeTree } from '../../../util/changes.ts';
import type { RecordValues } from '../../../util/values.ts';
import { ConflictSet } from '../../updaters/conflicts.ts';
import { processChangeObject } from '../../updaters/processChangeObject.ts';
import type { RemoteDataUpdater } from '../../updaters/remoteDataUpdater.ts';
import type { RecordReader } from '../../updaters/remoteUpdateConflictResolver.ts';
import { expectRecord, refuseAnswer } from './answers.ts';
import { hasCode } from './failures.ts';
import { createPayload } from './payload.ts';
import { toPayloadText } from './payloadText.ts';
import { getRecordAction } from './recordLinks.ts';
import { takeOver } from './serverState.ts';

/** Sends changes of a record's own attributes, and leaves the row with what the server has then. */
export async function updateRecord(
  row: Row,
  changes: ChangeTree,
  updater: RemoteDataUpdater,
  handler: RequestHandler,
  reader: RecordReader,
): Promise<void> {
  const action = getRecordAction(row, 'update');
  const url = toRequest(row, action, await createPayload(row, changes, false));
  const condition = updater.etagHeader();
  try {
    const answer = url && (await handler.invokeAction(action, url, condition));
    if (url) {
      const record = answer?.data ?? (await readChanged(row, changes, reader));
      takeOver(row, expectRecord(record, row.getDefinition().primaryKey, row.getPrimaryKeyValue()));
    }
  } catch (error) {
    // Without a condition it is no conflict: the server refuses for a reason of its own.
    if (!condition || !hasCode(error, VKCoreErrorCode.PRECONDITION_FAILED)) throw error;
    await sendAgain(row, action, updater, handler);
  }
  row.setConflictValues(updater.getConflicts()?.getServerValues() ?? null);
}

/** For an answer without content. It may be somebody else's in the server's place: then the record is as it was before. */
async function readChanged(row: Row, changes: ChangeTree, reader: RecordReader): Promise<RecordValues> {
  const server = (await reader.refetchObject(row)).getCurrentValues();
  const told = Object.fromEntries(Object.entries(changes).filter(([name]) => name in server));
  const versions = { base: row.getSnapshot() ?? {}, server };
  const left = processChangeObject(told, versions, row.getDefinition().typeDefinition, new ConflictSet('', '', told));
  return Object.keys(left).length === 0 ? server : refuseAnswer('the record has not changed');
}

/** Undefined when there is nothing to write. */
function toRequest(row: Row, action: Action, payload: RecordValues): UrlDefinition | undefined {
  const shape = row.getDefinition();
  const text = toPayloadText(payload, shape.typeDefinition);
  return Object.keys(payload).length > 0 ? new UrlDefinition(shape, action.getEndpoint(), text) : undefined;
}

/** Sends what the company's policy leaves of the changes, now that somebody else has changed the record. */
async function sendAgain(row: Row, action: Action, updater: RemoteDataUpdater, handler: RequestHandler): Promise<void> {
  const left = await updater.resolveChanges();
  const remote = updater.getRemoteRow() ?? row;
  const url = toRequest(row, action, await createPayload(remote, left, false));
  const saved = url && (await updater.processUpdate(row, action, url.getPayload(), url, handler));
  takeOver(row, remote.getCurrentValues());
  if (saved) takeOver(row, saved.getCurrentValues());
}
