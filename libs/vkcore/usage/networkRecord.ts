import type { RestResponse } from '../errors/restResponse.ts';

/** One server call in the performance log: no host, no query, no headers. */
export interface NetworkRecord {
  readonly timestamp: string;
  readonly method: string;
  readonly path: string;
  /** None when no answer came. */
  readonly status?: number | undefined;
  /** Milliseconds. */
  readonly elapsed: number;
  /** Length of the body that was sent. */
  readonly sent: number;
  /** Bytes of the answer's body, where the server tells. */
  readonly received?: number;
  /** The body that was sent. Only developers switch it on. */
  readonly body?: string;
}

/** The path of an address, which may still hold a placeholder for its host. */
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
