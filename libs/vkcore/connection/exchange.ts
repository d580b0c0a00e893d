import type { HttpMethod, HttpRequest, HttpResponse } from 'platform';
import { RestResponse } from '../errors/restResponse.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';
import { joinHeaders, type RequestHeaders } from './headers.ts';
import { RequestPayload } from './requestPayload.ts';
import { getServerTimeout, listen } from './silentServer.ts';

/**
 * Milliseconds after which a request is given up that stands still: most devices never do so by themselves. The last part of
 * a file can take minutes after it has left for the device's own buffers, which tell nothing.
 */
export const requestTimeout = new Hook(5 * 60_000);

/** The same until an answer begins, where the user waits for it. It's longer for slow servers, and doesn't hold for files. */
export const answerTimeout = new Hook<number | undefined>(undefined);

/** From this length on, a body counts as a file. */
const fileLength = 100_000;

/** Sees every request leave and its answer come. */
export const aroundRequest = new Hook((send: () => Promise<HttpResponse>, _request: HttpRequest) => send());

/** The requests of this run of the app that wait for an answer. */
export class OpenRequests {
  count = 0;
}

export interface Exchange extends Pick<HttpRequest, 'responseType' | 'redirect' | 'patience'> {
  /** Cancels the request. */
  readonly signal?: AbortSignal | undefined;
  readonly method?: string;
  readonly headers?: RequestHeaders | undefined;
  /** A text goes as it is, a `RequestPayload` as what it holds, any other object as JSON. */
  readonly body?: unknown;
}

const methods: readonly HttpMethod[] = ['GET', 'POST', 'PUT', 'PATCH', 'DELETE', 'HEAD'];

function methodNamed(name = 'GET'): HttpMethod {
  const method = methods.find((known) => known === name.toUpperCase());
  if (!method) throw new Error(`There is no request method "${name}"`);
  return method;
}

export function encodeBody(body: unknown): string | Blob | undefined {
  if (body instanceof RequestPayload) return encodeBody(body.getPayload());
  if (body === undefined || body === null) return undefined;
  return typeof body === 'string' || body instanceof Blob ? body : JSON.stringify(body);
}

/**
 * Sends a request. Fails only when no answer comes. Nobody waits for one once the device is offline: on a line that has
 * merely gone silent, that could take minutes.
 */
export async function exchange(
  url: string,
  { method, headers, body, signal, ...options }: Exchange,
): Promise<HttpResponse> {
  const data = encodeBody(body);
  const isFile = (typeof data === 'string' ? data.length : (data?.size ?? 0)) >= fileLength;
  const { current: shortest } = answerTimeout;
  const patience = isFile || shortest === undefined ? undefined : Math.max(shortest, getServerTimeout());
  const runtime = Runtime.current;
  const { http, network } = runtime.platform;
  const lost = new AbortController();
  const request: HttpRequest = {
    ...(patience !== undefined && { patience }),
    ...options,
    url,
    method: methodNamed(method),
    signal: signal ? AbortSignal.any([signal, lost.signal]) : lost.signal,
    // Texts are documents too that somebody has put into their order before.
    headers: joinHeaders(typeof data === 'string' ? { 'content-type': 'application/json' } : undefined, headers),
    timeout: requestTimeout.current,
    ...(data !== undefined && { data }),
  };
  const stopListening = network.onChange(({ online }) => {
    if (!online) lost.abort();
  });
  const open = runtime.get(OpenRequests);
  open.count++;
  try {
    return await listen(runtime, signal, () => aroundRequest.current(() => http.request(request), request));
  } finally {
    open.count--;
    stopListening();
  }
}

const isOk = (status: number) => status >= 200 && status < 300;

/** Over newer lines servers send no status text. */
const statusTextOf = ({ status, statusText }: HttpResponse) => statusText || (isOk(status) ? 'OK' : 'ERROR');

/** Whether a text that arrived is no JSON document, rather than a document that is a text. */
function isUnparsed(text: string, type = ''): boolean {
  if (!type.includes('json')) return true;
  if (!/^\s*[[{]/.test(text)) return false;
  try {
    JSON.parse(text);
    return false;
  } catch {
    return true;
  }
}

/** Some servers confirm a write with a word such as "OK". A page or a document that was cut off is none. */
const isWord = (text: string) => !/^\s*[[{]|</.test(text);

/** Whether a write was led to a page for signing in, which takes none. The write itself was not looked at. */
const wasLedAway = ({ isRedirected, status, headers }: HttpResponse) =>
  isRedirected && (status === 404 || status === 405 || /^text\/html\b/i.test(headers['content-type'] ?? ''));

/** What a server says whose session has ended. */
export const askedToSignIn = () => new RestResponse(false, 401, 'Unauthorized', undefined, {});

/**
 * Throws when a good answer is no JSON document: callers would take a sign-in page for an empty list. What answers a write
 * may be a mere word.
 */
export function handleFetchData(answer: HttpResponse, isWrite = false): RestResponse {
  if (isWrite && wasLedAway(answer)) return askedToSignIn();
  const { status, headers, data } = answer;
  const ok = isOk(status);
  const isText = ok && typeof data === 'string' && data !== '';
  if (isText && isUnparsed(data, headers['content-type']) && !(isWrite && isWord(data))) {
    throw new Error('The answer is no JSON document');
  }
  return new RestResponse(ok, status, statusTextOf(answer), data === '' ? undefined : data, headers);
}

/** With the binary content as data. What a failed answer says stays readable. */
export async function handleBlobResponse(answer: HttpResponse): Promise<RestResponse> {
  const { status, headers, data } = answer;
  const ok = isOk(status);
  return new RestResponse(
    ok,
    status,
    statusTextOf(answer),
    !ok && data instanceof Blob ? await data.text() : data,
    headers,
  );
}
