import { TimedDescrip } from './timedDescrip.ts';

/** A cached answer that isn't a page of records. */
export class StoredAnswer extends TimedDescrip {
  urlId = 0;
  data: unknown = null;

  getUrlId(): number {
    return this.urlId;
  }

  setUrlId(urlId: number): void {
    this.urlId = urlId;
  }

  getData(): unknown {
    return this.data;
  }

  setData(data: unknown): void {
    this.data = data;
  }
}
