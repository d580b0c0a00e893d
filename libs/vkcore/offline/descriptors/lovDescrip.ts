import { decodeJSON } from '../../util/json.ts';
import { encodeJSON } from './json.ts';
import { StoredAnswer } from './storedAnswer.ts';

/** A cached list of values. `data` is null if the list wasn't found. */
export class LOVDescrip extends StoredAnswer {
  dataAsString(): string {
    return encodeJSON(this.data);
  }

  dataFromString(text: string | null | undefined): void {
    this.data = decodeJSON(text);
  }

  override toString(): string {
    return `UrlId: ${this.urlId}, Data: ${JSON.stringify(this.data)}`;
  }
}
