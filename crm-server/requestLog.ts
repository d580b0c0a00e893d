import type { IncomingHttpHeaders } from 'node:http';
import { compileRequestPattern } from './pathPattern.ts';
import type { Json } from './route.ts';

export interface LoggedRequest {
  readonly method: string;
  readonly path: string;
  readonly query: Readonly<Record<string, string>>;
  /** By lowercase name, without credentials. */
  readonly headers: Readonly<IncomingHttpHeaders>;
  readonly body: Json | undefined;
  /** Undefined until the request has been processed, and forever if the connection broke before that. */
  readonly status?: number;
  /** True if a fault provided the answer, so that the request wasn't processed. */
  readonly isFaked?: boolean;
}

const maxLogSize = 64 * 1024 * 1024;

/** Requests to the services, oldest first. The oldest are removed when the log gets too large. */
export class RequestLog {
  #entries: { readonly request: LoggedRequest; readonly size: number }[] = [];
  #size = 0;

  get all(): readonly LoggedRequest[] {
    return this.#entries.map(({ request }) => request);
  }

  /** Returns the requests that match "POST /records/:type", or "* /records/*" for any method. */
  to(pattern: string): readonly LoggedRequest[] {
    const matches = compileRequestPattern(pattern);
    return this.all.filter(({ method, path }) => matches(method, path));
  }

  clear(): void {
    this.#entries = [];
    this.#size = 0;
  }

  /** Returns a function that adds the answer's status, and whether a fault provided it. */
  add(request: Omit<LoggedRequest, 'status'>, bodySize: number): (status: number, isFaked?: boolean) => void {
    const { authorization, cookie, ...headers } = request.headers;
    const entry: { -readonly [name in keyof LoggedRequest]: LoggedRequest[name] } = { ...request, headers };
    if (authorization) entry.headers = { ...headers, authorization: `${authorization.split(' ', 1)[0]} ...` };
    const size = 1024 + bodySize;
    this.#entries.push({ request: entry, size });
    this.#size += size;
    while (this.#size > maxLogSize) this.#size -= this.#entries.shift()?.size ?? this.#size;
    return (status, isFaked) => {
      entry.status = status;
      if (isFaked) entry.isFaked = true;
    };
  }
}
