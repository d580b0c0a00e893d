import { GenericEvent } from '../events.ts';
import type { Edit } from './editBuffer.ts';

/** Carries all edits that can be submitted now. */
export class BufferingDataProviderSubmittableChangeEvent<Row = unknown> extends GenericEvent<readonly Edit<Row>[]> {
  constructor(detail: readonly Edit<Row>[]) {
    super('submittableChange', { detail });
  }
}
