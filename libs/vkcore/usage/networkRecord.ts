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

function textOf(body: unknown): string {
  if (body === undefined || body === null) return '';
  return typeof body === 'string' ? body : (JSON.stringify(body) ?? '');
}

export function networkRecord(
  url: string,
  response: RestResponse | undefined,
  elapsed: number,
  method: string,
  body: unknown,
  withBody: boolean,
): NetworkRecord {
  const text = body instanceof Blob ? '' : textOf(body);
  const received = response?.headers['content-length'];
  return {
    timestamp: new Date().toISOString(),
    method,
    path: pathOf(url),
    status: response?.status,
    elapsed,
    sent: body instanceof Blob ? body.size : text.length,
    ...(received && { received: Number(received) }),
    ...(withBody && text && { body: text }),
  };
}
