import type { RecordValues } from '../../util/values.ts';
import { withGetters } from './accessors.ts';
import { decodeValues, encodeJSON, listFields } from './json.ts';

class QueryFields {
  queryId: string | number = 0;
  query: RecordValues | null = {};
  data: RecordValues | null = { Rows: [] };
  type = '';
  timestamp = 0;

  getQuery(): RecordValues {
    return this.query ?? {};
  }

  getData(): RecordValues {
    return this.data ?? {};
  }
}

/** Cached answer to a query of the report service. */
export class BIQueryRecord extends withGetters(QueryFields) {
  dataAsString(): string {
    return encodeJSON(this.data);
  }

  dataFromString(text: string | null | undefined): void {
    this.data = decodeValues(text);
  }

  queryAsString(): string {
    return encodeJSON(this.query);
  }

  queryFromString(text: string | null | undefined): void {
    this.query = decodeValues(text);
  }

  override toString(): string {
    const { queryId, type, timestamp } = this;
    return listFields({ queryId, type, timestamp, query: this.queryAsString(), data: this.dataAsString() });
  }
}
