import type { IncomingHttpHeaders } from 'node:http';
import { compileRequestPattern } from './pathPattern.ts';
import type { Json } from './route.ts';

export interface LoggedRequest {
  readonly method: string;
  readonly path: string;
  readonly query: Readonly<Record<string, string>>;
  /** By lower-case name, credentials left out. */
  readonly headers: Readonly<IncomingHttpHeaders>;
  readonly body: Json | undefined;
  /** Missing until the work is done, and for good when the line dropped before. */
  readonly status?: number;
  /** Whether a fault has answered, so that nothing was done. */
  readonly isFaked?: boolean;
}

const keptBytes = 64 * 1024 * 1024;

/** What the services were asked, oldest first. A server that runs for days forgets the oldest. */
export class RequestLog {
  #entries: { readonly request: LoggedRequest; readonly size: number }[] = [];
  #size = 0;

  get all(): readonly LoggedRequest[] {
    return this.#entries.map(({ request }) => request);
  }

  /** Those that fit "POST /records/:type", or "* /records/*" for any method. */
  to(pattern: string): readonly LoggedRequest[] {
    const fits = compileRequestPattern(pattern);
    return this.all.filter(({ method, path }) => fits(method, path));
  }

  clear(): void {
    this.#entries = [];
    this.#size = 0;
  }

  /** The result notes the answer's status, and whether it is a fault's. */
  add(request: Omit<LoggedRequest, 'status'>, bodySize: number): (status: number, isFaked?: boolean) => void {
    const { authorization, cookie, ...headers } = request.headers;
    const entry: { -readonly [name in keyof LoggedRequest]: LoggedRequest[name] } = { ...request, headers };
    if (authorization) entry.headers = { ...headers, authorization: `${authorization.split(' ', 1)[0]} ...` };
    const size = 1024 + bodySize;
    this.#entries.push({ request: entry, size });
    this.#size += size;
    while (this.#size > keptBytes) this.#size -= this.#entries.shift()?.size ?? this.#size;
    return (status, isFaked) => {
      entry.status = status;
      if (isFaked) entry.isFaked = true;
    };
  }
}
