import type { Row } from '../../../model/row.ts';
import type { ChangeTree } from '../../../util/changes.ts';
import type { RecordValues } from '../../../util/values.ts';
import type { BatchPart } from './batch.ts';
import type { BatchedWrite } from './batchedWrites.ts';
import { readCreated } from './createdRow.ts';
import { createPayloadWithItems } from './payload.ts';
import { getAction } from './recordLinks.ts';
import type { RecordReader } from './writtenRecord.ts';

/** Creates a record as part of a batch. */
export class BatchedCreate implements BatchedWrite {
  #answer: RecordValues | undefined;

  constructor(
    private readonly row: Row,
    private readonly changes: ChangeTree,
    private readonly reader: RecordReader,
  ) {}

  async createParts(): Promise<readonly BatchPart[]> {
    const { typeDefinition: type } = this.row.getDefinition();
    const payload = await createPayloadWithItems(this.row, this.changes);
    const onCreated = (record: RecordValues) => {
      this.#answer = record;
    };
    return [{ operation: 'create', url: getAction(type, 'create', false).getEndpoint(), payload, type, onCreated }];
  }

  async finish(): Promise<Row> {
    return readCreated(this.row, this.changes, this.#answer, this.reader);
  }
}
