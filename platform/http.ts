import type { Json } from './documents.ts';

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
  /** Milliseconds until the answer has to begin. It may then take its time. */
  readonly patience?: number;
  /** Milliseconds until the request is given up. Without it the wait has no end of its own. */
  readonly timeout?: number;
  readonly signal?: AbortSignal;
}

export interface HttpResponse {
  readonly status: number;
  readonly statusText: string;
  /** By lower-case name. */
  readonly headers: Readonly<Record<string, string>>;
  readonly data: unknown;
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
