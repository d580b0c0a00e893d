import type { RecordValues } from '../../util/values.ts';
import { withAccessors } from './accessors.ts';
import { decodeValues, encodeJSON, listFields } from './json.ts';

class RecordFields {
  /** A resource name, or "resource.collection" for an item of a child collection. */
  objectType = '';
  primaryKey = '';
  parentKey: string | null = null;
  timestamp = 0;
  payload: RecordValues | null = null;
  etag: string | null = null;
  /** Stays the same when the record's key changes. 0 if unknown. */
  objectId = 0;
  /** "y" if the whole record is stored, "n" if only parts of it are. */
  hasCanonical: string | null = null;
  /** True while the device knows the record only from lists and searches, and has neither read nor saved it itself. */
  isOnlyListed = false;
  count = 0;
  lastAccessed = 0;
  score = 0;
  transientData: RecordValues | null = null;
  isFavourite: string | null = null;
  /** True when the cache didn't have the record before it was stored. */
  isNew = false;
  elasticPayload: RecordValues | null = null;
  /** Set while the result of a save is being stored. See `Row.savedValues`. */
  savedValues: RecordValues = {};

  getPayload(): RecordValues {
    return this.payload ?? {};
  }
}

/** A cached record. Type and key are empty if the record wasn't found. */
export class ObjectDescrip extends withAccessors(RecordFields) {
  getFavouriteFlag(): boolean {
    return this.isFavourite === 'y';
  }

  transientAsString(): string {
    return encodeJSON(this.transientData);
  }

  transientFromString(text: string | null | undefined): void {
    this.transientData = decodeValues(text);
  }

  getElasticPlayLoadAsString(): string {
    return encodeJSON(this.elasticPayload);
  }

  setElasticPayloadFromString(text: string | null | undefined): void {
    this.elasticPayload = decodeValues(text);
  }

  override toString(): string {
    const { objectType, primaryKey, timestamp, etag, objectId, hasCanonical, count, lastAccessed, score } = this;
    const plain = { objectType, primaryKey, timestamp, etag, objectId, hasCanonical, count, lastAccessed, score };
    const structured = {
      transientData: this.transientAsString(),
      payload: this.payloadAsString(),
      'elasticPayload ': this.getElasticPlayLoadAsString(),
    };
    return listFields({ ...plain, ...structured });
  }
}
