import type { IncomingHttpHeaders } from 'node:http';
import type { State, User } from './state.ts';

export type Json = null | boolean | number | string | readonly Json[] | JsonObject;

export interface JsonObject {
  readonly [name: string]: Json;
}

export const isJsonObject = (value: Json | undefined): value is JsonObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * One operation of a service. A service is a file in `services/` that exports a list of these; a new one is joined in
 * `services/index.ts`. Where several paths match, the one that names more literally wins, whatever their order.
 */
export interface Route {
  readonly method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** ":name" stands for one segment, "*" at the end for all that follows. */
  readonly path: string;
  /** Answers callers who have not signed in, too. */
  readonly open?: boolean;
  answer(request: CrmRequest, state: State): Answer | Promise<Answer>;
}

export interface CrmRequest {
  /** A segment that the route's path names, decoded. */
  param(name: string): string;
  readonly query: URLSearchParams;
  readonly headers: IncomingHttpHeaders;
  /** What was sent: as a value when it is JSON, else as text. */
  readonly body: Json | undefined;
  readonly bytes: Buffer;
  /** Nobody on an open route that was called without credentials. */
  readonly user: User | undefined;
  /** How the caller addresses this server, for links: "https://crm.example", without a slash at the end. */
  readonly origin: string;
  /** Ends what waits once the caller has gone. */
  readonly signal: AbortSignal;
}

export interface Answer {
  readonly status: number;
  readonly headers?: Readonly<Record<string, string | readonly string[]>>;
  /** Objects and lists go as JSON. Text and bytes go as they are, their type stands in the headers. */
  readonly body?: JsonObject | readonly Json[] | string | Uint8Array;
}

/** One that works at once, so that nobody comes between several of its kind. */
export interface DirectRoute extends Route {
  answer(request: CrmRequest, state: State): RecordAnswer;
}

/** A record, a page of records, or nothing. */
export interface RecordAnswer extends Answer {
  readonly body?: JsonObject;
}

/** Thrown by a route, it becomes an answer that says why. */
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
