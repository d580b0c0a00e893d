/** A request with a cached answer. The URL is empty if the request wasn't found. */
export class UrlDescrip {
  id = 0;
  url = '';
  timestamp = 0;
  hasMore = false;
  objectType = '';
  aggregations: unknown = null;

  getId(): number {
    return this.id;
  }

  getUrl(): string {
    return this.url;
  }

  getTimestamp(): number {
    return this.timestamp;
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
