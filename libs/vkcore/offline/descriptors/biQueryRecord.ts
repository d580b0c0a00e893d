import type { RecordValues } from '../../util/values.ts';
import { decodeValues, encodeJSON, listFields } from './json.ts';

/** Cached answer to a query of the report service. */
export class BIQueryRecord {
  queryId: string | number = 0;
  query: RecordValues | null = {};
  data: RecordValues | null = { Rows: [] };
  type = '';
  timestamp = 0;

  getQueryId(): string | number {
    return this.queryId;
  }

  getType(): string {
    return this.type;
  }

  getTimestamp(): number {
    return this.timestamp;
  }

  getQuery(): RecordValues {
    return this.query ?? {};
  }

  getData(): RecordValues {
    return this.data ?? {};
  }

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

  toString(): string {
    const { queryId, type, timestamp } = this;
    return listFields({ queryId, type, timestamp, query: this.queryAsString(), data: this.dataAsString() });
  }
}
