/** Distinguishes an answer of the device from one of the server. */
export const EXPIRATION = 'x-corvane-zolrq-cache-expiration-date';
/** An answer made up from stored data has no URL of its own. */
export const RESPONSE_URL = 'x-corvane-zolrq-response-url';

const replays = new WeakSet<Request>();

/** The mark stays with this object: a copy of the request has none. */
export function markReplayRequest(request: Request, isReplay: boolean): void {
  if (isReplay) replays.add(request);
  else replays.delete(request);
}

export const isReplayRequest = (request: Request): boolean => replays.has(request);

export const isCachedResponse = ({ headers }: Response): boolean =>
  headers.has(EXPIRATION) || headers.has(RESPONSE_URL);

export const withoutQuery = (url: string): string => url.replace(/[?#].*$/s, '');

/** Requests for one address belong together, whatever they ask of it. */
export const buildEndpointKey = ({ url }: Pick<Request, 'url'>): string => withoutQuery(url);
