import type { HttpMethod, HttpRequest, HttpResponse } from 'platform';
import { RestError } from '../errors/restError.ts';
import { RestResponse } from '../errors/restResponse.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';
import { pathOf } from '../usage/networkRecord.ts';
import { joinHeaders, type RequestHeaders } from './headers.ts';
import { RequestPayload } from './requestPayload.ts';
import { getServerTimeout, trackServer } from './silentServer.ts';

/**
 * Milliseconds without progress after which a request is given up, since most devices never give up by themselves. Must
 * be long: the last part of a file can take minutes in the device's own buffers, which report no progress.
 */
export const requestTimeout = new Hook(5 * 60_000);

/**
 * Milliseconds within which the server must begin to answer, while the user is waiting. Longer for slow servers, and
 * ignored for files. Undefined for no limit.
 */
export const answerTimeout = new Hook<number | undefined>(undefined);

/** Minimum length of a body that counts as a file. */
const fileLength = 100_000;

/** Wraps every request, from sending it until its answer arrives. */
export const aroundRequest = new Hook((send: () => Promise<HttpResponse>, _request: HttpRequest) => send());

/** Counts the unanswered requests of this runtime. */
export class OpenRequests {
  count = 0;
}

/** Counts the requests that the server may have received twice. */
export class RepeatedRequests {
  count = 0;
}

export interface Exchange extends Pick<HttpRequest, 'responseType' | 'redirect' | 'responseTimeout'> {
  /** Cancels the request. */
  readonly signal?: AbortSignal | undefined;
  readonly method?: string;
  readonly headers?: RequestHeaders | undefined;
  /** Text is sent unchanged, a `RequestPayload` as its payload, any other object as JSON. */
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

/** Logs no parameters, which can contain names of customers. */
function logFailure({ method, url }: HttpRequest, outcome: string): void {
  VKCoreLogger.getLogger().error(`${method} ${pathOf(url)} ${outcome}`);
}

/**
 * Sends a request. Rejects only if no answer arrives. Gives up when the device goes offline, since waiting on a
 * connection that has gone silent could take minutes.
 */
export async function exchange(
  url: string,
  { method, headers, body, signal, ...options }: Exchange,
): Promise<HttpResponse> {
  const data = encodeBody(body);
  const isFile = (typeof data === 'string' ? data.length : (data?.size ?? 0)) >= fileLength;
  const { current: minimumTimeout } = answerTimeout;
  const responseTimeout =
    isFile || minimumTimeout === undefined ? undefined : Math.max(minimumTimeout, getServerTimeout());
  const runtime = Runtime.current;
  const { http, network } = runtime.platform;
  const connectionLost = new AbortController();
  const request: HttpRequest = {
    ...(responseTimeout !== undefined && { responseTimeout }),
    ...options,
    url,
    method: methodNamed(method),
    signal: signal ? AbortSignal.any([signal, connectionLost.signal]) : connectionLost.signal,
    // Text bodies are JSON that the caller has already serialized.
    headers: joinHeaders(typeof data === 'string' ? { 'content-type': 'application/json' } : undefined, headers),
    timeout: requestTimeout.current,
    ...(data !== undefined && { data }),
  };
  const stopListening = network.onChange(({ online }) => {
    if (!online) connectionLost.abort();
  });
  const openRequests = runtime.get(OpenRequests);
  openRequests.count++;
  try {
    const answer = await trackServer(runtime, signal, () =>
      aroundRequest.current(() => http.request(request), request),
    );
    if (answer.mayBeRepeated) runtime.get(RepeatedRequests).count++;
    if (answer.status >= 400) logFailure(request, `was answered with status ${answer.status}`);
    return answer;
  } catch (error) {
    if (!request.signal?.aborted) logFailure(request, 'was not answered');
    throw error;
  } finally {
    openRequests.count--;
    stopListening();
  }
}

const isOk = (status: number) => status >= 200 && status < 300;

/** Servers send no status text over newer versions of HTTP. */
const statusTextOf = ({ status, statusText }: HttpResponse) => statusText || (isOk(status) ? 'OK' : 'ERROR');

/** Whether a text answer is invalid JSON, rather than a JSON string that was already parsed. */
function isInvalidJson(text: string, type = ''): boolean {
  if (!type.includes('json')) return true;
  if (!/^\s*[[{]/.test(text)) return false;
  try {
    JSON.parse(text);
    return false;
  } catch {
    return true;
  }
}

/**
 * Whether a text is a plain word. Some servers confirm a write with one, such as "OK". HTML pages and truncated JSON
 * don't count.
 */
const isWord = (text: string) => !/^\s*[[{]|</.test(text);

/** Whether a write was redirected to a sign-in page, which accepts no writes. The server hasn't processed the write. */
const wasRedirectedToSignIn = ({ isRedirected, status, headers }: HttpResponse) =>
  isRedirected && (status === 404 || status === 405 || /^text\/html\b/i.test(headers['content-type'] ?? ''));

/** Returns the answer of a server whose session has ended. */
export const createUnauthorizedResponse = () => new RestResponse(false, 401, 'Unauthorized', undefined, {});

class InvalidJsonError extends Error {}

/**
 * Whether a request has failed because its answer is malformed JSON. Other pages, such as a hotel's sign-in page, don't
 * count.
 */
export const isMalformed = (error: unknown): boolean =>
  error instanceof RestError && error.child instanceof InvalidJsonError;

/**
 * Throws if a successful answer isn't JSON: callers would take a sign-in page for an empty list. The answer to a write
 * may be a single word.
 */
export function handleFetchData(answer: HttpResponse, isWrite = false): RestResponse {
  if (isWrite && wasRedirectedToSignIn(answer)) return createUnauthorizedResponse();
  const { status, headers, data } = answer;
  const ok = isOk(status);
  const isText = ok && typeof data === 'string' && data !== '';
  if (isText && isInvalidJson(data, headers['content-type']) && !(isWrite && isWord(data))) {
    const isMeantAsJson = headers['content-type']?.includes('json');
    throw new (isMeantAsJson ? InvalidJsonError : Error)('The answer is no JSON document');
  }
  return new RestResponse(ok, status, statusTextOf(answer), data === '' ? undefined : data, headers);
}

/**
 * Returns the binary content as data. The content of an error response is returned as text, so that callers can read
 * it.
 */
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
