/*
 * Wraps the creation of one record as a single batch operation: `createParts` builds it,
 * `onCreated` stores the record from the server's answer, and `finish` turns that into a row, so
 * `finish` must run after the batch.
 */
import type { Row } from '../../../model/row.ts';
import type { ChangeTree } from '../../../util/changes.ts';
import type { RecordValues } from '../../../util/values.ts';
import type { BatchedWrite } from './batchedWrites.ts';
import { readCreated } from './createdRow.ts';
import { createPayloadWithItems } from './payload.ts';
import { getAction } from './recordLinks.ts';
import type { RecordReader } from './writtenRecord.ts';

/** Creates a record as part of a batch. */
export function createInBatch(row: Row, changes: ChangeTree, reader: RecordReader): BatchedWrite {
  // Stays undefined if the batch's answer has no usable record. `finish` then gives back the
  // original row.
  let answer: RecordValues | undefined;
  return {
    async createParts() {
      const { typeDefinition: type } = row.getDefinition();
      const payload = await createPayloadWithItems(row, changes);
      const onCreated = (record: RecordValues) => {
        answer = record;
      };
      return [{ operation: 'create', url: getAction(type, 'create', false).getEndpoint(), payload, type, onCreated }];
    },
    finish: () => readCreated(row, changes, answer, reader),
  };
}
