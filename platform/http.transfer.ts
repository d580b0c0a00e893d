/*
 * Carries out one HTTP request with `fetch` and turns what comes back into an `HttpResponse`.
 * Address, headers and body are built first, then sent, and the answer's body is read by the
 * requested type. The caller's signal, the total limit and the limit until the answer begins are
 * joined into one signal; which of them fired decides the `HttpError` code when something throws.
 */
import { parseExactly } from './exactJson.ts';
import { HttpError, type HttpRequest, type HttpResponse, type HttpResponseType } from './http.ts';

type Send = (url: string, init: RequestInit) => Promise<Response>;

/** The address with the parameters behind those that it has. */
function addressOf({ url, params = {} }: HttpRequest): string {
  const added = Object.entries(params).map(
    ([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(value)}`,
  );
  if (added.length === 0) return url;
  // Parameters behind a fragment would not be sent, so it is cut off: `/a?x=1#top` with `limit=5`
  // becomes `/a?x=1&limit=5`.
  const [address = ''] = url.split('#', 1);
  const join = !address.includes('?') ? '?' : /[?&]$/.test(address) ? '' : '&';
  return address + join + added.join('&');
}

export interface Body {
  readonly body: BodyInit;
  /** Set where `fetch` would not find the right one by itself. */
  readonly type?: string;
}

export function bodyOf(data: unknown): Body {
  if (typeof data === 'string' || data instanceof Blob || data instanceof ArrayBuffer || data instanceof FormData) {
    return { body: data };
  }
  if (data instanceof Uint8Array) return { body: new Uint8Array(data) };
  return { body: JSON.stringify(data), type: 'application/json' };
}

async function read(response: Response, type: HttpResponseType): Promise<unknown> {
  if (type === 'blob') return response.blob();
  if (type === 'arraybuffer') return response.arrayBuffer();
  const text = await response.text();
  if (type === 'text') return text;
  try {
    return parseExactly(text);
  } catch {
    // An empty body, as with status 204, ends up here too: it doesn't parse and comes back as ''.
    return text;
  }
}

/** One request and its answer by `fetch`, or by what stands in for it. */
export async function transfer(request: HttpRequest, send: Send = fetch): Promise<HttpResponse> {
  const { method = 'GET', data, responseType = 'json', redirect = 'follow', signal } = request;
  const deadline = request.timeout ? AbortSignal.timeout(request.timeout) : undefined;
  const silence = new AbortController();
  const timer = request.patience ? setTimeout(() => silence.abort(), request.patience) : undefined;
  try {
    const headers = new Headers(request.headers);
    const init: RequestInit = {
      method,
      headers,
      redirect,
      // Browsers keep answers by their address alone: the next user would get what was meant for the one before.
      cache: 'no-store',
      signal: AbortSignal.any([signal, deadline, silence.signal].filter((end) => end !== undefined)),
    };
    if (data !== undefined) {
      const { body, type } = bodyOf(data);
      init.body = body;
      // `init` holds this same `Headers` object, so a type set now is still sent. One given by the
      // caller wins.
      if (type && !headers.has('content-type')) headers.set('content-type', type);
    }
    const response = await send(addressOf(request), init);
    // The answer has begun, so `patience` no longer counts, while the total limit still covers
    // reading the body below.
    clearTimeout(timer);
    return {
      status: response.status,
      statusText: response.statusText,
      headers: Object.fromEntries(response.headers),
      data: await read(response, responseType),
    };
  } catch (cause) {
    // Checked first, so a caller who aborts gets "aborted" even if a limit has passed as well.
    if (signal?.aborted) throw new HttpError('aborted', 'The request was given up', { cause });
    const time = deadline?.aborted ? request.timeout : silence.signal.aborted ? request.patience : undefined;
    if (time !== undefined) throw new HttpError('timeout', `No answer within ${time} ms`, { cause });
    throw new HttpError('no-answer', `No answer: ${cause instanceof Error ? cause.message : cause}`, { cause });
  } finally {
    clearTimeout(timer);
  }
}
