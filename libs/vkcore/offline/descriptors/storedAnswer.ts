/** A cached answer that isn't a page of records. */
export class StoredAnswer {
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
}
