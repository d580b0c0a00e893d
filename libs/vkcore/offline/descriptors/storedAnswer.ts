import { withAccessors } from './accessors.ts';

class AnswerFields {
  urlId = 0;
  timestamp = 0;
  data: unknown = null;
}

/** A cached answer that isn't a page of records. */
export class StoredAnswer extends withAccessors(AnswerFields) {}
