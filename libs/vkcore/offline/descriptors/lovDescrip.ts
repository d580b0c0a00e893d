import { decodeJSON } from '../../util/json.ts';
import { encodeJSON } from './json.ts';

/** A cached list of values. `data` is null if the list wasn't found. */
export class LOVDescrip {
  urlId = 0;
  timestamp = 0;
  data: unknown = null;

  getUrlId(): number {
    return this.urlId;
  }

  setUrlId(urlId: number): void {
    this.urlId = urlId;
  }

  getTimestamp(): number {
    return this.timestamp;
  }

  setTimestamp(timestamp: number): void {
    this.timestamp = timestamp;
  }

  getData(): unknown {
    return this.data;
  }

  setData(data: unknown): void {
    this.data = data;
  }

  dataAsString(): string {
    return encodeJSON(this.data);
  }

  dataFromString(text: string | null | undefined): void {
    this.data = decodeJSON(text);
  }

  toString(): string {
    return `UrlId: ${this.urlId}, Data: ${JSON.stringify(this.data)}`;
  }
}
