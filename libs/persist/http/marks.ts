/** Header of responses that come from the device instead of the server. */
export const CACHED_RESPONSE = 'x-corvane-zolrq-cache-expiration-date';
/** Header with the URL of a response that was created from stored data. Such a response has no `url` of its own. */
export const RESPONSE_URL = 'x-corvane-zolrq-response-url';

const replays = new WeakSet<Request>();

/** Marks only this object. Copies of the request aren't marked. */
export function markReplayRequest(request: Request, isReplay: boolean): void {
  if (isReplay) replays.add(request);
  else replays.delete(request);
}

export const isReplayRequest = (request: Request): boolean => replays.has(request);

export const isCachedResponse = ({ headers }: Response): boolean =>
  headers.has(CACHED_RESPONSE) || headers.has(RESPONSE_URL);

export const withoutQuery = (url: string): string => url.replace(/[?#].*$/s, '');

/** Servers never see the part after "#", so URLs that differ only in that part are the same. */
export const withoutFragment = (url: string): string => url.replace(/#.*$/s, '');

/** Requests to the same URL belong together, whatever their query. */
export const buildEndpointKey = ({ url }: Pick<Request, 'url'>): string => withoutQuery(url);
