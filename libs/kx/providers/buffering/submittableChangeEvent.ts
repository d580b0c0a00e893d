import { GenericEvent } from '../events.ts';
import type { Edit } from './editBuffer.ts';

/** Contains all edits that can currently be submitted. */
export class BufferingDataProviderSubmittableChangeEvent<Row = unknown> extends GenericEvent<readonly Edit<Row>[]> {
  constructor(detail: readonly Edit<Row>[]) {
    super('submittableChange', { detail });
  }
}
