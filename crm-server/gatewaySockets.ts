import * as http from 'node:http';
import * as https from 'node:https';
import type { Duplex } from 'node:stream';
import type { Gateway } from './gateway.ts';
import { headersForHost } from './gatewayHeaders.ts';
import { refuse, statusOf } from './upgrade.ts';

/** Milliseconds that a host may take to accept a socket. */
const handshakeTimeout = 30_000;

const handshakeHeaders = /^sec-websocket-(key|version|protocol|extensions|accept)$/;

const handshakeOf = (headers: http.IncomingHttpHeaders): http.OutgoingHttpHeaders => ({
  ...Object.fromEntries(Object.entries(headers).filter(([name]) => handshakeHeaders.test(name))),
  connection: 'Upgrade',
  upgrade: 'websocket',
});

const writeHeaders = (headers: http.OutgoingHttpHeaders) =>
  Object.entries(headers)
    .map(([name, value]) => `${name}: ${value}\r\n`)
    .join('');

/** Forwards sockets at "/gateway/<host>/..." to the hosts that the gateway lists. */
export class GatewaySockets {
  readonly #connections = new Set<Duplex>();

  constructor(
    private readonly gateway: Gateway,
    private readonly log: (line: string) => void,
  ) {}

  forward(request: http.IncomingMessage, app: Duplex, head: Buffer): void {
    this.#track(app);
    let target: ReturnType<Gateway['findTarget']>;
    try {
      target = this.gateway.findTarget(request);
    } catch (error) {
      refuse(app, statusOf(error));
      return;
    }
    const { host, address, path } = target;
    const { protocol, hostname, port } = address;
    const headers = { ...headersForHost(request.headers, host), ...handshakeOf(request.headers) };
    const { request: open } = protocol === 'https:' ? https : http;
    const outgoing = open({ hostname, port, path, headers, agent: false, timeout: handshakeTimeout });
    app.once('close', () => outgoing.destroy());
    outgoing.on('timeout', () => outgoing.destroy(new Error('no answer in time')));
    outgoing.on('error', (error) => {
      if (!app.destroyed) this.log(`gateway: no socket from ${host}: ${error}`);
      app.destroy();
    });
    outgoing.on('response', (answer) => {
      refuse(app, answer.statusCode ?? 502);
      answer.destroy();
    });
    outgoing.on('upgrade', (answer, connection, firstBytes) => {
      this.#track(connection);
      connection.setTimeout(0);
      connection.once('close', () => app.destroy());
      app.once('close', () => connection.destroy());
      app.write(`HTTP/1.1 101 Switching Protocols\r\n${writeHeaders(handshakeOf(answer.headers))}\r\n`);
      app.write(firstBytes);
      connection.write(head);
      connection.pipe(app).pipe(connection);
    });
    outgoing.end();
  }

  close(): void {
    for (const connection of this.#connections) connection.destroy();
  }

  #track(connection: Duplex): void {
    this.#connections.add(connection);
    // A "close" event follows every error.
    connection.on('error', () => {}).once('close', () => this.#connections.delete(connection));
  }
}
