import type { Json } from '../documents/index.ts';

export type HttpMethod = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE' | 'HEAD';

/** What the answer's body becomes. "json" gives the text when the body is no JSON. */
export type HttpResponseType = 'json' | 'text' | 'blob' | 'arraybuffer';

export interface HttpRequest {
  readonly url: string;
  readonly method?: HttpMethod;
  readonly headers?: Readonly<Record<string, string>>;
  /** Added to the address, encoded. */
  readonly params?: Readonly<Record<string, string | number | boolean>>;
  /** Text, binary data and forms go as they are, everything else as JSON. GET and HEAD carry none. */
  readonly data?: Json | Blob | ArrayBuffer | Uint8Array | FormData;
  /** "json" when left out. */
  readonly responseType?: HttpResponseType;
  /** "manual" gives the redirection itself as the answer; browsers tell nothing of it but a status of 0. */
  readonly redirect?: 'follow' | 'manual';
  /**
   * Sends cookies although the headers have credentials, such as to end a session. Any other request with credentials has no
   * cookies, and those that its answer sets are not kept: many servers go by them, no matter who signs in next.
   */
  readonly withCookies?: boolean;
  /**
   * Milliseconds after which the request is given up when nothing moves: no part of it leaves, and none of its answer
   * arrives. A large file may take hours. Without it the wait has no end of its own.
   *
   * This is what devices call a time limit for reading and writing, not one for the whole call. Where a device tells nothing
   * of how an upload gets on, the time begins when all has left.
   */
  readonly timeout?: number;
  /** The same until the answer has begun, where that is to be sooner. */
  readonly patience?: number;
  readonly signal?: AbortSignal;
}

export interface HttpResponse {
  readonly status: number;
  readonly statusText: string;
  /** By lower-case name. */
  readonly headers: Readonly<Record<string, string>>;
  readonly data: unknown;
  /** Whether it came from another address than the one asked, as far as the device tells. */
  readonly isRedirected?: boolean;
}

/** No answer came. */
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
   * Every answer resolves, whatever its status. Rejects with an `HttpError` when none came. No answer is kept by or taken
   * from a cache of the browser or the phone, whatever the server allows: it belongs to the user who asked.
   */
  request(request: HttpRequest): Promise<HttpResponse>;
}
