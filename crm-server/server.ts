import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { Assistant } from './assistant.ts';
import { AssistantSockets } from './assistantSockets.ts';
import { CrmServices } from './crmServices.ts';
import { type Dialects, parseDialects } from './dialects.ts';
import { isServed } from './dispatch.ts';
import type { Fault } from './faults.ts';
import { Gateway, type GatewayOptions } from './gateway.ts';
import { GatewaySockets } from './gatewaySockets.ts';
import type { RequestLog } from './requestLog.ts';
import { answerOf, send } from './respond.ts';
import { Refusal } from './route.ts';
import { sampleGeocoder } from './sampleHost.ts';
import { sampleSeed } from './sampleSeed.ts';
import { Site } from './site.ts';
import { type AppContent, type Seed, State } from './state.ts';
import { isForSocket, refuse } from './upgrade.ts';

export interface ServerOptions {
  /** Defaults to a free port. */
  readonly port?: number;
  /** Network address to listen on. By default, only this machine can connect. */
  readonly host?: string;
  /** Folder of the app's built files, or a function that serves them unbuilt. */
  readonly site?: string | SiteHandler;
  readonly seed?: Seed;
  readonly faults?: readonly Fault[];
  /** Variations of the services. Defaults to those in the environment variable CRM_DIALECTS. */
  readonly dialects?: Dialects;
  readonly gateway?: GatewayOptions;
  /** Called with a line for each failure that isn't reported to a caller. */
  readonly log?: (line: string) => void;
}

/** Responds to requests for the app's files. Calls `next` for all others. */
export type SiteHandler = (request: IncomingMessage, response: ServerResponse, next: (error?: unknown) => void) => void;

export interface CrmServer {
  readonly url: string;
  /** Requests to the CRM services. Those that the gateway forwards to another server are in that server's log. */
  readonly requests: RequestLog;
  /** The assistant that answers in the chat. */
  readonly assistant: Assistant;
  /** Changes the content that the app can download: a new version of its definition, a sandbox, scripts ... */
  publish(content: AppContent): void;
  /** Adds a fault. Returns the function that removes it. */
  fail(fault: Fault): () => void;
  /** Also ends open connections. The port is free afterwards. */
  close(): Promise<void>;
}

function urlOf(server: Server): string {
  const bound = server.address();
  if (bound === null || typeof bound === 'string') throw new Error('The server is not listening on a port');
  const { address, family, port } = bound;
  if (address === '0.0.0.0' || address === '::') return `http://127.0.0.1:${port}`;
  return `http://${family === 'IPv6' ? `[${address}]` : address}:${port}`;
}

/**
 * Milliseconds until an idle connection is closed. Must be longer than a busy machine can ever pause: a request that is
 * sent while the connection closes gets no answer.
 */
const keepAliveTimeout = 10 * 60_000;

/** Starts a CRM server that shares nothing with others in the same process. */
export async function startServer(options: ServerOptions = {}): Promise<CrmServer> {
  const { port = 0, host = '127.0.0.1', seed = sampleSeed, faults = [], log = () => {} } = options;
  const dialects = options.dialects ?? parseDialects(process.env.CRM_DIALECTS ?? '');
  const closing = new AbortController();
  const state = new State(seed, typeof options.site === 'string' ? options.site : undefined);
  const services = new CrmServices(state, closing.signal, dialects);
  for (const fault of faults) services.faults.add(fault);
  const site = typeof options.site === 'string' ? new Site(options.site) : undefined;
  const serveUnbuilt = typeof options.site === 'function' ? options.site : undefined;
  const hosts = { [sampleGeocoder]: 'here', ...options.gateway?.hosts } as const;
  const gateway = new Gateway({ ...options.gateway, hosts }, () => urlOf(server), log);
  const gatewaySockets = new GatewaySockets(gateway, log);
  const assistantSockets = new AssistantSockets(state.assistant, services, closing.signal);

  async function serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const [path = '', query] = (request.url ?? '').split(/\?(.*)/s, 2);
    if (path.startsWith('/gateway/')) return gateway.forward(request, response);
    if (site && !isServed(path) && (await site.serve(request, response, path))) return;
    if (serveUnbuilt && !isServed(path)) {
      await new Promise<void>((next, fail) =>
        serveUnbuilt(request, response, (error) => (error ? fail(error) : next())),
      );
    }
    await services.serve(request, response, path, new URLSearchParams(query));
  }

  // On a slow connection, a large file may take hours to arrive. The gateway and the app have their own timeouts for
  // stalled requests.
  const server = createServer({ keepAliveTimeout, requestTimeout: 0 }, (request, response) => {
    serve(request, response).catch((error: unknown) => {
      if (closing.signal.aborted || response.destroyed) return; // no caller is left to answer
      if (error instanceof Refusal) return send(response, answerOf(error));
      log(
        `${request.method} ${request.url?.replace(/\?.*/s, '')} failed: ${error instanceof Error ? error.stack : error}`,
      );
      if (response.headersSent) response.destroy();
      else send(response, answerOf(new Refusal(500, 'The server failed')));
    });
  });
  server.on('upgrade', (request, connection, head) => {
    if (!isForSocket(request)) refuse(connection, 400);
    else if (request.url?.startsWith('/gateway/')) gatewaySockets.forward(request, connection, head);
    else assistantSockets.accept(request, connection, head).catch(() => connection.destroy()); // the server is closing
  });
  server.listen(port, host);
  await once(server, 'listening');

  let closed: Promise<unknown> | undefined;
  return {
    url: urlOf(server),
    requests: services.requests,
    assistant: state.assistant,
    publish(content) {
      state.app = { ...state.app, ...content };
    },
    fail: (fault) => services.faults.add(fault),
    async close() {
      if (!closed) {
        closed = once(server, 'close');
        closing.abort();
        server.close();
        server.closeAllConnections();
        gateway.close();
        gatewaySockets.close();
        assistantSockets.close();
      }
      await closed;
    },
  };
}
