/*
 * Turns a client's requests into frames for one `ChatConnection` and passes that connection's
 * events on to its own listeners. `open` first settles the address from its parameters and the
 * token's claims, then connects, and later messages take their user from that address. The open
 * request doubles as the record that a caller wants a connection, so the network may come and go
 * without a new call. Requested suggestions go to the waiting request instead of the message
 * listeners. After `destroy`, `open` rejects.
 */
import { ChatConnection, type ConnectionOptions } from './connection.ts';
import { Dispatcher } from './dispatcher.ts';
import { coreError } from './errors.ts';
import type { ProfileFrame, ReceivedFrame, SentFrame } from './frames.ts';
import {
  type ChatMessage,
  completeMessage,
  isObject,
  type MessageInput,
  type SdkMetadata,
  type SkillMessage,
} from './messages.ts';
import { report } from './report.ts';
import type { ServiceAddress } from './services.ts';
import { Suggestions } from './suggestions.ts';
import type { ConnectionPlatform, ConnectionState } from './transport.ts';
import type { ChatParameters } from './urls.ts';
import { isValidMessage } from './validation.ts';

/** Server and user to connect to. Missing or empty parameters keep their current values. */
export type ConnectParameters = Partial<ChatParameters & { readonly URI: string }>;

/** Arguments of the listeners, by event. */
export interface CoreEvents {
  readonly open: readonly [];
  readonly state: readonly [state: ConnectionState];
  readonly 'message:received': readonly [message: SkillMessage];
}

export interface MetadataOptions {
  readonly sdkMetadata?: SdkMetadata;
}

const isMessage = (frame: ReceivedFrame): frame is SkillMessage =>
  'messagePayload' in frame && isObject(frame.messagePayload);

/** Keeps the connection open while the caller wants one, and converts input into messages. */
export class ChatService {
  readonly #events = new Dispatcher<CoreEvents>((event, error) => report(`${event} listener threw error`, error));
  readonly #connection: ChatConnection;
  readonly #suggestions = new Suggestions();
  readonly #stopFollowingNetwork: () => void;
  #address: ConnectionOptions['address'];
  /** Set by `open` and aborted by `close`. Network changes don't affect it. */
  #openRequest: AbortController | undefined;
  #isDestroyed = false;

  constructor(
    private readonly options: ConnectionOptions,
    platform: ConnectionPlatform,
  ) {
    this.#address = options.address;
    this.#connection = new ChatConnection(options, platform);
    this.#connection.on('open', () => this.#events.trigger('open'));
    this.#connection.on('state', (state) => this.#events.trigger('state', state));
    this.#connection.on('message:received', (frame) => this.#receive(frame));
    this.#stopFollowingNetwork = platform.network.onChange(({ online }) => this.#handleNetworkChange(online));
  }

  get address(): ServiceAddress {
    return this.#address;
  }

  async open(parameters: ConnectParameters = {}): Promise<void> {
    if (this.#isDestroyed) throw coreError('ConnectionExplicitClose');
    // Calls made before `close` share one controller, so a single `close` cancels them together.
    this.#openRequest ??= new AbortController();
    // Taken before the first wait, because `close` clears the field and a later `open` puts
    // another controller there.
    const { signal } = this.#openRequest;
    const requestedAddress = this.#addressWith(parameters);
    const isOtherServer = requestedAddress.URI !== this.#address.URI;
    const isOtherAddress =
      isOtherServer ||
      requestedAddress.channelId !== this.#address.channelId ||
      requestedAddress.userId !== this.#address.userId;
    // With an auth service the token decides on channel and user, so a difference in those is no
    // reason to disconnect. For a connection open as u1, `open({ userId: 'u2' })` returns at once
    // with an auth service, and reconnects without one.
    const mustDisconnect = isOtherAddress && (!this.options.authService || isOtherServer);
    if (this.#connection.isOpen() && !mustDisconnect) return;

    if (mustDisconnect && !this.#connection.isClosed()) await this.#connection.close();
    const address = await this.#identify(requestedAddress);
    // `close` may have been called while the old connection closed or the token was fetched.
    // Without this check the connection would open after the caller had given it up. The address
    // is still unchanged at this point.
    if (signal.aborted) throw coreError('ConnectionExplicitClose');
    this.#address = address;
    this.#connection.updateConnectionUrl(address);
    await this.#connection.open();
  }

  async close(): Promise<void> {
    this.#openRequest?.abort();
    this.#openRequest = undefined;
    await this.#connection.close();
  }

  isOpen(): boolean {
    return this.#connection.isOpen();
  }

  /** Resolves with the complete message as it was sent. `speechId` only applies to texts. */
  async send(input: MessageInput, speechId?: string, { sdkMetadata }: MetadataOptions = {}): Promise<ChatMessage> {
    const message = completeMessage(input, speechId);
    if (!isValidMessage(message)) throw coreError('MessageInvalid');
    // Metadata of the call wins over equal keys of the message: `{ a: 1, b: 1 }` and `{ b: 2 }`
    // give `{ a: 1, b: 2 }`. The user comes last, so it replaces any that the message carries.
    return this.#connection.send({
      ...message,
      ...(sdkMetadata && { sdkMetadata: { ...message.sdkMetadata, ...sdkMetadata } }),
      userId: this.#address.userId,
    });
  }

  async updateUser(details: ProfileFrame, { sdkMetadata }: MetadataOptions = {}): Promise<void> {
    await this.#connection.send({
      ...details,
      ...(sdkMetadata && { sdkMetadata: { ...details.sdkMetadata, ...sdkMetadata } }),
    });
  }

  async getSuggestions(query: string): Promise<readonly string[]> {
    const frame: SentFrame = { messagePayload: { query, threshold: 30, type: 'suggest' } };
    // If sending fails, the caller gets that error and no wait begins.
    await this.#connection.send(frame);
    return this.#suggestions.wait();
  }

  /** Undefined when the server requires no token. */
  async getAuthToken(): Promise<string | undefined> {
    return (await this.options.authService?.get())?.token;
  }

  on<Name extends keyof CoreEvents>(name: Name, listener: (...args: CoreEvents[Name]) => unknown): void {
    this.#events.bind(name, listener);
  }

  /** Closes the connection, which can't be opened again. */
  async destroy(): Promise<void> {
    this.#isDestroyed = true;
    this.#stopFollowingNetwork();
    this.#suggestions.end();
    // Started before the listeners are removed, so they still hear what closing reports
    // synchronously, and awaited after that.
    const closed = this.close();
    // A closing connection may still deliver messages.
    this.#events.unbind();
    await closed;
  }

  #addressWith({ URI, channelId, userId }: ConnectParameters): ConnectionOptions['address'] {
    return { ...this.#address, ...(URI && { URI }), ...(channelId && { channelId }), ...(userId && { userId }) };
  }

  /** Replaces the channel and the user with those of the token, if there is one. */
  async #identify(address: ConnectionOptions['address']): Promise<ConnectionOptions['address']> {
    const token = await this.options.authService?.get();
    if (!token) return address;
    return { ...address, channelId: `${token.getClaim('channelId')}`, userId: `${token.getClaim('userId')}` };
  }

  /**
   * Going offline closes the connection directly, because `close` of this class would also drop
   * the request that reconnecting depends on.
   */
  #handleNetworkChange(isOnline: boolean): void {
    // Before the first `open` and after `close` nobody wants a connection, so a returning network
    // mustn't create one.
    if (!this.#openRequest) return;
    // No caller needs the error: listeners learn about a failure from the state.
    if (isOnline) this.open().catch(() => {});
    else void this.#connection.close();
  }

  /**
   * Suggestions that nobody requested fall through to the message check, and a frame without an
   * object as payload is dropped.
   */
  #receive(frame: ReceivedFrame): void {
    if ('suggestions' in frame && this.#suggestions.hasRequested) this.#suggestions.answer(frame.suggestions);
    else if (isMessage(frame)) this.#events.trigger('message:received', frame);
  }
}
