import { SDK_VERSION } from '../constants.ts';
import { Conversation, type SendOptions } from '../conversation/conversation.ts';
import { ConversationHistory, clearAllHistories, clearHistoryOf } from '../conversation/history.ts';
import { LanguageSelection } from '../conversation/language.ts';
import type { DatedMessage } from '../conversation/renderer.ts';
import type { ConnectParameters } from '../core/chatService.ts';
import type { ChatMessage, ConversationMessage, MessageInput } from '../core/messages.ts';
import { isValidLocale, RecognitionLocale } from '../core/recognitionLocale.ts';
import { report, warn } from '../core/report.ts';
import type {
  ChatPlatform,
  RecognitionCallbacks,
  SpeechOutput,
  SpeechVoice,
  VoiceMessage,
  VoicePreference,
} from '../core/services.ts';
import type { ConnectionState } from '../core/transport.ts';
import type { WebCore } from '../core/webCore.ts';
import { ChatEvent, type ChatEventDispatcher, type ChatEvents, generateEventDispatcher } from '../events.ts';
import { type ChatServices, createCore } from './createCore.ts';
import { areGiven } from './givenArguments.ts';
import { mergeSettings } from './mergeSettings.ts';
import type { ChatDelegate, ChatLanguage, ChatSettings, MergedSettings, WebViewConfig } from './settings.ts';
import { SpokenAnswers } from './spokenAnswers.ts';

export interface UserDetails {
  readonly profile: Readonly<Record<string, unknown>>;
}

export interface ConversationRecord {
  readonly messages: readonly DatedMessage[];
  readonly messagesCount: number;
  readonly unreadCount: number;
  readonly userId: string;
}

/** What a client consists of, for one that has a window. */
export interface ClientParts {
  readonly settings: MergedSettings;
  readonly core: WebCore;
  readonly events: ChatEventDispatcher;
  readonly language: LanguageSelection;
  readonly conversation: Conversation;
}

const sdkMetadata = { version: SDK_VERSION };

/**
 * The chat client, without a window of its own: the host shows what the events tell. Failures are errors named by
 * `CoreError`.
 *
 *     const client = new WebSDK({ URI: 'assistant.example.com', channelId, enableHeadless: true }, platform);
 *     client.on('message:received', ({ messagePayload }) => show(messagePayload));
 *     await client.connect();
 */
export class WebSDK {
  static readonly EVENT = ChatEvent;
  static readonly THEME = { CLASSIC: 'classic', DEFAULT: 'default', FERNWICK_DARK: 'fernwick-dark' } as const;
  static readonly SPEECH_LOCALE = RecognitionLocale;
  static readonly Version = SDK_VERSION;

  protected readonly parts: ClientParts;
  readonly #platform: ChatPlatform;
  readonly #history: ConversationHistory;
  readonly #spokenAnswers: SpokenAnswers;
  #hasTriedToConnect = false;

  /** Connects only when `connect` is called. */
  constructor(given: ChatSettings, platform: ChatPlatform, services: ChatServices = {}) {
    const settings = mergeSettings(given, platform.device.locales);
    const core = createCore(settings, platform, services);
    core.setRecognitionLocale(settings.speechLocale);
    this.#platform = platform;
    this.#spokenAnswers = new SpokenAnswers(core, settings);
    const { name, userId, messageCacheSizeLimit: limit, storageType } = settings;
    const chosenStore = storageType === 'sessionStorage' ? platform.sessionStore : platform.localStore;
    // Nobody could find again what was stored for a user whose id is new with each start.
    const store = given.userId ? chosenStore : undefined;
    this.#history = new ConversationHistory({ name, userId, limit, store });
    const shared = { settings, core, events: generateEventDispatcher(report) };
    const language = new LanguageSelection({ ...shared, store, locales: platform.device.locales });
    const onSessionEnd = () => this.endSession();
    const conversation = new Conversation({ ...shared, language, history: this.#history, onSessionEnd });
    this.parts = { ...shared, language, conversation };
    // Pages find it there.
    Object.assign(globalThis, { WebSDK: new.target });
  }

  /**
   * Resolves once messages can be sent. "ready" follows the first attempt, whether or not it succeeded. Afterwards the
   * client replaces broken lines by itself and reports each change as "networkstatuschange".
   */
  async connect(parameters?: ConnectParameters): Promise<void> {
    try {
      await this.parts.conversation.connect(parameters);
    } finally {
      if (!this.#hasTriedToConnect) {
        this.#hasTriedToConnect = true;
        this.parts.events.trigger('ready');
      }
    }
  }

  async disconnect(): Promise<void> {
    if (this.parts.settings.enableSpeech) this.#stopListening();
    this.parts.core.cancelTTS();
    await this.parts.core.disconnect();
  }

  isConnected(): boolean {
    return this.parts.core.isConnected();
  }

  /** Resolves once the message has been handed to the connection. The server doesn't confirm that it got it. */
  sendMessage(message: MessageInput, options?: SendOptions): Promise<void>;
  sendMessage(): false;
  sendMessage(message?: MessageInput, options?: SendOptions): Promise<void> | false {
    if (message === undefined) return areGiven('sendMessage', { message }) && false;
    return this.parts.conversation.send(message, options);
  }

  /** Uploads a file and sends a message that refers to it. Resolves with the message; no event tells of it. */
  async sendAttachment(file: File): Promise<ChatMessage | undefined> {
    return areGiven('sendAttachment', { file }) ? this.parts.core.sendAttachment(file, { sdkMetadata }) : undefined;
  }

  /** Replaces the `delegate` setting. */
  setDelegate(delegate: ChatDelegate | undefined): void {
    this.parts.conversation.setDelegate(delegate);
  }

  /** Tells the assistant about the user. */
  async updateUser(userDetails: UserDetails): Promise<void> {
    if (areGiven('updateUser', { userDetails })) await this.parts.core.updateUser(userDetails, { sdkMetadata });
  }

  /** Rejects with a text, unless `enableAutocomplete` is set. */
  async getSuggestions(query: string): Promise<readonly string[]> {
    if (!this.parts.settings.enableAutocomplete) throw new Error('Autocomplete suggestions not enabled.');
    return this.parts.core.getSuggestions(query);
  }

  /** Asks the server to end the conversation. "chatend" follows. */
  async endChat(): Promise<void> {
    if (this.isConnected()) await this.parts.conversation.sendExitEvent();
  }

  getConversationHistory(): ConversationRecord {
    const messages = this.#history.list();
    const unreadCount = this.getUnreadMessagesCount();
    return { messages, messagesCount: messages.length, unreadCount, userId: this.parts.settings.userId };
  }

  // Pages that can do with a window or without one call these either way.

  openChat(): void {
    this.parts.events.trigger('widget:opened');
  }

  closeChat(): void {
    this.parts.events.trigger('widget:closed');
  }

  isChatOpened(): boolean {
    return false;
  }

  /** How many answers the user has not had on screen. Always 0 without a window, where only the host knows. */
  getUnreadMessagesCount(): number {
    return 0;
  }

  setAllMessagesAsRead(): void {}

  /** Shows that an answer is on its way. Does nothing while disconnected. */
  showTypingIndicator(): void {
    if (!this.parts.settings.showTypingIndicator) throw new Error('Typing indicator is configured not to be shown.');
    throw new Error('Typing indicator cannot be shown in headless mode.');
  }

  /** Changes how pages open inside the window. */
  setWebViewConfig(_config: WebViewConfig): void {
    throw new Error('WebView cannot be configured in headless mode.');
  }

  setUserInputMessage(_text: string): void {
    throw new Error('User input cannot be set in headless mode.');
  }

  setUserInputPlaceholder(_text: string): void {
    throw new Error('Placeholder cannot be set in headless mode.');
  }

  /**
   * Deletes what was said by a user, by default the current one. Their open tabs forget it, too, unless `updateView` is
   * false.
   */
  clearConversationHistory(userId = this.parts.settings.userId, updateView = true): void {
    const { conversation, settings } = this.parts;
    if (userId !== settings.userId) clearHistoryOf(this.#platform.localStore, settings.name, userId);
    else if (updateView) conversation.clear();
    else this.#history.clear();
  }

  /** Deletes what was stored of all users' conversations. */
  clearAllConversationsHistory(updateView = true): void {
    clearAllHistories(this.#platform.localStore);
    this.clearConversationHistory(undefined, updateView);
  }

  /**
   * Resolves once the user is heard. `onSpeechRecognition` receives what the voice server understood, or undefined when
   * the client itself found that something went wrong.
   */
  async startVoiceRecording(
    onSpeechRecognition: (message: VoiceMessage | undefined) => void,
    onSpeechNetworkChange: (state: ConnectionState) => void,
    {
      onAnalyserReady,
      onAnalyserFrequencies,
    }: Pick<RecognitionCallbacks, 'onAnalyserReady'> & {
      readonly onAnalyserFrequencies?: RecognitionCallbacks['onVisualData'];
    } = {},
  ): Promise<void> {
    if (!this.parts.settings.enableSpeech) {
      throw new Error(
        'Speech-to-text feature is not enabled. Initialize the widget with enableSpeech: true to use the service.',
      );
    }
    await this.parts.core.startRecognition({
      onRecognitionText: ({ message }) => onSpeechRecognition(message),
      onSpeechNetworkChange,
      onAnalyserReady,
      onVisualData: onAnalyserFrequencies,
    });
  }

  async stopVoiceRecording(): Promise<void> {
    if (!this.parts.settings.enableSpeech) {
      throw new Error('Speech-to-text feature is not enabled. Speech recognition service is not running.');
    }
    await this.parts.core.stopRecognition();
  }

  /** Returns whether the voice server understands the language. */
  setSpeechLocale(locale: string): boolean {
    const wanted = locale.toLowerCase();
    if (!this.parts.settings.enableSpeech) return false;
    this.parts.core.setRecognitionLocale(wanted);
    this.#spokenAnswers.followSpeechLocale(wanted);
    return isValidLocale(wanted);
  }

  /** Reads answers aloud with another service. Undefined, or one that lacks an operation, turns that off. */
  setTTSService(service: SpeechOutput | undefined): Promise<void> {
    return this.#spokenAnswers.setTTSService(service);
  }

  getTTSVoices(): Promise<readonly SpeechVoice[]> {
    return this.#spokenAnswers.getTTSVoices();
  }

  /** Undefined while the phone looks for its voices. Throws when answers are not read aloud. */
  getTTSVoice(): SpeechVoice | undefined {
    return this.#spokenAnswers.getTTSVoice();
  }

  /** The most wanted voice first. Rejects when answers are not read aloud. */
  setTTSVoice(preferences: readonly VoicePreference[]): Promise<void> {
    return this.#spokenAnswers.setTTSVoice(preferences);
  }

  /** Like `setTTSVoice`, and also takes a single voice. */
  setSkillVoices(preferences: readonly VoicePreference[] | VoicePreference): Promise<void> {
    return this.setTTSVoice([preferences].flat());
  }

  speakTTS(input: string | ConversationMessage): void {
    this.parts.core.speakTTS(input, this.parts.language.strings);
  }

  cancelTTS(): void {
    this.parts.core.cancelTTS();
  }

  /** Tells the assistant in which language to answer. Null lets it find out. Does nothing while disconnected. */
  setPrimaryChatLanguage(language: ChatLanguage): void {
    if (this.isConnected()) this.parts.conversation.selectLanguage(language);
    else warn('Not connected. Can not call setPrimaryChatLanguage.');
  }

  on<Name extends ChatEvent>(name: Name, listener: (...args: ChatEvents[Name]) => unknown): void {
    this.parts.events.bind(name, listener);
  }

  /** Without arguments, removes all listeners. */
  off<Name extends ChatEvent>(name?: Name, listener?: (...args: ChatEvents[Name]) => unknown): void {
    this.parts.events.unbind(name, listener);
  }

  /** Ends everything that the client has started. It can't connect again. Resolves when the line is closed. */
  async destroy(): Promise<void> {
    if (this.parts.settings.enableSpeech) this.#stopListening();
    this.parts.core.cancelTTS();
    const closed = this.parts.core.destroy();
    this.parts.conversation.destroy();
    this.parts.events.trigger('widget:closed');
    this.parts.events.trigger('destroy');
    this.parts.events.unbind();
    await closed;
  }

  /** Called when the server has ended the conversation. */
  protected endSession(): void {
    // The server tells every tab, and the tabs tell each other.
    if (!this.isConnected()) return;
    // Listeners see the outcome in the state.
    void this.disconnect();
    this.parts.conversation.clear();
    this.parts.events.trigger('chatend');
  }

  #stopListening(): void {
    // Without speech recognition there is nothing to stop.
    this.parts.core.stopRecognition().catch(() => {});
  }
}
