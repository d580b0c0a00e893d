import type { HttpOutcome, HttpWorkerRequest } from './http.worker.ts';
import { type Http, HttpError, type HttpRequest, type HttpResponse } from './index.ts';

export interface BrowserHttpOptions {
  /**
   * Path on the page's own origin, such as "/gateway/", that forwards requests to other hosts, which often refuse
   * requests from browsers. `https://host:port/path` is called as `/gateway/host:port/path`. Without a gateway, other
   * hosts are called directly.
   */
  readonly gateway?: string;
}

/** Returns the absolute URL that the page at `page` has to call for `url`. */
export function throughGateway(url: string, page: string, gateway?: string): string {
  // Invalid URLs stay as they are, so that the request fails with the browser's own message.
  if (!URL.canParse(url, page)) return url;
  const target = new URL(url, page);
  if (!gateway || target.protocol !== 'https:' || target.origin === new URL(page).origin) return target.href;
  return new URL(gateway + target.host + target.pathname + target.search, page).href;
}

function toWorkerRequest(request: Omit<HttpRequest, 'signal'>): HttpWorkerRequest {
  const { data, ...otherOptions } = request;
  return data instanceof FormData ? { request: otherOptions, form: [...data] } : { request };
}

/** Sends requests from a page. A worker transfers and parses them, so that large responses don't block the page. */
export class BrowserHttp implements Http {
  #worker: Worker | undefined;
  readonly #failOpenRequests = new Set<(error: HttpError) => void>();

  constructor(private readonly options: BrowserHttpOptions = {}) {}

  request({ signal, ...request }: HttpRequest): Promise<HttpResponse> {
    return new Promise((resolve, reject) => {
      if (signal?.aborted) throw new HttpError('aborted', 'The request was aborted');
      const { port1: port, port2: workerPort } = new MessageChannel();
      const url = throughGateway(request.url, document.baseURI, this.options.gateway);
      this.#start().postMessage(toWorkerRequest({ ...request, url }), [workerPort]);

      const abort = () => port.postMessage('abort');
      const cleanUp = () => {
        port.close();
        signal?.removeEventListener('abort', abort);
        this.#failOpenRequests.delete(fail);
      };
      const fail = (error: HttpError) => {
        cleanUp();
        reject(error);
      };
      this.#failOpenRequests.add(fail);
      signal?.addEventListener('abort', abort);
      port.onmessage = ({ data }: MessageEvent<HttpOutcome>) => {
        cleanUp();
        if ('response' in data) resolve(data.response);
        else reject(new HttpError(data.failure.code, data.failure.message));
      };
    });
  }

  /** Ends the worker. Open requests reject with "aborted". */
  close(): void {
    this.#stop(new HttpError('aborted', 'The requests were aborted'));
  }

  #start(): Worker {
    if (!this.#worker) {
      this.#worker = new Worker(new URL('./http.worker.ts', import.meta.url), { type: 'module' });
      this.#worker.onerror = ({ message }) => {
        this.#stop(new HttpError('no-answer', `The worker for requests failed: ${message || 'it did not load'}`));
      };
    }
    return this.#worker;
  }

  #stop(reason: HttpError): void {
    this.#worker?.terminate();
    this.#worker = undefined;
    for (const fail of this.#failOpenRequests) fail(reason);
  }
}
