import type { IncomingHttpHeaders } from 'node:http';
import type { State, User } from './state.ts';

export type Json = null | boolean | number | string | readonly Json[] | JsonObject;

export interface JsonObject {
  readonly [name: string]: Json;
}

export const isJsonObject = (value: Json | undefined): value is JsonObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * One operation of a service. Each file in `services/` exports a list of these. Add new lists to `services/index.ts`.
 * If several paths match, the one with more literal segments wins, whatever their order.
 */
export interface Route {
  readonly method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** ":name" stands for one segment, "*" at the end for the rest of the path. */
  readonly path: string;
  /** Whether callers who haven't signed in can use it. */
  readonly isPublic?: boolean;
  answer(request: CrmRequest, state: State): Answer | Promise<Answer>;
}

export interface CrmRequest {
  /** Returns a named segment of the route's path, decoded. */
  param(name: string): string;
  readonly query: URLSearchParams;
  readonly headers: IncomingHttpHeaders;
  /** Body of the request: a value if it's JSON, otherwise a text. */
  readonly body: Json | undefined;
  readonly bytes: Buffer;
  /** Undefined only on a public route that was called without credentials. */
  readonly user: User | undefined;
  /** URL by which the caller addresses this server, for links: "https://crm.example", without a slash at the end. */
  readonly origin: string;
  /** Aborts when the caller closes the connection, to end pending work. */
  readonly signal: AbortSignal;
}

export interface Answer {
  readonly status: number;
  readonly headers?: Readonly<Record<string, string | readonly string[]>>;
  /** Objects and lists are sent as JSON. Texts and bytes are sent as they are, with the type from the headers. */
  readonly body?: JsonObject | readonly Json[] | string | Uint8Array;
}

/** A route that answers synchronously, so that a batch can run several without another request in between. */
export interface SynchronousRoute extends Route {
  answer(request: CrmRequest, state: State): RecordAnswer;
}

/** A record, a page of records, or nothing. */
export interface RecordAnswer extends Answer {
  readonly body?: JsonObject;
}

/** Routes can throw this error to answer with a status and a reason. */
export class Refusal extends Error {
  override readonly name = 'Refusal';

  constructor(
    readonly status: number,
    message: string,
    readonly headers: Readonly<Record<string, string>> = {},
  ) {
    super(message);
  }
}
