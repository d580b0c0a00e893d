import { ConnectionState, WebSDK } from 'bot';
import { Config } from 'kxs/kxconfig';
import { bot, log, model, Runtime, services, state } from 'vkcore';
import { BotEntityMappingProvider } from '../common/botEntityMappingProvider.ts';
import { getBotLanguage } from '../i18n/localisation.ts';
import { EVENTS } from '../shell/lifeCycleEvents.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { Constants } from '../vocabulary/index.ts';

const letters: Readonly<Partial<Record<Intl.DateTimeFormatPartTypes, string>>> = {
  day: 'dd',
  month: 'MM',
  year: 'yyyy',
};

/** Returns the pattern of numeric dates in a locale, such as "dd/MM/yyyy". */
const datePatternOf = (locale: string): string =>
  new Intl.DateTimeFormat(locale, { day: '2-digit', month: '2-digit', year: 'numeric' })
    .formatToParts(0)
    .map(({ type, value }) => letters[type] ?? value)
    .join('');

/** Provides the data that the core needs from the app to answer the user. */
function setUpEngine(runtime: Runtime): void {
  runtime.fill(bot.entityMappingProvider, BotEntityMappingProvider);
  runtime.fill(bot.conversationalResources, () => ['tasks']);
  runtime.fill(bot.userDateFormat, () => datePatternOf(Config.getLocale()));
}

const settings = { clientAuthEnabled: false, enableSpeech: true, enableHeadless: true } as const;

interface HeldMessage {
  readonly text: string;
  readonly settle: (sent?: Promise<void>) => void;
}

/**
 * Connection to the company's assistant, one for each login. It stays open when the user leaves the chat, so that no
 * answer is lost. `isInitialized` in the store is true while it's open.
 */
export class BotInitializationService implements bot.MessageSender {
  #client: WebSDK | undefined;
  #lineState: ConnectionState = ConnectionState.Closed;
  /** Latest message that was written while disconnected. Earlier ones are dropped. */
  #replayMessage: HeldMessage | undefined;
  /** True while the assistant service hasn't answered. */
  #isAsked = false;
  /**
   * Answers are processed one after the other, since each can depend on the questions that the previous one has left
   * open.
   */
  #answered = Promise.resolve();
  #signIn = new AbortController();

  constructor(runtime: Runtime) {
    const { ended } = runtime;
    setUpEngine(runtime);
    for (const name of [EVENTS.LOGIN_COMPLETE, EVENTS.LOGOUT_COMPLETE]) {
      document.addEventListener(name, () => this.#endSignIn(), { signal: ended });
    }
    ended.addEventListener('abort', () => this.#endSignIn());
  }

  static getInstance(): BotInitializationService {
    return Runtime.current.get(BotInitializationService);
  }

  /** Connects, unless the client is connected or connecting. Never rejects: the store contains the outcome. */
  async ensureConnected(): Promise<void> {
    if (this.#lineState === ConnectionState.Closed) await this.initSdk().catch(() => {});
  }

  /** Replaces the client with a new one. Resolves when that is connected. */
  async initSdk(): Promise<void> {
    const { signal } = this.#signIn;
    log.VKCoreLogger.getLogger().info('Bot initiateSDK');
    this.#endClient();
    this.#lineState = ConnectionState.Connecting;
    state.store.dispatch(bot.setBotIsInitializedLoading());
    try {
      const provider = services.AppSettingsProvider.getInstance();
      const { serverUrl: URI, channelId = '' } = (await provider.getBotChannelIdAndServerUrl()) ?? {};
      if (!URI) throw new Error('The company has not configured a channel');
      signal.throwIfAborted();
      const multiLangChat = this.getMultiLangChatConfig();
      const client = new WebSDK({ ...settings, URI, channelId, multiLangChat }, Runtime.current.platform);
      this.#client = client;
      this.#follow(client, signal);
      await client.connect();
    } catch (error) {
      if (signal.aborted) throw error;
      log.VKCoreLogger.getLogger().error('Failed to connect to the assistant: ', error);
      this.#lineState = ConnectionState.Closed;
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

  /** Resolves when the message is sent, or replaced by a later one while disconnected. */
  async sendMessage(text: string): Promise<void> {
    this.#replayMessage?.settle();
    this.#replayMessage = undefined;
    if (this.#client?.isConnected()) return this.#send(this.#client, text);
    await new Promise<void>((settle) => {
      this.#replayMessage = { text, settle };
    });
  }

  async #send(client: WebSDK, text: string): Promise<void> {
    this.#isAsked = true;
    await client.sendMessage(text);
  }

  #follow(client: WebSDK, signal: AbortSignal): void {
    client.on('networkstatuschange', (lineState) => {
      const before = this.#lineState;
      this.#lineState = lineState;
      if (lineState === ConnectionState.Open) this.#greet(client);
      else this.#giveUpAnswer();
      if (lineState === ConnectionState.Closed) state.store.dispatch(bot.setBotInitialized(false));
      // Shows the loading state only for a new connection. A lost one is restored within seconds, and the user can keep
      // typing in that time.
      if (lineState === ConnectionState.Connecting && before === ConnectionState.Closed) {
        state.store.dispatch(bot.setBotIsInitializedLoading());
      }
    });
    client.on('message:received', (message) => {
      this.#isAsked = false;
      logGesture(model.UserActionType.ADD_BOT_MESSAGE, Constants.ROUTER_STATE_BOT);
      this.#answered = this.#answered.then(() => this.#answer(message, signal));
    });
  }

  #greet(client: WebSDK): void {
    // Without the time zone, the service would use its own for words such as "tomorrow".
    const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
    client.updateUser({ profile: { webChannelType: 'vkmobile', timeZone } }).catch((error: unknown) => {
      log.VKCoreLogger.getLogger().error('Failed to send the user profile to the assistant: ', error);
    });
    state.store.dispatch(bot.setBotInitialized(true));
    const held = this.#replayMessage;
    this.#replayMessage = undefined;
    held?.settle(this.#send(client, held.text));
  }

  /** Stops waiting for an answer that would have arrived over the lost connection. */
  #giveUpAnswer(): void {
    if (!this.#isAsked) return;
    this.#isAsked = false;
    state.store.dispatch(bot.setWaitingForResponse(false));
    state.store.dispatch(bot.addBotMessageError('The connection was lost'));
  }

  async #answer(message: unknown, signal: AbortSignal): Promise<void> {
    if (signal.aborted) return;
    // Errors are logged, and shown in the chat.
    await state.store.dispatch(bot.addBotMessage({ payload: message })).catch(() => {});
  }

  #endSignIn(): void {
    this.#signIn.abort();
    this.#signIn = new AbortController();
    this.#replayMessage?.settle();
    this.#replayMessage = undefined;
    this.#endClient();
  }

  #endClient(): void {
    this.#isAsked = false;
    this.#lineState = ConnectionState.Closed;
    this.#client?.off();
    // Resolves when the server has closed the connection, which nothing has to wait for.
    void this.#client?.destroy();
    this.#client = undefined;
  }
}
