import type { Json } from '../documents/index.ts';

export type HttpMethod = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE' | 'HEAD';

/** How to parse the response's body. "json" returns a text if the body isn't JSON. */
export type HttpResponseType = 'json' | 'text' | 'blob' | 'arraybuffer';

export interface HttpRequest {
  readonly url: string;
  readonly method?: HttpMethod;
  readonly headers?: Readonly<Record<string, string>>;
  /** Encoded and appended to the URL. */
  readonly params?: Readonly<Record<string, string | number | boolean>>;
  /** Text, binary data and forms are sent as they are, everything else as JSON. Leave it out for GET and HEAD. */
  readonly data?: Json | Blob | ArrayBuffer | Uint8Array | FormData;
  /** Defaults to "json". */
  readonly responseType?: HttpResponseType;
  /** "manual" returns the redirect itself as the response. Browsers reveal only a status of 0. */
  readonly redirect?: 'follow' | 'manual';
  /**
   * Sends cookies although the headers contain credentials, for example to end a session. Otherwise, requests with
   * credentials neither send nor store cookies: many servers rely on cookies, and would take the next user for the
   * previous one.
   */
  readonly withCookies?: boolean;
  /**
   * Milliseconds without progress after which the request times out. Each part that is sent or received counts as
   * progress, so a large file may take hours. By default, requests never time out.
   *
   * Devices call this a read and write timeout, as opposed to a timeout for the whole request. If a device can't report
   * the progress of an upload, the time starts when everything is sent.
   */
  readonly timeout?: number;
  /** Timeout until the response begins, in milliseconds. Has no effect if `timeout` is shorter. */
  readonly responseTimeout?: number;
  readonly signal?: AbortSignal;
}

export interface HttpResponse {
  readonly status: number;
  readonly statusText: string;
  /** By lowercase name. */
  readonly headers: Readonly<Record<string, string>>;
  readonly data: unknown;
  /** Whether the request was redirected, as far as the device can tell. */
  readonly isRedirected?: boolean;
  /**
   * Whether the server may have received this POST twice, because browsers repeat requests when a connection breaks.
   */
  readonly mayBeRepeated?: boolean;
}

/** Thrown if there is no response. */
export class HttpError extends Error {
  override readonly name = 'HttpError';

  constructor(
    readonly code: 'no-answer' | 'timeout' | 'aborted',
    message: string,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }
}

export interface Http {
  /**
   * Resolves with every response, whatever its status. Rejects with an `HttpError` if there is none. Never uses a cache
   * of the browser or the phone, even if the server allows it: a response belongs to the user who requested it.
   */
  request(request: HttpRequest): Promise<HttpResponse>;
}
