import * as http from 'node:http';
import * as https from 'node:https';
import { Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { headersForApp, headersForHost } from './gatewayHeaders.ts';
import { climbs } from './paths.ts';
import { hangUp } from './respond.ts';
import { Refusal } from './route.ts';

/** Where a host is: under its own name over TLS, in this server's own CRM services, or at another address. */
export type Place = 'https' | 'here' | `http://${string}` | `https://${string}`;

export interface GatewayOptions {
  /** The hosts that the app may call, by name, with the port unless it is 443. No other can be reached. */
  readonly hosts: Readonly<Record<string, Place>>;
  /** For each request and each answer, 100 MB unless given. */
  readonly highestSize?: number;
  /**
   * Milliseconds after which an exchange is ended when nothing moves in either direction: six minutes unless given. The app
   * gives up sooner by itself, and is the one to decide.
   */
  readonly longestSilence?: number;
}

interface Target {
  readonly host: string;
  /** Where the host is. */
  readonly address: URL;
  readonly path: string;
  /** The caller's credentials are for another host. */
  readonly isStranger: boolean;
}

/** Shorter than servers keep an idle line, so that none is used at the moment when it closes. */
const idleTime = 4000;

/**
 * Stands before the host in the address of a redirect that leads away from the one whose credentials the caller has shown.
 * A browser shows them again wherever it is led within its origin.
 */
const strangerMark = '!';

class TooLarge extends Error {}

const callerLeft = Symbol('the caller has left');

/** Lets so many bytes through, and calls `moved` for each part of them. */
function atMost(size: number, moved: () => void): Transform {
  let left = size;
  return new Transform({
    transform(chunk: Uint8Array, _encoding, done) {
      moved();
      left -= chunk.length;
      if (left < 0) done(new TooLarge(`more than ${size} bytes`));
      else done(null, chunk);
    },
  });
}

/**
 * Has an agent keep lines open for one user each, told by their credentials: whatever confuses a host about where a request
 * ends can then reach nobody else.
 */
function keepUsersApart<Agent extends http.Agent>(agent: Agent): Agent {
  const nameOfHost = agent.getName.bind(agent);
  agent.getName = (options = {}) => {
    const { authorization, cookie } = (options.headers ?? {}) as http.OutgoingHttpHeaders;
    return JSON.stringify([nameOfHost(options), authorization, cookie]);
  };
  return agent;
}

/** A page of another origin may not use the gateway. What sends neither header is no browser's page. */
function isOwnCall({ host, origin, 'sec-fetch-site': site }: http.IncomingHttpHeaders): boolean {
  if (site !== undefined && site !== 'same-origin' && site !== 'none') return false;
  return origin === undefined || (URL.canParse(origin) && new URL(origin).host === host?.toLowerCase());
}

/** A name that a caller gave, as the log can show it. */
const named = (name = '') => JSON.stringify(name.slice(0, 100));

/**
 * Forwards "/gateway/<host>/..." to listed hosts, since a browser lets a page call its own origin only. The app shall
 * meet here what it would meet without a gateway: where a host gives no answer, neither does this.
 */
export class Gateway {
  readonly #places: ReadonlyMap<string, Place>;
  readonly #size: number;
  readonly #silence: number;
  readonly #here: () => string;
  readonly #log: (line: string) => void;
  readonly #agents = {
    'http:': keepUsersApart(new http.Agent({ keepAlive: true, timeout: idleTime })),
    'https:': keepUsersApart(new https.Agent({ keepAlive: true, timeout: idleTime })),
  };

  /** `here` tells the address of this server, which is not known before it listens. */
  constructor(options: GatewayOptions, here: () => string, log: (line: string) => void) {
    this.#places = new Map(Object.entries(options.hosts));
    this.#size = options.highestSize ?? 100 * 1024 * 1024;
    this.#silence = options.longestSilence ?? 6 * 60_000;
    this.#here = here;
    this.#log = log;
  }

  async forward(request: http.IncomingMessage, response: http.ServerResponse): Promise<void> {
    const { host, address, path, isStranger } = this.find(request);
    const { authorization, ...others } = request.headers;
    // Pages can't send files without their cookies, by which a host may take the user for the one before.
    const hasCookies = authorization === undefined || !/^(POST|PUT|PATCH)$/.test(request.method ?? '');
    const leadTo = (other: string) => {
      if (!this.#places.has(other)) return undefined;
      const mayKnow = authorization === undefined || (other === host && !isStranger);
      return `/gateway/${mayKnow ? '' : strangerMark}${other}`;
    };
    const end = new AbortController();
    const timer = setTimeout(() => end.abort(new Error(`nothing moved for ${this.#silence} ms`)), this.#silence);
    const moved = () => void timer.refresh();
    response.once('close', () => end.abort(callerLeft));
    try {
      const sent = headersForHost(isStranger ? others : request.headers, host);
      if (!hasCookies) delete sent.cookie;
      const answer = await this.#ask(request, address, path, sent, end.signal, moved);
      const headers = headersForApp(answer, new URL(`https://${host}${path}`), leadTo);
      if (!hasCookies) delete headers['set-cookie'];
      response.writeHead(answer.statusCode ?? 502, headers);
      await pipeline(answer, atMost(this.#size, moved), response, { signal: end.signal });
    } catch (error) {
      if (error instanceof TooLarge && !response.headersSent) {
        request.resume(); // the caller sends all before it listens
        throw new Refusal(413, 'The request is too large');
      }
      const { reason = error } = end.signal;
      if (reason !== callerLeft) this.#log(`gateway: no whole answer from ${host}: ${reason}`);
      hangUp(response);
    } finally {
      clearTimeout(timer);
    }
  }

  close(): void {
    for (const agent of Object.values(this.#agents)) agent.destroy();
  }

  /** What a request asks for. Throws a refusal when the gateway may not fetch it. */
  find({ url = '', headers }: http.IncomingMessage): Target {
    // A path of its own keeps the cookies of a host that name none below that host.
    const [, mark, name = '', path = ''] = /^\/gateway\/(!?)([^/?]*)(\/.*)$/.exec(url) ?? [];
    const host = name.toLowerCase().replace(/:443$/, '');
    const place = this.#places.get(host);
    if (!isOwnCall(headers)) {
      const { origin, 'sec-fetch-site': site } = headers;
      this.#log(`gateway: refused a call from ${named(origin ?? site)} that arrived for ${named(headers.host)}`);
      throw new Refusal(403, 'Only the app itself may call through the gateway');
    }
    if (!place) {
      this.#log(`gateway: refused a call for ${named(host)}; it leads to ${[...this.#places.keys()].join(', ')}`);
      throw new Refusal(403, 'The gateway does not lead to this host');
    }
    if (path.includes('#')) throw new Refusal(400, 'The path holds a fragment');
    if (climbs(path.replace(/\?.*/, ''))) throw new Refusal(400, 'The path leads upwards');
    const address = new URL(place === 'https' ? `https://${host}` : place === 'here' ? this.#here() : place);
    return { host, address, path, isStranger: mark === strangerMark };
  }

  #ask(
    request: http.IncomingMessage,
    { protocol, hostname, port }: URL,
    path: string,
    headers: http.OutgoingHttpHeaders,
    signal: AbortSignal,
    moved: () => void,
  ): Promise<http.IncomingMessage> {
    return new Promise((resolve, reject) => {
      const { request: open } = protocol === 'https:' ? https : http;
      const isKnown = headers.authorization !== undefined || headers.cookie !== undefined;
      const agent = isKnown && this.#agents[protocol === 'https:' ? 'https:' : 'http:'];
      const outgoing = open({ hostname, port, path, method: request.method, headers, agent, signal });
      outgoing.on('response', resolve).on('error', reject);
      const limited = atMost(this.#size, moved).on('error', (error) => outgoing.destroy(error));
      request.pipe(limited).pipe(outgoing);
    });
  }
}
