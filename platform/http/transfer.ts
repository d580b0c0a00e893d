import { parseExactly } from './exactJson.ts';
import { HttpError, type HttpRequest, type HttpResponse, type HttpResponseType } from './index.ts';
import { watchedFetch } from './upload.ts';

/** `fetch`, or what stands in for it. Calls `moved` whenever a part of the body has left. */
export type Send = (url: string, init: RequestInit, moved: () => void) => Promise<Response>;

/** The address with the parameters behind those that it has. */
function addressOf({ url, params = {} }: HttpRequest): string {
  const added = Object.entries(params).map(
    ([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(value)}`,
  );
  if (added.length === 0) return url;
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
    return text;
  }
}

/** The content of an answer. Calls `moved` for each part of it that arrives. */
function watchArrival({ body, headers }: Response, moved: () => void): Response {
  const watch = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform(part, controller) {
      moved();
      controller.enqueue(part);
    },
  });
  // Without the status: Chromium has a body for answers that must have none, such as 204, and refuses to take it back.
  return new Response(body?.pipeThrough(watch), { headers });
}

/** Aborts its signal when it hears of no movement for a while. */
class Silence {
  readonly #end = new AbortController();
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(public time: number | undefined) {
    this.moved();
  }

  get signal(): AbortSignal {
    return this.#end.signal;
  }

  readonly moved = (): void => {
    this.stop();
    if (this.time) this.#timer = setTimeout(() => this.#end.abort(), this.time);
  };

  stop(): void {
    clearTimeout(this.#timer);
  }
}

/** One request and its answer. */
export async function transfer(request: HttpRequest, send: Send = watchedFetch): Promise<HttpResponse> {
  const { method = 'GET', data, responseType = 'json', redirect = 'follow', withCookies, signal } = request;
  const { timeout, patience } = request;
  const silence = new Silence(patience && timeout ? Math.min(patience, timeout) : (patience ?? timeout));
  try {
    const headers = new Headers(request.headers);
    const init: RequestInit = {
      method,
      headers,
      redirect,
      // Browsers keep answers by their address alone: the next user would get what was meant for the one before.
      cache: 'no-store',
      // Nor do cookies tell who asks where the headers do: servers would go by those of the user before.
      credentials: headers.has('authorization') && !withCookies ? 'omit' : 'same-origin',
      signal: signal ? AbortSignal.any([signal, silence.signal]) : silence.signal,
    };
    if (data !== undefined) {
      const { body, type } = bodyOf(data);
      init.body = body;
      if (type && !headers.has('content-type')) headers.set('content-type', type);
    }
    const response = await send(addressOf(request), init, silence.moved);
    silence.time = timeout;
    silence.moved();
    return {
      status: response.status,
      statusText: response.statusText,
      headers: Object.fromEntries(response.headers),
      data: await read(watchArrival(response, silence.moved), responseType),
      ...(response.redirected && { isRedirected: true }),
    };
  } catch (cause) {
    if (signal?.aborted) throw new HttpError('aborted', 'The request was given up', { cause });
    if (silence.signal.aborted) throw new HttpError('timeout', `Nothing moved for ${silence.time} ms`, { cause });
    throw new HttpError('no-answer', `No answer: ${cause instanceof Error ? cause.message : cause}`, { cause });
  } finally {
    silence.stop();
  }
}
