/** Position of a record in a cached answer. */
export class RecordDescrip {
  urlId = 0;
  /** Starts at 1. */
  seqNo = 0;
  primaryKey = '';
  objectType = '';

  getUrlId(): number {
    return this.urlId;
  }

  getSeqNo(): number {
    return this.seqNo;
  }

  getPrimaryKey(): string {
    return this.primaryKey;
  }

  getObjectType(): string {
    return this.objectType;
  }
}
