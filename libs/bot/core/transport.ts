import type { Platform, SocketClose } from 'platform';
import type { Dispatcher } from './dispatcher.ts';
import { coreError } from './errors.ts';
import type { ReceivedFrame, SentFrame } from './frames.ts';
import type { AuthTokenService } from './token.ts';

/** Hosts receive these numbers, so they must not change. */
export const ConnectionState = { Connecting: 0, Open: 1, Closing: 2, Closed: 3 } as const;
export type ConnectionState = (typeof ConnectionState)[keyof typeof ConnectionState];

export const ConnectionEvent = {
  Open: 'open',
  Close: 'close',
  Error: 'error',
  Message: 'message',
  MessageReceived: 'message:received',
  MessageSent: 'message:sent',
  State: 'state',
} as const;

/** Arguments of the listeners, by event. */
export interface ConnectionEvents {
  readonly open: readonly [];
  /** Undefined if no socket was involved. */
  readonly close: readonly [close: SocketClose | undefined];
  readonly error: readonly [error: unknown];
  readonly message: readonly [frame: ReceivedFrame | SentFrame];
  readonly 'message:received': readonly [frame: ReceivedFrame];
  readonly 'message:sent': readonly [frame: SentFrame];
  readonly state: readonly [state: ConnectionState];
}

export type ConnectionPlatform = Pick<Platform, 'http' | 'network' | 'sockets'>;

/** Base class of the transports to the server. */
export abstract class BaseConnection {
  #state: ConnectionState = ConnectionState.Closed;

  constructor(
    protected url: string,
    /** Undefined when the server requires no token. */
    protected readonly authService: AuthTokenService | undefined,
    protected readonly dispatcher: Pick<Dispatcher<ConnectionEvents>, 'trigger'>,
    protected readonly platform: ConnectionPlatform,
  ) {}

  getState(): ConnectionState {
    return this.#state;
  }

  isOpen(): boolean {
    return this.#state === ConnectionState.Open;
  }

  isClosed(): boolean {
    return this.#state === ConnectionState.Closed;
  }

  /** Takes effect with the next socket or request. */
  updateConnectionUrl(url: string): void {
    this.url = url;
  }

  /** Resolves when frames can be sent. */
  async open(): Promise<void> {
    if (this.isOpen()) return;
    if (!this.platform.network.state.online) throw coreError('NetworkOffline');
    await this.connect();
  }

  /** Connects, or joins an attempt that is already in progress. */
  protected abstract connect(): Promise<void>;
  abstract close(): Promise<void>;
  /** Resolves with the frame when it has been sent. The server doesn't confirm receipt. */
  abstract send<Sent extends SentFrame>(frame: Sent): Promise<Sent>;

  protected setState(state: ConnectionState): void {
    this.#state = state;
    this.dispatcher.trigger(ConnectionEvent.State, state);
  }

  protected emitReceived(frame: ReceivedFrame): void {
    this.dispatcher.trigger(ConnectionEvent.Message, frame);
    this.dispatcher.trigger(ConnectionEvent.MessageReceived, frame);
  }
}
