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

/** How people write a date in figures there, such as "dd/MM/yyyy". */
const datePatternOf = (locale: string): string =>
  new Intl.DateTimeFormat(locale, { day: '2-digit', month: '2-digit', year: 'numeric' })
    .formatToParts(0)
    .map(({ type, value }) => letters[type] ?? value)
    .join('');

/** Provides the core with what it asks the app for when it answers the user. */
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
 * The line to the company's assistant, one for each sign-in. It stays open when the user leaves the chat, so that no answer
 * is lost. The store knows as `isInitialized` whether it is open.
 */
export class BotInitializationService implements bot.MessageSender {
  #client: WebSDK | undefined;
  #lineState: ConnectionState = ConnectionState.Closed;
  /** What was said while the line was down. Only the last of it still counts when the line is back. */
  #replayMessage: HeldMessage | undefined;
  /** The assistant service owes an answer. */
  #isAsked = false;
  /** Answers are worked off one by one: each may depend on what the one before has left open. */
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

  /** Starts the client unless one is connected, or about to be. Never rejects: the store tells how it went. */
  async ensureLine(): Promise<void> {
    if (this.#lineState === ConnectionState.Closed) await this.initSdk().catch(() => {});
  }

  /** Replaces the client by a new one. Resolves when that has connected. */
  async initSdk(): Promise<void> {
    const { signal } = this.#signIn;
    log.VKCoreLogger.getLogger().info('Bot initiateSDK');
    this.#endClient();
    this.#lineState = ConnectionState.Connecting;
    state.store.dispatch(bot.setBotIsInitializedLoading());
    try {
      const provider = services.AppSettingsProvider.getInstance();
      const { serverUrl: URI, channelId = '' } = (await provider.getBotChannelIdAndServerUrl()) ?? {};
      if (!URI) throw new Error('The company has set no channel');
      signal.throwIfAborted();
      const multiLangChat = this.getMultiLangChatConfig();
      const client = new WebSDK({ ...settings, URI, channelId, multiLangChat }, Runtime.current.platform);
      this.#client = client;
      this.#follow(client, signal);
      await client.connect();
    } catch (error) {
      if (signal.aborted) throw error;
      log.VKCoreLogger.getLogger().error('The assistant could not be reached: ', error);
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

  /** Undefined before the first start. */
  get client(): WebSDK | undefined {
    return this.#client;
  }

  /** Resolves once the message is sent, or is overtaken by another one while the line is down. */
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
      // A line that broke is mended within seconds, in which the user can go on typing.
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
    // Without the zone "tomorrow" would begin when it does at the service.
    const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
    client.updateUser({ profile: { webChannelType: 'vkmobile', timeZone } }).catch((error: unknown) => {
      log.VKCoreLogger.getLogger().error('The assistant was not told about the user: ', error);
    });
    state.store.dispatch(bot.setBotInitialized(true));
    const held = this.#replayMessage;
    this.#replayMessage = undefined;
    held?.settle(this.#send(client, held.text));
  }

  /** The answer would have come over the line that broke. */
  #giveUpAnswer(): void {
    if (!this.#isAsked) return;
    this.#isAsked = false;
    state.store.dispatch(bot.setWaitingForResponse(false));
    state.store.dispatch(bot.addBotMessageError('The line broke'));
  }

  async #answer(message: unknown, signal: AbortSignal): Promise<void> {
    if (signal.aborted) return;
    // Whatever fails is logged, and told in the chat.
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
    // It resolves when the server has said goodbye, which nobody has to wait for.
    void this.#client?.destroy();
    this.#client = undefined;
  }
}
