import { parseExactly } from './exactJson.ts';
import { HttpError, type HttpRequest, type HttpResponse, type HttpResponseType } from './index.ts';
import { watchedFetch } from './upload.ts';

/** `fetch`, or a replacement for it. Calls `onProgress` whenever a part of the body has been sent. */
export type Send = (url: string, init: RequestInit, onProgress: () => void) => Promise<Response>;

/** Returns the URL with the parameters appended. */
export function addressOf({ url, params = {} }: HttpRequest): string {
  const addedParams = Object.entries(params).map(
    ([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(value)}`,
  );
  if (addedParams.length === 0) return url;
  const [address = ''] = url.split('#', 1);
  const separator = !address.includes('?') ? '?' : /[?&]$/.test(address) ? '' : '&';
  return address + separator + addedParams.join('&');
}

export interface Body {
  readonly body: BodyInit;
  /** Content type. Undefined if `fetch` finds the right one by itself. */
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
    return text;
  }
}

/** Returns a response with the same body. Calls `onProgress` for each part of it that arrives. */
function watchProgress({ body, headers }: Response, onProgress: () => void): Response {
  const watcher = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform(part, controller) {
      onProgress();
      controller.enqueue(part);
    },
  });
  // Omits the status. Chromium provides a body even for a status that allows none, such as 204, but refuses to create a
  // response with both.
  return new Response(body?.pipeThrough(watcher), { headers });
}

/** Aborts its signal if `restart` isn't called for `time` milliseconds. */
class InactivityTimeout {
  readonly #end = new AbortController();
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(public time: number | undefined) {
    this.restart();
  }

  get signal(): AbortSignal {
    return this.#end.signal;
  }

  readonly restart = (): void => {
    this.stop();
    if (this.time) this.#timer = setTimeout(() => this.#end.abort(), this.time);
  };

  stop(): void {
    clearTimeout(this.#timer);
  }
}

/** Sends a request and reads its response. */
export async function transfer(request: HttpRequest, send: Send = watchedFetch): Promise<HttpResponse> {
  const { method = 'GET', data, responseType = 'json', redirect = 'follow', withCookies, signal } = request;
  const { timeout, responseTimeout } = request;
  const inactivity = new InactivityTimeout(
    responseTimeout && timeout ? Math.min(responseTimeout, timeout) : (responseTimeout ?? timeout),
  );
  try {
    const headers = new Headers(request.headers);
    const init: RequestInit = {
      method,
      headers,
      redirect,
      // Browsers cache responses only by their URL: the next user would get those of the previous one.
      cache: 'no-store',
      // Sends no cookies if the headers identify the user: because of an old cookie, servers could take the user for
      // the previous one.
      credentials: headers.has('authorization') && !withCookies ? 'omit' : 'same-origin',
      signal: signal ? AbortSignal.any([signal, inactivity.signal]) : inactivity.signal,
    };
    if (data !== undefined) {
      const { body, type } = bodyOf(data);
      init.body = body;
      if (type && !headers.has('content-type')) headers.set('content-type', type);
    }
    const response = await send(addressOf(request), init, inactivity.restart);
    inactivity.time = timeout;
    inactivity.restart();
    return {
      status: response.status,
      statusText: response.statusText,
      headers: Object.fromEntries(response.headers),
      data: await read(watchProgress(response, inactivity.restart), responseType),
      ...(response.redirected && { isRedirected: true }),
    };
  } catch (cause) {
    if (signal?.aborted) throw new HttpError('aborted', 'The request was aborted', { cause });
    if (inactivity.signal.aborted)
      throw new HttpError('timeout', `Nothing was sent or received for ${inactivity.time} ms`, { cause });
    throw new HttpError('no-answer', `No response: ${cause instanceof Error ? cause.message : cause}`, { cause });
  } finally {
    inactivity.stop();
  }
}
