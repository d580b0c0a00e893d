import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { applyDialects, type Dialects, wordingOf } from './dialects.ts';
import { dispatch } from './dispatch.ts';
import { Faults } from './faults.ts';
import { RequestLog } from './requestLog.ts';
import { closeConnection, send } from './respond.ts';
import { type Json, Refusal } from './route.ts';
import type { State } from './state.ts';
import type { Wording } from './wording.ts';

const maxBodySize = 50 * 1024 * 1024;

async function readBody(incoming: IncomingMessage): Promise<Buffer> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  // Requests that are too large are read to the end anyway. Otherwise, the caller wouldn't get the refusal.
  for await (const chunk of incoming as AsyncIterable<Uint8Array>) {
    size += chunk.length;
    if (size <= maxBodySize) chunks.push(chunk);
  }
  if (size > maxBodySize) throw new Refusal(413, 'The request is too large');
  return Buffer.concat(chunks);
}

/** Maximum nesting depth of values. Deeper ones could be stored, but not converted to JSON again. */
const maxNesting = 100;

function expectShallow(body: Json): Json {
  let level = [body];
  for (let depth = 0; level.length > 0; depth++) {
    if (depth > maxNesting) throw new Refusal(400, 'The values are nested too deeply');
    level = level.flatMap((value) => (typeof value === 'object' && value ? Object.values(value) : []));
  }
  return body;
}

function parseBody(bytes: Buffer, type = '', fromClient: Wording['fromClient']): Json | undefined {
  if (bytes.length === 0) return undefined;
  const text = bytes.toString();
  if (!type.includes('json')) return text;
  let body: Json;
  try {
    body = JSON.parse(fromClient(text)) as Json;
  } catch {
    return text;
  }
  return expectShallow(body);
}

/** Returns the URL by which the caller addresses this server. Relies on the headers of a proxy if there is one. */
function originOf({ headers }: IncomingMessage): string {
  return `${headers['x-forwarded-proto'] === 'https' ? 'https' : 'http'}://${headers['x-forwarded-host'] ?? headers.host ?? 'localhost'}`;
}

/** Returns a signal that aborts if the connection closes before the response is sent. */
function signalOf(response: ServerResponse): AbortSignal {
  const disconnected = new AbortController();
  response.once('close', () => disconnected.abort());
  return disconnected.signal;
}

/** The CRM system as its callers see it, with a log of their requests, and the faults that tests have added. */
export class CrmServices {
  readonly requests = new RequestLog();
  readonly faults = new Faults();
  readonly #answer: ReturnType<typeof applyDialects>;
  readonly #wording: Wording;
  readonly #closing: AbortSignal;

  constructor(state: State, closing: AbortSignal, dialects: Dialects = []) {
    this.#answer = applyDialects(dialects, (call) => dispatch(call, state));
    this.#wording = wordingOf(dialects);
    this.#closing = closing;
  }

  async serve(
    incoming: IncomingMessage,
    response: ServerResponse,
    address: string,
    parameters: URLSearchParams,
  ): Promise<void> {
    const { fromClient, toClient } = this.#wording;
    const { method = '', headers } = incoming;
    const path = fromClient(address);
    const query = new URLSearchParams([...parameters].map(([name, value]) => [name, fromClient(value)]));
    const signal = signalOf(response);
    const bytes = await readBody(incoming);
    const body = parseBody(bytes, headers['content-type'], fromClient);
    const noteStatus = this.requests.add(
      { method, path, query: Object.fromEntries(query), headers, body },
      bytes.length,
    );

    const { delay, effect } = this.faults.take(method, path, query.toString());
    if (delay > 0) await wait(delay, undefined, { signal: this.#closing });
    const drop = effect && 'drop' in effect ? effect.drop : undefined;
    if (drop === 'before the work') return closeConnection(response);
    const call = { method, path, query, headers, body, bytes, origin: originOf(incoming), signal };
    const faultAnswer = effect && 'status' in effect ? effect : undefined;
    const answer = faultAnswer ?? (await this.#answer(call));
    noteStatus(answer.status, faultAnswer !== undefined);
    if (drop === 'after the work') return closeConnection(response);
    send(response, answer, { isBroken: effect !== undefined && 'malformed' in effect, toClient });
  }
}
