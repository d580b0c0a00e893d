import { abnormalCloseCode, type Socket, type SocketClose, type SocketData } from 'platform';
import { Constants } from '../constants.ts';
import { Deferred } from './deferred.ts';
import { coreError } from './errors.ts';
import { authFrame, isPing, pingFrame, type SentFrame } from './frames.ts';
import { parseFrame } from './parseFrame.ts';
import { Timers } from './timers.ts';
import { BaseConnection, ConnectionEvent, ConnectionState } from './transport.ts';

const pingInterval = 30_000;
const pongTimeout = 10_000;
/** A server that rejects the token closes the socket within this time. */
const tokenCheckTimeout = 10_000;
/** Dead connections never answer the closing handshake, and some browsers wait minutes for it. */
const closeTimeout = 5_000;

export interface RetryOptions {
  /** Time between two attempts, in milliseconds. */
  readonly retryInterval: number;
  /** Maximum number of attempts after the first one. */
  readonly retryMaxAttempts: number;
}

/** Exchanges frames over a socket. Whenever the connection breaks, a new socket replaces it. */
export class WebSocketConnection extends BaseConnection {
  readonly #timers = new Timers<'retry' | 'heartBeat' | 'pong' | 'refresh' | 'token' | 'goodbye'>();
  #socket: Socket | undefined;
  #opening: Deferred | undefined;
  #closing: Deferred | undefined;
  #retryAttempt = 0;
  /**
   * True when the server has probably accepted the token: a while after it was sent, or as soon as another frame is
   * sent.
   */
  #isTokenValid = false;
  /** True while the connection closes in order to open again. */
  #isRestarting = false;

  constructor(
    private readonly retries: RetryOptions,
    ...base: ConstructorParameters<typeof BaseConnection>
  ) {
    super(...base);
  }

  async close(): Promise<void> {
    this.#isRestarting = false;
    if (!this.isClosed()) await this.#disconnect();
  }

  async send<Sent extends SentFrame>(frame: Sent): Promise<Sent> {
    if (!this.#socket || !this.isOpen()) throw coreError('ConnectionNone');
    try {
      this.#socket.send(JSON.stringify(frame));
    } catch (error) {
      throw coreError('NetworkFailure', error);
    }
    this.#isTokenValid = true;
    if (!isPing(frame)) {
      this.dispatcher.trigger(ConnectionEvent.Message, frame);
      this.dispatcher.trigger(ConnectionEvent.MessageSent, frame);
    }
    return frame;
  }

  protected connect(): Promise<void> {
    // Don't wait for the old socket to close: its connection may be dead.
    if (this.#closing) this.#end();
    if (this.#opening) return this.#opening.promise;
    const opening = new Deferred();
    this.#opening = opening;
    this.setState(ConnectionState.Connecting);
    // A listener may have closed the connection, or a retry may already be connecting.
    if (this.#opening === opening && !this.#socket) this.#openSocket();
    return opening.promise;
  }

  #disconnect(): Promise<void> {
    if (this.#closing) return this.#closing.promise;
    const closing = new Deferred();
    this.#closing = closing;
    this.#timers.stopAll();
    this.setState(ConnectionState.Closing);
    if (this.#closing !== closing) return closing.promise; // a listener reopened the connection
    if (this.#socket) {
      this.#timers.start('goodbye', closeTimeout, () => this.#end());
      this.#socket.close();
    } else {
      this.#end();
    }
    return closing.promise;
  }

  async #restart(): Promise<void> {
    this.#isRestarting = true;
    await this.#disconnect();
    if (!this.#isRestarting) return;
    this.#isRestarting = false;
    // No caller needs the error: listeners learn about a failure from the state.
    await this.open().catch(() => {});
  }

  #openSocket(): void {
    this.#timers.stopAll();
    this.#isTokenValid = false;
    const ifCurrent = (handle: () => void) => {
      // Ignores events of abandoned sockets.
      if (this.#socket === socket) handle();
    };
    let socket: Socket;
    try {
      socket = this.platform.sockets.open(this.url, {
        open: () => ifCurrent(() => this.#onSocketOpen(socket)),
        message: (data) => ifCurrent(() => this.#onMessage(data)),
        close: (close) => ifCurrent(() => this.#onSocketClose(close)),
      });
    } catch (error) {
      this.#retry();
      this.dispatcher.trigger(ConnectionEvent.Error, error);
      return;
    }
    this.#socket = socket;
  }

  async #onSocketOpen(socket: Socket): Promise<void> {
    const isCurrent = () => this.#socket === socket && this.isOpen();
    this.setState(ConnectionState.Open);
    if (this.authService) {
      try {
        const { token } = await this.authService.get();
        if (!isCurrent()) return;
        await this.send(authFrame(token));
      } catch (error) {
        if (!isCurrent()) return;
        this.#opening?.reject(error);
        this.#opening = undefined;
        await this.close();
        return;
      }
      this.#isTokenValid = false;
      this.#timers.start('token', tokenCheckTimeout, () => {
        this.#isTokenValid = true;
      });
    }
    if (!isCurrent()) return;
    this.#timers.start('heartBeat', pingInterval, () => this.#ping());
    this.#timers.start('refresh', Constants.TIME.MIN_FIFTY, () => this.#restart());
    this.#retryAttempt = 0;
    this.#opening?.resolve();
    this.#opening = undefined;
    this.dispatcher.trigger(ConnectionEvent.Open);
  }

  #ping(): void {
    this.#timers.start('heartBeat', pingInterval, () => this.#ping());
    this.#timers.start('pong', pongTimeout, () => this.#restart());
    this.send(pingFrame).catch(() => {}); // if it fails, the missing pong restarts the connection
  }

  #onMessage(data: SocketData): void {
    try {
      const frame = parseFrame(data);
      if (frame === 'pong') this.#timers.stop('pong');
      else this.emitReceived(frame);
    } catch (error) {
      this.dispatcher.trigger(ConnectionEvent.Error, error);
    }
  }

  #onSocketClose(close: SocketClose): void {
    this.#socket = undefined;
    this.#timers.stopAll();
    if (this.#closing) this.#end(close);
    else if (close.code === abnormalCloseCode) {
      this.#retry(close);
      this.dispatcher.trigger(ConnectionEvent.Error, coreError('NetworkFailure', close));
    } else if (this.authService && !this.#isTokenValid) this.#end(close, 'AuthExpiredToken');
    else this.#retry(close);
  }

  #retry(close?: SocketClose): void {
    if (this.#retryAttempt >= this.retries.retryMaxAttempts) {
      this.#end(close, 'NetworkFailure');
      return;
    }
    this.#retryAttempt++;
    this.#timers.start('retry', this.retries.retryInterval, () => this.#openSocket());
    if (this.isOpen()) this.setState(ConnectionState.Connecting);
  }

  /** Settles all pending promises and resets the state, so that the connection can be opened again. */
  #end(
    close?: SocketClose,
    reason: 'ConnectionExplicitClose' | 'AuthExpiredToken' | 'NetworkFailure' = 'ConnectionExplicitClose',
  ): void {
    const [opening, closing] = [this.#opening, this.#closing];
    this.#socket = undefined;
    this.#opening = undefined;
    this.#closing = undefined;
    this.#timers.stopAll();
    this.#retryAttempt = 0;
    this.#isTokenValid = false;
    this.setState(ConnectionState.Closed);
    opening?.reject(coreError(reason, close));
    closing?.resolve();
    this.dispatcher.trigger(ConnectionEvent.Close, close);
  }
}
