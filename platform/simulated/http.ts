import { type Http, HttpError, type HttpRequest, type HttpResponse } from '../http/index.ts';
import { bodyOf, transfer } from '../http/transfer.ts';
import { watchedFetch } from '../http/upload.ts';
import { Cookies } from './cookies.ts';
import type { Faults } from './faults.ts';
import type { NetworkControl } from './network.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/**
 * Responds to a request in place of a server. By default, the status is 200 and there is no body. Throw to send no
 * response.
 */
export type HttpAnswer = (request: HttpRequest) => Partial<HttpResponse> | Promise<Partial<HttpResponse>>;

const statusesWithoutBody = [204, 205, 304];

function responseOf({ status = 200, statusText = '', headers, data }: Partial<HttpResponse>): Response {
  const body = data === undefined || statusesWithoutBody.includes(status) ? undefined : bodyOf(data);
  const allHeaders = new Headers(headers);
  if (body?.type && !allHeaders.has('content-type')) allHeaders.set('content-type', body.type);
  return new Response(body?.body ?? null, { status, statusText, headers: allHeaders });
}

function unlessAborted<T>(work: T | Promise<T>, signal: AbortSignal | null | undefined): Promise<T> {
  return new Promise((resolve, reject) => {
    signal?.addEventListener('abort', () => reject(signal.reason));
    Promise.resolve(work).then(resolve, reject);
  });
}

const partSize = 64 * 1024;

/**
 * Splits a large body into parts, because `fetch` in Node shows the progress of an upload only by reading them. Does
 * nothing in browsers: Chromium accepts no such bodies over plain HTTP.
 */
async function splitBody(init: RequestInit, onProgress: () => void): Promise<RequestInit> {
  // After a redirect, Node can send a text again, but not bytes.
  const isShortText = typeof init.body === 'string' && init.body.length < partSize;
  if (!init.body || isShortText || 'XMLHttpRequest' in globalThis) return init;
  const wholeBody = new Response(init.body);
  const headers = new Headers(init.headers);
  const type = headers.get('content-type') ?? wholeBody.headers.get('content-type');
  if (type) headers.set('content-type', type);
  const bytes = new Uint8Array(await wholeBody.arrayBuffer());
  if (bytes.length <= partSize) return { ...init, headers, body: bytes };
  let position = 0;
  const body = new ReadableStream({
    pull(controller) {
      onProgress();
      if (position >= bytes.length) return controller.close();
      controller.enqueue(bytes.subarray(position, position + partSize));
      position += partSize;
    },
  });
  return { ...init, headers, body, ...{ duplex: 'half' } };
}

/** Sets who responds to the phone's requests: real servers, unless a test responds by itself. */
export class HttpControl {
  readonly cookies = new Cookies();
  #answer: HttpAnswer | undefined;
  readonly #servers = new Map<string, string>();

  /** Responds to all requests from now on. Without a function, real servers respond again. */
  answer(answer: HttpAnswer | undefined): void {
    this.#answer = answer;
  }

  /** Sends requests for an origin, such as "https://crm.test", to a server that the test has started. */
  connectServer(origin: string, server: string): void {
    this.#servers.set(origin, server);
  }

  async send(request: HttpRequest, url: string, init: RequestInit, onProgress: () => void): Promise<Response> {
    if (this.#answer) {
      init.signal?.throwIfAborted();
      return responseOf(await unlessAborted(this.#answer(request), init.signal));
    }
    const address = new URL(url, globalThis.location?.href);
    const { host, origin } = address;
    const server = this.#servers.get(origin);
    const headers = new Headers(init.headers);
    if (server) {
      headers.set('x-forwarded-host', host);
      headers.set('x-forwarded-proto', 'https');
    }
    // Browsers ignore this header, and store no cookies for the simulated phone. They send the page's own.
    const hasCookies = init.credentials !== 'omit';
    const cookies = hasCookies && this.cookies.headerFor(host);
    if (cookies) headers.set('cookie', cookies);
    const target = server ? address.href.replace(origin, server) : url;
    const response = await watchedFetch(target, await splitBody({ ...init, headers }, onProgress), onProgress);
    if (hasCookies) this.cookies.store(host, response.headers.getSetCookie());
    return response;
  }
}

export class SimulatedHttp implements Http {
  constructor(
    private readonly control: HttpControl,
    private readonly network: NetworkControl,
    private readonly run: Run,
    private readonly faults: Faults,
  ) {}

  request(request: HttpRequest): Promise<HttpResponse> {
    return perform(this.run, () => this.#request(request));
  }

  async #request(request: HttpRequest): Promise<HttpResponse> {
    this.faults.before('http.request');
    const { lost } = this.network;
    const signal = AbortSignal.any([lost, this.run.ended, ...(request.signal ? [request.signal] : [])]);
    try {
      return await transfer({ ...request, signal }, (url, init, onProgress) =>
        this.control.send(request, url, init, onProgress),
      );
    } catch (error) {
      if (lost.aborted && !request.signal?.aborted) throw new HttpError('no-answer', 'The simulated phone is offline');
      throw error;
    }
  }
}
