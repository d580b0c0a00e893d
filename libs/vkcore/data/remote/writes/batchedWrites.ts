import type { RequestHandler } from '../../../connection/requestHandler.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import type { Row } from '../../../model/row.ts';
import { refuseAnswer } from './answers.ts';
import { type BatchPart, sendBatch } from './batch.ts';
import { hasCode } from './failures.ts';
import { RecordGoneError } from './presence.ts';

/** One record's share of a batch. */
export interface BatchedWrite {
  createParts(): Promise<readonly BatchPart[]>;
  /** Whether somebody has deleted the record. */
  isGone(): Promise<boolean>;
  /** Drops the changes of items that somebody has deleted. Returns whether there were any. */
  dropDeletedItems(): Promise<boolean>;
  /** The record after the batch. `isTold`: the answer says that its parts are done. */
  finish(isTold: boolean): Promise<Row>;
}

/** Sends the writes together, and returns their records. `row` is one of them. */
export async function sendTogether(
  handler: RequestHandler,
  row: Row,
  writes: readonly BatchedWrite[],
): Promise<readonly Row[]> {
  let isTold = true;
  try {
    const parts = (await Promise.all(writes.map((write) => write.createParts()))).flat();
    // Of a single record's changes the policy may have left nothing.
    if (parts.length > 0 || writes.length > 1) isTold = await sendBatch(handler, row, parts);
  } catch (error) {
    if (!hasCode(error, VKCoreErrorCode.NOT_FOUND)) throw error;
    // Callers take "not found" as the end of the record, but a single item of it is enough for this answer.
    if ((await Promise.all(writes.map((write) => write.isGone()))).includes(true)) throw new RecordGoneError(error);
    if ((await Promise.all(writes.map((write) => write.dropDeletedItems()))).includes(true)) {
      return sendTogether(handler, row, writes);
    }
    return refuseAnswer('all records are there', error);
  }
  return Promise.all(writes.map((write) => write.finish(isTold)));
}
