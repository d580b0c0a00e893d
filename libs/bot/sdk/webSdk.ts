import type { MessageInput } from '../core/messages.ts';
import { report } from '../core/report.ts';
import type { ChatPlatform, VoiceMessage } from '../core/services.ts';
import type { ConnectionState } from '../core/transport.ts';
import type { ChatParameters } from '../core/urls.ts';
import { ChatEvent, type ChatEventDispatcher, type ChatEvents, generateEventDispatcher } from '../events.ts';
import type { ChatSettings } from './settings.ts';

export interface SendOptions {
  /** Sends the message without storing or showing it. */
  readonly hidden?: boolean;
  /** False to bypass the host's delegates. */
  readonly delegate?: boolean;
}

export interface UserDetails {
  readonly profile: Readonly<Record<string, unknown>>;
}

/** The chat client. It connects when `connect` is called. */
export class WebSDK {
  static readonly EVENT = ChatEvent;
  readonly #events: ChatEventDispatcher = generateEventDispatcher(report);

  constructor(
    protected readonly settings: ChatSettings,
    protected readonly platform: ChatPlatform,
  ) {}

  /** Rejects with an error named by `CoreError`. "ready" follows the first attempt, whether or not it succeeded. */
  async connect(_parameters?: Partial<ChatParameters & { readonly URI: string }>): Promise<void> {
    throw new Error('NetworkFailure');
  }

  async disconnect(): Promise<void> {}

  isConnected(): boolean {
    return false;
  }

  /** Resolves once the message has been handed to the connection. */
  async sendMessage(_message: MessageInput, _options?: SendOptions): Promise<void> {
    throw new Error('ConnectionNone');
  }

  /** Tells the assistant about the user. */
  async updateUser(_details: UserDetails): Promise<void> {
    throw new Error('ConnectionNone');
  }

  /**
   * Resolves once the user is heard. `onSpeechRecognition` receives what the voice server understood, or undefined when
   * the client found an error.
   */
  async startVoiceRecording(
    _onSpeechRecognition: (message: VoiceMessage | undefined) => void,
    _onSpeechNetworkChange: (state: ConnectionState) => void,
  ): Promise<void> {
    throw new Error('RecognitionNotAvailable');
  }

  async stopVoiceRecording(): Promise<void> {}

  /** Deletes what the client has stored of all conversations of all users. */
  clearAllConversationsHistory(): void {}

  on<Name extends ChatEvent>(name: Name, listener: (...args: ChatEvents[Name]) => unknown): void {
    this.#events.bind(name, listener);
  }

  /** Without arguments, removes all listeners. */
  off<Name extends ChatEvent>(name?: Name, listener?: (...args: ChatEvents[Name]) => unknown): void {
    this.#events.unbind(name, listener);
  }

  /** Ends the connection and everything the client started. It cannot be used afterwards. */
  async destroy(): Promise<void> {}
}
