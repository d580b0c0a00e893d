import * as http from 'node:http';
import * as https from 'node:https';
import { Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { headersForApp, headersForHost } from './gatewayHeaders.ts';
import { leadsUpwards } from './paths.ts';
import { closeConnection } from './respond.ts';
import { Refusal } from './route.ts';

/**
 * Where a host is reached: "https" under its own name, "here" in this server's own CRM services, or at another address.
 */
export type Place = 'https' | 'here' | `http://${string}` | `https://${string}`;

export interface GatewayOptions {
  /** The hosts that the app may call, by name, with the port unless it's 443. No other host can be reached. */
  readonly hosts: Readonly<Record<string, Place>>;
  /** Maximum size of each request and each response, in bytes. Defaults to 100 MB. */
  readonly maxSize?: number;
  /**
   * Milliseconds without any transfer after which an exchange is ended. Defaults to six minutes. The app's own timeouts
   * are shorter, so that the app decides when to give up.
   */
  readonly maxIdleTime?: number;
}

interface Target {
  readonly host: string;
  /** Address at which the host is reached. */
  readonly address: URL;
  readonly path: string;
  /** True if the caller's credentials belong to another host. */
  readonly isOtherHost: boolean;
}

/**
 * Milliseconds until an idle connection is closed. Must be shorter than on servers, so that no request uses a
 * connection that the server is closing.
 */
const idleTime = 4000;

/**
 * Marks the host in the URL of a redirect if the caller's credentials belong to another host, so that they aren't
 * forwarded. Browsers send them again after every redirect within the same origin.
 */
const otherHostMark = '!';

class TooLarge extends Error {}

const callerLeft = Symbol('the caller has left');

/** Returns a stream that fails after `size` bytes, and calls `onData` for each part. */
function limitSize(size: number, onData: () => void): Transform {
  let remaining = size;
  return new Transform({
    transform(chunk: Uint8Array, _encoding, done) {
      onData();
      remaining -= chunk.length;
      if (remaining < 0) done(new TooLarge(`more than ${size} bytes`));
      else done(null, chunk);
    },
  });
}

/**
 * Makes an agent use separate connections for each user, identified by their credentials. If a host misunderstands
 * where a request ends, this can't affect other users.
 */
function keepUsersApart<Agent extends http.Agent>(agent: Agent): Agent {
  const nameOfHost = agent.getName.bind(agent);
  agent.getName = (options = {}) => {
    const { authorization, cookie } = (options.headers ?? {}) as http.OutgoingHttpHeaders;
    return JSON.stringify([nameOfHost(options), authorization, cookie]);
  };
  return agent;
}

/**
 * Whether a request comes from the app. Pages of other origins may not use the gateway. A request with neither of these
 * two headers doesn't come from a page in a browser.
 */
function isOwnCall({ host, origin, 'sec-fetch-site': site }: http.IncomingHttpHeaders): boolean {
  if (site !== undefined && site !== 'same-origin' && site !== 'none') return false;
  return origin === undefined || (URL.canParse(origin) && new URL(origin).host === host?.toLowerCase());
}

/** Returns a name from a request in a form that can be logged. */
const quoteForLog = (name = '') => JSON.stringify(name.slice(0, 100));

/**
 * Forwards "/gateway/<host>/..." to listed hosts, since browsers let a page call only its own origin. The app must get
 * the same results as without a gateway: if a host doesn't respond, neither does the gateway.
 */
export class Gateway {
  readonly #places: ReadonlyMap<string, Place>;
  readonly #maxSize: number;
  readonly #maxIdleTime: number;
  readonly #getOwnUrl: () => string;
  readonly #log: (line: string) => void;
  readonly #agents = {
    'http:': keepUsersApart(new http.Agent({ keepAlive: true, timeout: idleTime })),
    'https:': keepUsersApart(new https.Agent({ keepAlive: true, timeout: idleTime })),
  };

  /** `getOwnUrl` returns the URL of this server, which is unknown until it's listening. */
  constructor(options: GatewayOptions, getOwnUrl: () => string, log: (line: string) => void) {
    this.#places = new Map(Object.entries(options.hosts));
    this.#maxSize = options.maxSize ?? 100 * 1024 * 1024;
    this.#maxIdleTime = options.maxIdleTime ?? 6 * 60_000;
    this.#getOwnUrl = getOwnUrl;
    this.#log = log;
  }

  async forward(request: http.IncomingMessage, response: http.ServerResponse): Promise<void> {
    const { host, address, path, isOtherHost } = this.findTarget(request);
    const { authorization, ...others } = request.headers;
    // Uploads with credentials are forwarded without cookies, which may belong to the previous user. Pages can't leave
    // cookies out.
    const hasCookies = authorization === undefined || !/^(POST|PUT|PATCH)$/.test(request.method ?? '');
    const gatewayPathOf = (other: string) => {
      if (!this.#places.has(other)) return undefined;
      const mayGetCredentials = authorization === undefined || (other === host && !isOtherHost);
      return `/gateway/${mayGetCredentials ? '' : otherHostMark}${other}`;
    };
    const end = new AbortController();
    const timer = setTimeout(
      () => end.abort(new Error(`nothing was transferred for ${this.#maxIdleTime} ms`)),
      this.#maxIdleTime,
    );
    const restartTimer = () => void timer.refresh();
    response.once('close', () => end.abort(callerLeft));
    try {
      const hostHeaders = headersForHost(isOtherHost ? others : request.headers, host);
      if (!hasCookies) delete hostHeaders.cookie;
      const answer = await this.#request(request, address, path, hostHeaders, end.signal, restartTimer);
      const headers = headersForApp(answer, new URL(`https://${host}${path}`), gatewayPathOf);
      if (!hasCookies) delete headers['set-cookie'];
      response.writeHead(answer.statusCode ?? 502, headers);
      await pipeline(answer, limitSize(this.#maxSize, restartTimer), response, { signal: end.signal });
    } catch (error) {
      if (error instanceof TooLarge && !response.headersSent) {
        request.resume(); // The caller sends everything before it reads the response.
        throw new Refusal(413, 'The request is too large');
      }
      const { reason = error } = end.signal;
      if (reason !== callerLeft) this.#log(`gateway: incomplete response from ${host}: ${reason}`);
      closeConnection(response);
    } finally {
      clearTimeout(timer);
    }
  }

  close(): void {
    for (const agent of Object.values(this.#agents)) agent.destroy();
  }

  /** Returns the target of a request. Throws a `Refusal` if the gateway may not forward it. */
  findTarget({ url = '', headers }: http.IncomingMessage): Target {
    // The path after the host is required. Without it, cookies that have no path of their own would be valid for all
    // hosts.
    const [, mark, name = '', path = ''] = /^\/gateway\/(!?)([^/?]*)(\/.*)$/.exec(url) ?? [];
    const host = name.toLowerCase().replace(/:443$/, '');
    const place = this.#places.get(host);
    if (!isOwnCall(headers)) {
      const { origin, 'sec-fetch-site': site } = headers;
      this.#log(
        `gateway: refused a request from ${quoteForLog(origin ?? site)} that arrived for ${quoteForLog(headers.host)}`,
      );
      throw new Refusal(403, 'Only the app itself may call through the gateway');
    }
    if (!place) {
      this.#log(
        `gateway: refused a request for ${quoteForLog(host)}; allowed hosts: ${[...this.#places.keys()].join(', ')}`,
      );
      throw new Refusal(403, 'The gateway does not forward requests to this host');
    }
    if (path.includes('#')) throw new Refusal(400, 'The path contains a fragment');
    if (leadsUpwards(path.replace(/\?.*/, ''))) throw new Refusal(400, 'The path leads upwards');
    const address = new URL(place === 'https' ? `https://${host}` : place === 'here' ? this.#getOwnUrl() : place);
    return { host, address, path, isOtherHost: mark === otherHostMark };
  }

  #request(
    request: http.IncomingMessage,
    { protocol, hostname, port }: URL,
    path: string,
    headers: http.OutgoingHttpHeaders,
    signal: AbortSignal,
    onData: () => void,
  ): Promise<http.IncomingMessage> {
    return new Promise((resolve, reject) => {
      const { request: open } = protocol === 'https:' ? https : http;
      const hasCredentials = headers.authorization !== undefined || headers.cookie !== undefined;
      const agent = hasCredentials && this.#agents[protocol === 'https:' ? 'https:' : 'http:'];
      const outgoing = open({ hostname, port, path, method: request.method, headers, agent, signal });
      outgoing.on('response', resolve).on('error', reject);
      const limited = limitSize(this.#maxSize, onData).on('error', (error) => outgoing.destroy(error));
      request.pipe(limited).pipe(outgoing);
    });
  }
}
