/** Records that are related to a record through a third one. */
export class ManyToManyRelDescrip {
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
    return this.data ? String(this.data) : '';
  }

  dataFromString(_text: string): void {
    this.data = null;
  }
}
