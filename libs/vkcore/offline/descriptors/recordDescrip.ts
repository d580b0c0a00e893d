/** The place of one record in a kept answer. */
export class RecordDescrip {
  urlId = 0;
  /** Counts from 1. */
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
