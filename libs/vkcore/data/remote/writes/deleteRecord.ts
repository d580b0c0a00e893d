import type { RequestHandler } from '../../../connection/requestHandler.ts';
import { Constants } from '../../../constants/index.ts';
import { MetadataProvider } from '../../../definition/metadataProvider.ts';
import { VKCoreError } from '../../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import { logged } from '../../../log/attempts.ts';
import { restChecked } from '../../../log/restResponseCheck.ts';
import { VKCoreLogger } from '../../../log/vkCoreLogger.ts';
import { Row } from '../../../model/row.ts';
import { UrlDefinition } from '../../../model/urlDefinition.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { DeletionConflictError } from '../../updaters/conflictError.ts';
import { findUnknownValues } from '../../updaters/processChangeObject.ts';
import { type IfMatchHeader, type RemoteDataUpdater, toIfMatchHeader } from '../../updaters/remoteDataUpdater.ts';
import { throwInvalidAnswer } from './answers.ts';
import { hasCode } from './failures.ts';
import { isRecordDeleted } from './presence.ts';
import { getRecordAction } from './recordLinks.ts';
import { ChangeNotAppliedError, type RecordReader, rejectWebPage } from './writtenRecord.ts';

/** Milliseconds by which two change times of the same save can differ. The server updates the time more than once. */
const sameWriteTolerance = 5000;

/**
 * Deletes the record on the server, unless another user has changed it and the company's conflict policy keeps it. With
 * `isUndo`, the user takes back a new record, and doesn't know the items that the server has added to it.
 */
export async function deleteRecord(
  row: Row,
  updater: RemoteDataUpdater,
  isUndo: boolean,
  timeStampName: string,
  handler: RequestHandler,
  reader: RecordReader,
): Promise<void> {
  const action = getRecordAction(row, 'delete');
  const condition = updater.etagHeader();
  const send = async (etag: IfMatchHeader | undefined) => {
    const url = new UrlDefinition(row.getDefinition(), action.getEndpoint());
    const answer = await handler.invokeAction(action, url, etag);
    rejectWebPage(answer?.data);
    // Other successful answers may come from a proxy, so check that the record is gone.
    if (answer?.status !== 204 && (await isRecordDeleted(row, handler)) === false) throw new ChangeNotAppliedError();
  };
  try {
    if (updater.isConditional() && !condition) await expectUnchanged(row, action.getEndpoint(), timeStampName, handler);
    await send(condition);
  } catch (error) {
    // Without a condition, this isn't a conflict. The server has another reason to refuse.
    if (!updater.isConditional() || !hasCode(error, VKCoreErrorCode.PRECONDITION_FAILED)) throw error;
    // The row may come from a list, which doesn't show all of the record.
    const provider = await MetadataProvider.getInstance();
    const shape = provider.findShape(row._getResourceName(), Constants.DETAIL_VIEW) ?? row.getDefinition();
    const server = await reader.refetchObject(new Row(shape, row.currentValues));
    const readTime = (name: string) => readAttribute(action.getEndpoint(), name, handler);
    const isUnchanged = isUndo && isSameWrite(await readTime('CreationDate'), await readTime(timeStampName));
    const { attributes, children } = shape.typeDefinition;
    const versions = { known: row.snapshots, server: server.currentValues };
    const type = { attributes, children: isUnchanged ? new Map() : children };
    const unknownValues = findUnknownValues(versions, type, row.getBaseEtag() === '');
    // The user's own changes also give the record a new ETag.
    const isCheckedByTime = !condition && Boolean(row.getSnapshot()?.[timeStampName]);
    if (!isCheckedByTime && Object.keys(unknownValues).length === 0) return send(toIfMatchHeader(server.getBaseEtag()));
    // Lists don't show all of a record. What the user has never seen may be unchanged, so it isn't reported.
    const newValues = Object.entries(unknownValues).filter(([name]) => row.snapshots.some((state) => name in state));
    row.setConflictValues({});
    const isLeftToUser = updater.id === 'RemoteUpdateConflictResolver';
    const policy = isLeftToUser ? 'Manual conflict' : 'ServerWins';
    const record = `Object type: ${row._getResourceName()} Key: ${row.getPrimaryKeyValue()}`;
    VKCoreLogger.getLogger().error(`Conflict on delete.  ${policy} policy in effect.  ${record}`);
    if (isLeftToUser) throw new DeletionConflictError(server, Object.fromEntries(newValues), error);
  }
}

/** Checks the time of the last change, for records without an ETag. */
async function expectUnchanged(row: Row, link: string, name: string, handler: RequestHandler): Promise<void> {
  const knownTime = row.getSnapshot()?.[name];
  const currentTime = knownTime ? await readAttribute(link, name, handler) : undefined;
  if (currentTime && isSameWrite(currentTime, knownTime)) return;
  throw new VKCoreError(
    VKCoreErrorCode.PRECONDITION_FAILED,
    'Changes made to remote object since it was last synced to client.  Delete failed.',
  );
}

const isSameWrite = (one: unknown, other: unknown) =>
  Math.abs(Date.parse(String(one)) - Date.parse(String(other))) < sameWriteTolerance;

const readAttribute = (link: string, name: string, handler: RequestHandler): Promise<unknown> =>
  logged('Exception fetching row for date comparison for delete operation: ', async () => {
    const { data } = await restChecked(() => handler.get(`${link}?onlyData=true&fields=${name}`))();
    return isObject(data) && name in data ? data[name] : throwInvalidAnswer(`its record has no ${name}`);
  });
