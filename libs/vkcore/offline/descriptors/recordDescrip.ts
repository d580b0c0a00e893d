import { withAccessors } from './accessors.ts';

class RecordFields {
  urlId = 0;
  /** Starts at 1. */
  seqNo = 0;
  primaryKey = '';
  objectType = '';
}

/** Position of a record in a cached answer. */
export class RecordDescrip extends withAccessors(RecordFields) {}
