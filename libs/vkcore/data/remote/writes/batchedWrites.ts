import type { RequestHandler } from '../../../connection/requestHandler.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import type { Row } from '../../../model/row.ts';
import { throwInvalidAnswer } from './answers.ts';
import { type BatchPart, sendBatch } from './batch.ts';
import { hasCode } from './failures.ts';
import { RecordDeletedError } from './presence.ts';

/** The write of one record in a batch. */
export interface BatchedWrite {
  /** With `isConditional`, the server should refuse the batch if another user has changed the record or an item. */
  createParts(isConditional: boolean): Promise<readonly BatchPart[]>;
  /** Whether another user has deleted the record. Missing for new records, like `dropDeletedItems`. */
  isGone?(): Promise<boolean>;
  /** Lets `createParts` compare the changes with the server's record again. Returns whether that is possible. */
  compareAgain?(): boolean;
  /** Drops the changes to items that another user has deleted. Returns whether there were any. */
  dropDeletedItems?(): Promise<boolean>;
  /** Returns the record after the batch. `isReturned` is true if the server's answer has a result for each operation. */
  finish(isReturned: boolean): Promise<Row>;
}

/** Sends the writes in one batch, and returns their records. `row` is one of them. */
export async function sendTogether(
  handler: RequestHandler,
  row: Row,
  writes: readonly BatchedWrite[],
  triesLeft = 3,
): Promise<readonly Row[]> {
  let isReturned = true;
  try {
    // The last try has no condition, for servers whose items never match it.
    const parts = (await Promise.all(writes.map((write) => write.createParts(triesLeft > 0)))).flat();
    // For a single record, the conflict policy may have left no changes to send.
    if (parts.length > 0 || writes.length > 1) isReturned = await sendBatch(handler, row, parts);
  } catch (error) {
    const isOutdated = triesLeft > 0 && hasCode(error, VKCoreErrorCode.PRECONDITION_FAILED);
    if (isOutdated && writes.map((write) => write.compareAgain?.()).includes(true))
      return sendTogether(handler, row, writes, triesLeft - 1);
    if (!hasCode(error, VKCoreErrorCode.NOT_FOUND)) throw error;
    // For callers, "not found" means that the record was deleted. But the server also returns it if only a child item
    // is missing.
    if ((await Promise.all(writes.map((write) => write.isGone?.()))).includes(true))
      throw new RecordDeletedError(error);
    if ((await Promise.all(writes.map((write) => write.dropDeletedItems?.()))).includes(true)) {
      return sendTogether(handler, row, writes, triesLeft);
    }
    return throwInvalidAnswer('all records still exist', error);
  }
  return Promise.all(writes.map((write) => write.finish(isReturned)));
}
