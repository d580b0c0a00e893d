import { Dispatcher } from './dispatcher.ts';
import type { SentFrame } from './frames.ts';
import { LongPollConnection } from './longPoll.ts';
import { report } from './report.ts';
import { type RetryOptions, WebSocketConnection } from './socket.ts';
import { Timers } from './timers.ts';
import type { AuthTokenService } from './token.ts';
import {
  type BaseConnection,
  ConnectionEvent,
  type ConnectionEvents,
  type ConnectionPlatform,
  type ConnectionState,
} from './transport.ts';
import { type ChatParameters, getLongPollURL, getWebSocketURL } from './urls.ts';

export interface ConnectionAddress extends ChatParameters {
  /** The server's host, without a scheme. */
  readonly URI: string;
  readonly isTLS: boolean;
  readonly channel?: string | undefined;
}

export interface ConnectionOptions extends RetryOptions {
  readonly address: ConnectionAddress;
  /** Whether to fall back to long polling if no socket can be opened. */
  readonly isLongPoll: boolean;
  /** Undefined when the server requires no token. */
  readonly authService?: AuthTokenService | undefined;
}

/** With long polling as a fallback, there's no need to wait long for a socket. */
const retriesBeforeLongPoll: RetryOptions = { retryInterval: 2_000, retryMaxAttempts: 5 };
const socketRetryInterval = 300_000;

const socketUrl = ({ URI, isTLS, channel, ...parameters }: ConnectionAddress) =>
  getWebSocketURL(URI, parameters, isTLS, channel);
const longPollUrl = ({ URI, isTLS, ...parameters }: ConnectionAddress) => getLongPollURL(URI, parameters, isTLS);

/** The connection to the assistant's server, over a socket or by long polling. */
export class ChatConnection {
  readonly #dispatcher = new Dispatcher<ConnectionEvents>((event, error) => report(`${event} listener error`, error));
  readonly #timers = new Timers<'upgrade'>();
  readonly #webSocket: WebSocketConnection;
  #longPoll: LongPollConnection | undefined;
  #currentTransport: BaseConnection;
  #address: ConnectionAddress;
  /** True between `open` and `close`. */
  #shouldBeOpen = false;

  constructor(
    private readonly options: ConnectionOptions,
    private readonly platform: ConnectionPlatform,
  ) {
    this.#address = options.address;
    this.#webSocket = new WebSocketConnection(
      options.isLongPoll ? retriesBeforeLongPoll : options,
      socketUrl(options.address),
      options.authService,
      this.#dispatcherFor(() => this.#webSocket),
      platform,
    );
    this.#currentTransport = this.#webSocket;
  }

  async open(): Promise<void> {
    this.#shouldBeOpen = true;
    try {
      await this.#webSocket.open();
    } catch (error) {
      if (!this.options.isLongPoll || !this.#shouldBeOpen) throw error;
      return this.#useLongPoll();
    }
    this.#timers.stopAll();
    this.#currentTransport = this.#webSocket;
    await this.#longPoll?.close();
  }

  /** Also cancels pending attempts to return to the socket. */
  async close(): Promise<void> {
    this.#shouldBeOpen = false;
    this.#timers.stopAll();
    await Promise.all([this.#webSocket.close(), this.#longPoll?.close()]);
  }

  send<Sent extends SentFrame>(frame: Sent): Promise<Sent> {
    return this.#currentTransport.send(frame);
  }

  isOpen(): boolean {
    return this.#currentTransport.isOpen();
  }

  isClosed(): boolean {
    return this.#currentTransport.isClosed();
  }

  getState(): ConnectionState {
    return this.#currentTransport.getState();
  }

  /** Takes effect the next time the connection is opened. */
  updateConnectionUrl(address: ConnectionAddress): void {
    this.#address = address;
    this.#webSocket.updateConnectionUrl(socketUrl(address));
    this.#longPoll?.updateConnectionUrl(longPollUrl(address));
  }

  on<Name extends keyof ConnectionEvents>(name: Name, listener: (...args: ConnectionEvents[Name]) => unknown): void {
    this.#dispatcher.bind(name, listener);
  }

  off<Name extends keyof ConnectionEvents>(name?: Name, listener?: (...args: ConnectionEvents[Name]) => unknown): void {
    this.#dispatcher.unbind(name, listener);
  }

  async #useLongPoll(): Promise<void> {
    this.#longPoll ??= new LongPollConnection(
      longPollUrl(this.#address),
      this.options.authService,
      this.#dispatcherFor(() => this.#longPoll),
      this.platform,
    );
    this.#currentTransport = this.#longPoll;
    await this.#longPoll.open();
    if (!this.#shouldBeOpen) return;
    this.#timers.start('upgrade', socketRetryInterval, () => {
      // Listeners learn about a failure from the state.
      this.open().catch(() => {});
    });
  }

  /** Returns a dispatcher that passes on frames from any transport, but other events only from the current one. */
  #dispatcherFor(transport: () => BaseConnection | undefined): Pick<Dispatcher<ConnectionEvents>, 'trigger'> {
    const alwaysReported: readonly string[] = [
      ConnectionEvent.Message,
      ConnectionEvent.MessageReceived,
      ConnectionEvent.MessageSent,
    ];
    return {
      trigger: (name, ...args) => {
        if (transport() === this.#currentTransport || alwaysReported.includes(name))
          this.#dispatcher.trigger(name, ...args);
      },
    };
  }
}
