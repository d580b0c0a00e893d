import type { RestResponse } from '../errors/restResponse.ts';

/** A server call in the performance log, without its host, query and headers. */
export interface NetworkRecord {
  readonly timestamp: string;
  readonly method: string;
  readonly path: string;
  /** Undefined if no answer arrived. */
  readonly status?: number | undefined;
  /** In milliseconds. */
  readonly elapsed: number;
  /** Length of the request body. */
  readonly sent: number;
  /** Size of the response body in bytes, if the server reports it. */
  readonly received?: number;
  /** The request body. Only present if a developer has enabled it. */
  readonly body?: string;
}

/** Returns the path of an address. Its host may still be a placeholder. */
export function pathOf(url: string): string {
  return url.replace(/^[a-z][\w+.-]*:\/\/[^/?#]*/i, '').replace(/[?#].*$/s, '');
}

export function networkRecord(
  url: string,
  response: RestResponse | undefined,
  elapsed: number,
  method: string,
  body: string | Blob | undefined,
  withBody: boolean,
): NetworkRecord {
  const received = response?.headers['content-length'];
  return {
    timestamp: new Date().toISOString(),
    method,
    path: pathOf(url),
    status: response?.status,
    elapsed,
    sent: typeof body === 'string' ? body.length : (body?.size ?? 0),
    ...(received && { received: Number(received) }),
    ...(withBody && typeof body === 'string' && { body }),
  };
}
