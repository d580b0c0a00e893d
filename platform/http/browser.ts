import type { HttpOrder, HttpOutcome } from './http.worker.ts';
import { type Http, HttpError, type HttpRequest, type HttpResponse } from './index.ts';

export interface BrowserHttpOptions {
  /**
   * Path on the page's own origin, such as "/gateway/", that passes calls on to other hosts: a browser may not call them
   * itself. `https://host:port/path` is called as `/gateway/host:port/path`. Without it they are called as they are.
   */
  readonly gateway?: string;
}

/** The absolute address to call for `url` from the page at `page`. */
export function throughGateway(url: string, page: string, gateway?: string): string {
  // What is no address goes on as it is, so that the transfer fails with the browser's own words.
  if (!URL.canParse(url, page)) return url;
  const target = new URL(url, page);
  if (!gateway || target.protocol !== 'https:' || target.origin === new URL(page).origin) return target.href;
  return new URL(gateway + target.host + target.pathname + target.search, page).href;
}

function orderOf(request: Omit<HttpRequest, 'signal'>): HttpOrder {
  const { data, ...rest } = request;
  return data instanceof FormData ? { request: rest, form: [...data] } : { request };
}

/** Requests from a page. A worker does the transfer and reads the answer, so that large ones do not hold up the page. */
export class BrowserHttp implements Http {
  #worker: Worker | undefined;
  readonly #open = new Set<(lost: HttpError) => void>();

  constructor(private readonly options: BrowserHttpOptions = {}) {}

  request({ signal, ...request }: HttpRequest): Promise<HttpResponse> {
    return new Promise((resolve, reject) => {
      if (signal?.aborted) throw new HttpError('aborted', 'The request was given up');
      const { port1: port, port2: far } = new MessageChannel();
      const url = throughGateway(request.url, document.baseURI, this.options.gateway);
      this.#start().postMessage(orderOf({ ...request, url }), [far]);

      const abort = () => port.postMessage('abort');
      const end = () => {
        port.close();
        signal?.removeEventListener('abort', abort);
        this.#open.delete(lose);
      };
      const lose = (lost: HttpError) => {
        end();
        reject(lost);
      };
      this.#open.add(lose);
      signal?.addEventListener('abort', abort);
      port.onmessage = ({ data }: MessageEvent<HttpOutcome>) => {
        end();
        if ('response' in data) resolve(data.response);
        else reject(new HttpError(data.failure.code, data.failure.message));
      };
    });
  }

  /** Ends the worker; open requests fail as "aborted". */
  close(): void {
    this.#stop(new HttpError('aborted', 'The requests were ended'));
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
    for (const lose of this.#open) lose(reason);
  }
}
