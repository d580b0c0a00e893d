import { ConnectionState, WebSDK } from 'bot';
import { Config } from 'kxs/kxconfig';
import { bot, log, model, Runtime, services, state } from 'vkcore';
import { BotEntityMappingProvider } from '../common/botEntityMappingProvider.ts';
import { getBotLanguage } from '../i18n/localisation.ts';
import { EVENTS } from '../shell/lifeCycleEvents.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { Constants } from '../vocabulary/index.ts';

const patternLetters: Readonly<Partial<Record<Intl.DateTimeFormatPartTypes, string>>> = {
  day: 'dd',
  month: 'MM',
  year: 'yyyy',
};

/** Returns the pattern of numeric dates in a locale, such as "dd/MM/yyyy". */
const datePatternOf = (locale: string): string =>
  new Intl.DateTimeFormat(locale, { day: '2-digit', month: '2-digit', year: 'numeric' })
    .formatToParts(0)
    .map(({ type, value }) => patternLetters[type] ?? value)
    .join('');

/** Provides the data that the core needs from the app to answer the user. */
function setUpEngine(runtime: Runtime): void {
  runtime.provide(bot.entityMappingProvider, BotEntityMappingProvider);
  runtime.provide(bot.conversationalResources, () => ['tasks']);
  runtime.provide(bot.userDateFormat, () => datePatternOf(Config.getLocale()));
}

const settings = { clientAuthEnabled: false, enableSpeech: true, enableHeadless: true } as const;

interface PendingMessage {
  readonly text: string;
  readonly settle: (isSent: boolean | Promise<boolean>) => void;
}

/**
 * Connection to the company's assistant, one for each login. It stays open when the user leaves the chat, so that no
 * answer is lost. `isInitialized` in the store is true while it's open.
 */
export class BotInitializationService implements bot.MessageSender {
  #client: WebSDK | undefined;
  #connectionState: ConnectionState = ConnectionState.Closed;
  /** Messages that were written while disconnected. */
  #pendingMessages: readonly PendingMessage[] = [];
  /** True from sending a message until the assistant answers. */
  #isAwaitingAnswer = false;
  /** Resolves when all earlier answers are processed. Each answer can depend on a question in the previous one. */
  #previousAnswers = Promise.resolve();
  #sessionAbort = new AbortController();

  constructor(runtime: Runtime) {
    const { ended } = runtime;
    setUpEngine(runtime);
    for (const name of [EVENTS.LOGIN_COMPLETE, EVENTS.LOGOUT_COMPLETE]) {
      document.addEventListener(name, () => this.#endSession(), { signal: ended });
    }
    ended.addEventListener('abort', () => this.#endSession());
  }

  static getInstance(): BotInitializationService {
    return Runtime.current.get(BotInitializationService);
  }

  /** Connects, unless the client is connected or connecting. Never rejects: the store contains the outcome. */
  async ensureConnected(): Promise<void> {
    if (this.#connectionState === ConnectionState.Closed) await this.initSdk().catch(() => {});
  }

  /** Replaces the client with a new one. Resolves when the new one is connected. */
  async initSdk(): Promise<void> {
    const { signal } = this.#sessionAbort;
    log.VKCoreLogger.getLogger().info('Bot initiateSDK');
    this.#endClient();
    this.#connectionState = ConnectionState.Connecting;
    state.store.dispatch(bot.setBotIsInitializedLoading());
    try {
      const provider = services.AppSettingsProvider.getInstance();
      const { serverUrl: URI, channelId = '' } = (await provider.getBotChannelIdAndServerUrl()) ?? {};
      if (!URI) throw new Error('The company has not configured a channel');
      signal.throwIfAborted();
      const multiLangChat = this.getMultiLangChatConfig();
      const client = new WebSDK({ ...settings, URI, channelId, multiLangChat }, Runtime.current.platform);
      this.#client = client;
      this.#listenTo(client, signal);
      await client.connect();
    } catch (error) {
      if (signal.aborted) throw error;
      log.VKCoreLogger.getLogger().error('Failed to connect to the assistant: ', error);
      this.#connectionState = ConnectionState.Closed;
      state.store.dispatch(bot.setBotInitialized(false));
      throw error;
    }
  }

  getMultiLangChatConfig() {
    const languages: readonly string[] = Constants.AVAILABLE_BOT_LANGUAGES;
    return {
      primary: getBotLanguage(),
      ...(languages.length > 1 && { supportedLangs: languages.map((lang) => ({ lang })) }),
    };
  }

  get canListen(): boolean {
    return Runtime.current.platform.microphone !== undefined;
  }

  /** Undefined before the first connection, and after a logout. */
  get client(): WebSDK | undefined {
    return this.#client;
  }

  /** Returns true when the message is sent, or false if the user logs out before that. */
  async sendMessage(text: string): Promise<boolean> {
    if (this.#client?.isConnected()) return this.#send(this.#client, text);
    return new Promise((settle) => {
      this.#pendingMessages = [...this.#pendingMessages, { text, settle }];
    });
  }

  async #send(client: WebSDK, text: string): Promise<boolean> {
    this.#isAwaitingAnswer = true;
    await client.sendMessage(text);
    return true;
  }

  #listenTo(client: WebSDK, signal: AbortSignal): void {
    client.on('networkstatuschange', (connectionState) => {
      const previousState = this.#connectionState;
      this.#connectionState = connectionState;
      if (connectionState === ConnectionState.Open) this.#startConversation(client);
      else this.#giveUpAnswer();
      if (connectionState === ConnectionState.Closed) state.store.dispatch(bot.setBotInitialized(false));
      // Shows the loading state only for a new connection. A lost one is restored within seconds, and the user can keep
      // typing in that time.
      if (connectionState === ConnectionState.Connecting && previousState === ConnectionState.Closed) {
        state.store.dispatch(bot.setBotIsInitializedLoading());
      }
    });
    client.on('message:received', (message) => {
      this.#isAwaitingAnswer = false;
      logGesture(model.UserActionType.ADD_BOT_MESSAGE, Constants.ROUTER_STATE_BOT);
      this.#previousAnswers = this.#previousAnswers.then(() => this.#answer(message, signal));
    });
  }

  #startConversation(client: WebSDK): void {
    // Without the time zone, the service would use its own for words such as "tomorrow".
    const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
    client.updateUser({ profile: { webChannelType: 'vkmobile', timeZone } }).catch((error: unknown) => {
      log.VKCoreLogger.getLogger().error('Failed to send the user profile to the assistant: ', error);
    });
    state.store.dispatch(bot.setBotInitialized(true));
    for (const { text, settle } of this.#takePendingMessages()) settle(this.#send(client, text));
  }

  #takePendingMessages(): readonly PendingMessage[] {
    const messages = this.#pendingMessages;
    this.#pendingMessages = [];
    return messages;
  }

  #giveUpAnswer(): void {
    if (!this.#isAwaitingAnswer) return;
    this.#isAwaitingAnswer = false;
    void state.store.dispatch(bot.reportLostAnswer());
  }

  async #answer(message: unknown, signal: AbortSignal): Promise<void> {
    if (signal.aborted) return;
    // Errors are logged, and shown in the chat.
    await state.store.dispatch(bot.addBotMessage({ payload: message })).catch(() => {});
  }

  #endSession(): void {
    this.#sessionAbort.abort();
    this.#sessionAbort = new AbortController();
    for (const { settle } of this.#takePendingMessages()) settle(false);
    this.#endClient();
  }

  #endClient(): void {
    this.#isAwaitingAnswer = false;
    this.#connectionState = ConnectionState.Closed;
    this.#client?.off();
    // Nothing has to wait until the server has closed the connection.
    void this.#client?.destroy();
    this.#client = undefined;
  }
}
