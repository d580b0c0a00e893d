/*
 * Declares the fields of a cached query, with JSON conversion from withAccessors and a text form.
 */
import type { RecordValues } from '../../util/values.ts';
import { withAccessors } from './accessors.ts';
import { listFields } from './json.ts';

class QueryFields {
  queryId: string | number = 0;
  query: RecordValues | null = {};
  data: RecordValues | null = { Rows: [] };
  type = '';
  timestamp = 0;

  /**
   * withAccessors only fills in missing getters, so this one stays and turns null into {}.
   * queryAsString reads the field itself.
   */
  getQuery(): RecordValues {
    return this.query ?? {};
  }

  getData(): RecordValues {
    return this.data ?? {};
  }
}

/** Cached answer to a query of the report service. */
export class BIQueryRecord extends withAccessors(QueryFields) {
  override toString(): string {
    const { queryId, type, timestamp } = this;
    return listFields({ queryId, type, timestamp, query: this.queryAsString(), data: this.dataAsString() });
  }
}
