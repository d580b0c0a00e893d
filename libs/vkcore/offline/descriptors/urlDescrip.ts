import { TimedDescrip } from './timedDescrip.ts';

/** A request with a cached answer. The URL is empty if the request wasn't found. */
export class UrlDescrip extends TimedDescrip {
  id = 0;
  url = '';
  hasMore = false;
  objectType = '';
  aggregations: unknown = null;

  getId(): number {
    return this.id;
  }

  getUrl(): string {
    return this.url;
  }

  getHasMore(): boolean {
    return this.hasMore;
  }

  getObjectType(): string {
    return this.objectType;
  }

  getAggregations(): unknown {
    return this.aggregations;
  }
}
