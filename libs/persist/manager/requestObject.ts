/*
 * Replays the event sequence of an XMLHttpRequest on top of a `fetch` call. `open` decides whether
 * the native object or the private fields stand behind the getters, and resets those fields.
 * `send` starts `#send`, which hands the response to `#read` or a failure to `#endWithError`. The
 * signal of the current abort controller ties these steps together: a step that finds another
 * signal in its place belongs to an outdated request.
 */
import { parseMultipartFormData } from '../http/multipart.ts';
import { logger } from '../logger.ts';

type Kind = 'blob' | 'arraybuffer' | 'multipart' | 'json' | 'text';

/** Returns the format in which a response is read. */
export function _derivePayloadType(responseType: string, headers: Headers): Kind {
  // Any other type, such as the default one, leaves the choice between multipart and text to the
  // content type.
  if (responseType === 'blob' || responseType === 'arraybuffer' || responseType === 'json') return responseType;
  return /multipart\//i.test(headers.get('content-type') ?? '') ? 'multipart' : 'text';
}

async function readParts(response: Response): Promise<string> {
  // Reading the form data uses up the body even if it fails, so the fallback needs its own copy,
  // taken beforehand.
  const copy = response.clone();
  try {
    return [...(await response.formData()).values()].join('');
  } catch {
    const parts = parseMultipartFormData(await copy.text(), copy.headers.get('content-type') ?? '');
    return parts.map(({ data }) => data).join('');
  }
}

/** Uses the encoding from the headers. */
async function readText(response: Response, headers: Headers): Promise<string> {
  // For example, `text/csv; charset="ISO-8859-1"` gives `ISO-8859-1`. A missing header or charset
  // leaves UTF-8.
  const [, charset = 'utf-8'] = /;\s*charset="?([^\s;"]+)/i.exec(headers.get('content-type') ?? '') ?? [];
  const bytes = await response.arrayBuffer();
  try {
    return new TextDecoder(charset).decode(bytes);
  } catch {
    // The constructor throws for an unknown charset name. Malformed bytes don't lead here, because
    // they become replacement characters.
    return new TextDecoder().decode(bytes);
  }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // Invalid or empty JSON still ends in `load`, with null as the response.
    return null;
  }
}

function isFileUrl(url: string | URL): boolean {
  try {
    // Relative addresses count as files if the page itself is one.
    return ['file:', 'cdvfile:'].includes(new URL(url, location.href).protocol);
  } catch {
    // An address that can't be parsed is left to `#send`, where it ends in an `error` event.
    return false;
  }
}

/**
 * `Request` throws if a GET or HEAD has a body, so `#send` leaves it out. It does the same for
 * DELETE.
 */
const methodsWithoutBody = ['GET', 'HEAD', 'DELETE'];

const isNamed = (error: unknown, name: string) => error instanceof DOMException && error.name === name;

/**
 * Extends the browser's `XMLHttpRequest`, but sends requests with `fetch`. Local files are still read by the browser.
 */
export function createRequestObject(Native: typeof XMLHttpRequest): typeof XMLHttpRequest {
  return class PersistenceXMLHttpRequest extends Native {
    #isFile = false;
    #method = 'GET';
    #url = '';
    #requestHeaders = new Headers();
    #abortController = new AbortController();
    #forcedType: string | undefined;
    #readyState = 0;
    #responseHead: { readonly status: number; readonly statusText: string; readonly headers: Headers } | undefined;
    #body: unknown = '';
    #hasUpload = false;

    override get readyState(): number {
      return this.#isFile ? super.readyState : this.#readyState;
    }

    override get status(): number {
      return this.#isFile ? super.status : (this.#responseHead?.status ?? 0);
    }

    override get statusText(): string {
      return this.#isFile ? super.statusText : (this.#responseHead?.statusText ?? '');
    }

    override get response(): unknown {
      return this.#isFile ? super.response : this.#body;
    }

    override get responseText(): string {
      if (this.#isFile) return super.responseText;
      return typeof this.#body === 'string' ? this.#body : '';
    }

    override get responseXML(): Document | null {
      return this.#isFile ? super.responseXML : null;
    }

    override get responseURL(): string {
      return this.#isFile ? super.responseURL : this.#responseHead ? new URL(this.#url, location.href).href : '';
    }

    override open(
      method: string,
      url: string | URL,
      isAsync?: boolean,
      user?: string | null,
      password?: string | null,
    ) {
      if (isAsync === false) {
        const message =
          "Failed to execute 'open' on 'XMLHttpRequest': Synchronous requests are disabled on the XHR Adapter";
        // Thrown before any state changes, so a request that is already running continues.
        throw new Error(`InvalidAccessError: ${message}`);
      }
      this.#isFile = isFileUrl(url);
      if (this.#isFile) {
        super.open(method, url, true, user, password);
        return;
      }
      // Otherwise, the answer to the previous request could still arrive.
      this.#abortController.abort();
      // The new signal marks the previous request as outdated, so its rejection causes no events.
      // Timeout, response type and forced MIME type are kept.
      this.#abortController = new AbortController();
      this.#method = method;
      this.#url = String(url);
      this.#requestHeaders = new Headers();
      this.#responseHead = undefined;
      this.#body = '';
      this.#setReadyState(1);
    }

    override setRequestHeader(name: string, value: string): void {
      if (this.#isFile) super.setRequestHeader(name, value);
      else this.#requestHeaders.append(name, value);
    }

    override getResponseHeader(name: string): string | null {
      return this.#isFile ? super.getResponseHeader(name) : (this.#responseHead?.headers.get(name) ?? null);
    }

    override getAllResponseHeaders(): string {
      if (this.#isFile) return super.getAllResponseHeaders();
      return [...(this.#responseHead?.headers ?? [])].map(([name, value]) => `${name}: ${value}\r\n`).join('');
    }

    override overrideMimeType(type: string): void {
      this.#forcedType = type;
      if (this.#isFile) super.overrideMimeType(type);
    }

    override abort(): void {
      // No event is fired here. The pending `fetch` rejects, and `#send` then reports `abort` and
      // `loadend`.
      if (this.#isFile) super.abort();
      else this.#abortController.abort();
    }

    override send(body: XMLHttpRequestBodyInit | Document | null = null): void {
      if (this.#isFile) super.send(body);
      else void this.#send(body instanceof Document ? new XMLSerializer().serializeToString(body) : body);
    }

    async #send(body: XMLHttpRequestBodyInit | null): Promise<void> {
      const { signal } = this.#abortController;
      const isCurrent = () => signal === this.#abortController.signal;
      this.#hasUpload = body !== null && !methodsWithoutBody.includes(this.#method);
      const timer = this.timeout
        ? setTimeout(() => this.#abortController.abort(new DOMException('Fetch Timeout', 'TimeoutError')), this.timeout)
        : undefined;
      try {
        const request = new Request(this.#url, {
          method: this.#method,
          headers: this.#requestHeaders,
          mode: 'cors',
          credentials: this.withCredentials ? 'include' : 'same-origin',
          signal,
          ...(this.#hasUpload && { body }),
        });
        // The global `fetch` is looked up at this moment, so a replacement of `window.fetch` also
        // gets these requests.
        const answer = fetch(request);
        this.#notify('loadstart');
        const response = await answer;
        clearTimeout(timer);
        await this.#read(response, isCurrent);
      } catch (error) {
        clearTimeout(timer);
        // The reason of the signal tells a timeout from a cancellation, whatever error `fetch`
        // rejected with.
        if (isCurrent()) this.#endWithError(signal.aborted ? signal.reason : error);
      }
    }

    async #read(response: Response, isCurrent: () => boolean): Promise<void> {
      const { status, statusText } = response;
      // The headers of a fetched response can't be changed, but a forced type must replace the
      // content type before the format and charset are derived from it.
      const headers = new Headers(response.headers);
      if (this.#forcedType) headers.set('content-type', this.#forcedType);
      this.#responseHead = { status, statusText, headers };
      this.#setReadyState(2);
      const kind = _derivePayloadType(this.responseType, headers);
      // These are functions because a body can be read just once, so a single one may run.
      const read: Readonly<Record<Kind, () => Promise<unknown>>> = {
        blob: () => response.blob(),
        arraybuffer: () => response.arrayBuffer(),
        multipart: () => readParts(response),
        json: async () => parse(await response.text()),
        text: () => readText(response, headers),
      };
      const body = await read[kind]();
      // The page may have called `open` again while the body was being read.
      if (!isCurrent()) return;
      // The body must be in place before state 4, because listeners run synchronously and read it
      // there.
      this.#body = body;
      this.#setReadyState(4);
      this.#notify('load');
      this.#notify('loadend');
    }

    #endWithError(error: unknown): void {
      logger.log('PersistenceXMLHttpRequest: ended early', error);
      const isTimeout = isNamed(error, 'TimeoutError');
      if (isTimeout) this.#setReadyState(4);
      // Failures such as the `TypeError` of a lost connection are reported as `error`.
      this.#notify(isTimeout ? 'timeout' : isNamed(error, 'AbortError') ? 'abort' : 'error');
      this.#notify('loadend');
    }

    #setReadyState(state: number): void {
      this.#readyState = state;
      this.dispatchEvent(new Event('readystatechange'));
    }

    #notify(type: string): void {
      // `fetch` reports no upload progress, so the upload object gets the same events as the
      // request, plus one `progress` at the start.
      if (this.#hasUpload) {
        this.upload.dispatchEvent(new ProgressEvent(type));
        if (type === 'loadstart') this.upload.dispatchEvent(new ProgressEvent('progress'));
      }
      this.dispatchEvent(new ProgressEvent(type));
    }
  };
}
