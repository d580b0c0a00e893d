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
import { hasRequiredArguments } from './givenArguments.ts';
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

/** Parts of the client, for the subclass with a window. */
export interface ClientParts {
  readonly settings: MergedSettings;
  readonly core: WebCore;
  readonly events: ChatEventDispatcher;
  readonly language: LanguageSelection;
  readonly conversation: Conversation;
}

const sdkMetadata = { version: SDK_VERSION };

/**
 * The chat client without a window: the host listens to events and displays the conversation itself. Errors are named
 * by `CoreError`.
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

  // Scripts of the page can reach the class as a global variable.
  static {
    for (const names of [WebSDK.EVENT, WebSDK.THEME, WebSDK.SPEECH_LOCALE, WebSDK]) Object.freeze(names);
  }

  protected readonly parts: ClientParts;
  readonly #platform: ChatPlatform;
  readonly #history: ConversationHistory;
  readonly #spokenAnswers: SpokenAnswers;
  #hasTriedToConnect = false;

  /** Doesn't connect until `connect` is called. */
  constructor(hostSettings: ChatSettings, platform: ChatPlatform, services: ChatServices = {}) {
    const settings = mergeSettings(hostSettings, platform.device.locales);
    const core = createCore(settings, platform, services);
    core.setRecognitionLocale(settings.speechLocale);
    this.#platform = platform;
    this.#spokenAnswers = new SpokenAnswers(core, settings);
    const { name, userId, messageCacheSizeLimit: limit, storageType } = settings;
    const chosenStore = storageType === 'sessionStorage' ? platform.sessionStore : platform.localStore;
    // Without a given id, each start creates a new one, so stored data could never be found again.
    const store = hostSettings.userId ? chosenStore : undefined;
    this.#history = new ConversationHistory({ name, userId, limit, store });
    const sharedParts = { settings, core, events: generateEventDispatcher(report) };
    const language = new LanguageSelection({ ...sharedParts, store, locales: platform.device.locales });
    const onSessionEnd = () => this.endSession();
    const conversation = new Conversation({ ...sharedParts, language, history: this.#history, onSessionEnd });
    this.parts = { ...sharedParts, language, conversation };
    // Pages use the class as a global variable.
    Object.assign(globalThis, { WebSDK: new.target });
  }

  /**
   * Resolves when messages can be sent. "ready" follows the first attempt, even if it failed. Afterwards, the client
   * reconnects automatically and reports each change as "networkstatuschange".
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

  /** Resolves when the message has been passed to the connection. The server doesn't confirm receipt. */
  sendMessage(message: MessageInput, options?: SendOptions): Promise<void>;
  sendMessage(): false;
  sendMessage(message?: MessageInput, options?: SendOptions): Promise<void> | false {
    if (message === undefined) return hasRequiredArguments('sendMessage', { message }) && false;
    return this.parts.conversation.send(message, options);
  }

  /** Uploads a file and sends a message that refers to it. Resolves with the message, without triggering an event. */
  async sendAttachment(file: File): Promise<ChatMessage | undefined> {
    return hasRequiredArguments('sendAttachment', { file })
      ? this.parts.core.sendAttachment(file, { sdkMetadata })
      : undefined;
  }

  /** Replaces the `delegate` setting. */
  setDelegate(delegate: ChatDelegate | undefined): void {
    this.parts.conversation.setDelegate(delegate);
  }

  /** Sends the user's profile to the assistant. */
  async updateUser(userDetails: UserDetails): Promise<void> {
    if (hasRequiredArguments('updateUser', { userDetails }))
      await this.parts.core.updateUser(userDetails, { sdkMetadata });
  }

  /** Rejects unless `enableAutocomplete` is set. */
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

  // The subclass with a window overrides the next methods. They also exist here, so that pages can call them in both
  // cases, but those that can't work without a window throw an error.

  openChat(): void {
    this.parts.events.trigger('widget:opened');
  }

  closeChat(): void {
    this.parts.events.trigger('widget:closed');
  }

  isChatOpened(): boolean {
    return false;
  }

  /**
   * Returns the number of answers that the user hasn't seen. Always 0 without a window, because only the host knows.
   */
  getUnreadMessagesCount(): number {
    return 0;
  }

  setAllMessagesAsRead(): void {}

  /** Shows that the assistant is about to answer. Does nothing while disconnected. */
  showTypingIndicator(): void {
    if (!this.parts.settings.showTypingIndicator) throw new Error('Typing indicator is configured not to be shown.');
    throw new Error('Typing indicator cannot be shown in headless mode.');
  }

  /** Changes how pages are shown inside the window. */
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
   * Deletes the messages of a user, by default of the current one. For the current user, it also clears all open tabs,
   * unless `updateView` is false.
   */
  clearConversationHistory(userId = this.parts.settings.userId, updateView = true): void {
    const { conversation, settings } = this.parts;
    if (userId !== settings.userId) clearHistoryOf(this.#platform.localStore, settings.name, userId);
    else if (updateView) conversation.clear();
    else this.#history.clear();
  }

  /** Deletes the stored conversations of all users. */
  clearAllConversationsHistory(updateView = true): void {
    clearAllHistories(this.#platform.localStore);
    this.clearConversationHistory(undefined, updateView);
  }

  /**
   * Resolves when the first sound is recorded. `onSpeechRecognition` receives the voice server's messages, or undefined
   * for errors detected by the client.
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

  /** Returns false if speech recognition is disabled or doesn't support the locale. */
  setSpeechLocale(locale: string): boolean {
    const lowerCaseLocale = locale.toLowerCase();
    if (!this.parts.settings.enableSpeech) return false;
    this.parts.core.setRecognitionLocale(lowerCaseLocale);
    this.#spokenAnswers.followSpeechLocale(lowerCaseLocale);
    return isValidLocale(lowerCaseLocale);
  }

  /**
   * Uses another service to read answers aloud. Undefined, or a service that lacks a method, turns off reading aloud.
   */
  setTTSService(service: SpeechOutput | undefined): Promise<void> {
    return this.#spokenAnswers.setTTSService(service);
  }

  getTTSVoices(): Promise<readonly SpeechVoice[]> {
    return this.#spokenAnswers.getTTSVoices();
  }

  /** Undefined until the phone has loaded its voices. Throws if answers aren't read aloud. */
  getTTSVoice(): SpeechVoice | undefined {
    return this.#spokenAnswers.getTTSVoice();
  }

  /** Expects the preferred voices in order of priority. Rejects if answers aren't read aloud. */
  setTTSVoice(preferences: readonly VoicePreference[]): Promise<void> {
    return this.#spokenAnswers.setTTSVoice(preferences);
  }

  /** Like `setTTSVoice`, but also accepts a single voice. */
  setSkillVoices(preferences: readonly VoicePreference[] | VoicePreference): Promise<void> {
    return this.setTTSVoice([preferences].flat());
  }

  speakTTS(input: string | ConversationMessage): void {
    this.parts.core.speakTTS(input, this.parts.language.strings);
  }

  cancelTTS(): void {
    this.parts.core.cancelTTS();
  }

  /**
   * Sets the language in which the assistant answers. Null turns on automatic detection. Does nothing while
   * disconnected.
   */
  setPrimaryChatLanguage(language: ChatLanguage): void {
    if (this.isConnected()) this.parts.conversation.selectLanguage(language);
    else warn('Not connected. Can not call setPrimaryChatLanguage.');
  }

  on<Name extends ChatEvent>(name: Name, listener: (...args: ChatEvents[Name]) => unknown): void {
    this.parts.events.bind(name, listener);
  }

  /** Removes all listeners if called without arguments. */
  off<Name extends ChatEvent>(name?: Name, listener?: (...args: ChatEvents[Name]) => unknown): void {
    this.parts.events.unbind(name, listener);
  }

  /** Stops everything that the client has started. It can't connect again. Resolves when the connection is closed. */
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
    // Called several times: the server notifies every tab, and the tabs notify each other.
    if (!this.isConnected()) return;
    // Listeners learn about the outcome from the state.
    void this.disconnect();
    this.parts.conversation.clear();
    this.parts.events.trigger('chatend');
  }

  #stopListening(): void {
    // Rejects if there is no speech recognition to stop.
    this.parts.core.stopRecognition().catch(() => {});
  }
}
