import { withAccessors } from './accessors.ts';

class UrlFields {
  id = 0;
  timestamp = 0;
  url = '';
  hasMore = false;
  objectType = '';
  aggregations: unknown = null;
}

/** A request with a cached answer. The URL is empty if the request wasn't found. */
export class UrlDescrip extends withAccessors(UrlFields) {}
