/*
 * Holds the state and the actions of the chat screen. The store owns the conversation: a submitted
 * text is dispatched there, and each change comes back through `#update`, which has the entries
 * built and then shows them. Notices of the app itself stay outside the store and are added behind
 * the conversation by `shownMessages`. Connecting starts a visit with which timers, subscriptions
 * and the scroller are registered, so that ending the visit stops them. Asynchronous steps check
 * whether the visit is over before they touch the screen.
 */
import type { ModuleViewModel } from 'kxs/kxmodule';
import { computed, observable } from 'kxs/kxobservable';
import { bot, log, model, services, state, util } from 'vkcore';
import { ChatActions } from '../../assistant/chatActions.ts';
import { ChatEntries } from '../../assistant/chatEntries.ts';
import { ReadOut } from '../../assistant/readOut.ts';
import { BotInitializationService } from '../../assistant/startClient.ts';
import { getTranslatedText, loadICUbundles } from '../../assistant/texts.ts';
import {
  clearMessages,
  showConfirm,
  startBannerNotifications,
  stopBannerNotifications,
} from '../../dialogs/dialogUtils.ts';
import { say as translate } from '../../i18n/common.ts';
import type { BotMessageItem } from '../../kestrix-composites/kx-vkm/bot-message/index.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { getRowStack } from '../../navigation/rowStack.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { announce } from '../../shell/accessibility.ts';
import { isFeatureEnabled } from '../../shell/developerSettings.ts';
import { followNetwork } from '../../shell/followNetwork.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import type { ScreenParameters } from '../../shell/router.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { type AssistantHandover, assistantHandOver } from '../../templates/suggestions/assistantHandover.ts';
import { Constants } from '../../vocabulary/index.ts';
import { ChatScroller } from './chatScroller.ts';
import { VoiceInput } from './voiceInput.ts';
import '../../kestrix-composites/kx-vkm/bot-message/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import './styles.css';

/** Interval for checking whether the connection has to be reopened, in milliseconds. */
const connectionCheckInterval = 10_000;
/** Time without an answer after which the user gets a message, in milliseconds. */
const lateAnswerDelay = 30_000;

/**
 * Each number is the hour at which the part ends, exclusive. The order must be ascending, since
 * the first match is taken: 11 gives morning, 12 afternoon and 18 evening.
 */
const partsOfDay = [
  [12, 'morning'],
  [18, 'afternoon'],
  [24, 'evening'],
] as const;

/** State that is restored when the user returns to this screen. */
interface RestorableState {
  /**
   * Distance from the end in pixels, set by `keepScrollPosition` and used up by the next
   * `connected`.
   */
  fromEnd?: number;
  /** Whether the conversation has been about the record with which the user has opened the assistant. */
  hasStarted?: boolean;
}

type Conversation = state.State['bot']['messages'];

const createEntry = (type: 'header' | 'error', key: string): BotMessageItem => ({
  type,
  data: { payload: getTranslatedText(key), isBot: true },
});

/**
 * Checks the class, so plain objects with the same fields are left out of the conversation.
 */
const isBotMessage = (message: unknown): message is bot.BotMessage => message instanceof bot.BotMessage;

/** Returns the text to read aloud. Empty for entries of the user, and for cards. */
const speechOf = ({ type, data }: BotMessageItem): string =>
  type === 'header' || type === 'error'
    ? [data.payload, ...(data.spokenLines ?? [])].filter((text) => text !== undefined).join(' ')
    : '';

/** The chat with the company's assistant. */
export default class ChatbotViewModel implements ModuleViewModel {
  readonly waitingForResponse = observable(false);
  readonly loading = observable(true);
  readonly loadingItems = [0, 1, 2, 3, 4];
  readonly welcomeMessages = observable<readonly BotMessageItem[]>([]);
  readonly messages = observable<readonly BotMessageItem[]>([]);
  /** Messages of the app itself. They disappear when the user or the assistant sends a new message. */
  readonly localHelperMessages = observable<readonly BotMessageItem[]>([]);
  readonly isOffline = observable(util.Utility.isOffline());
  readonly enableBotVoice: boolean;

  /**
   * Must stay above `voice`, whose initializer already reads it.
   */
  readonly #service = BotInitializationService.getInstance();
  /**
   * Recognized speech goes into the text field and is sent by `submitUserInput`, so it passes the
   * same checks as typed text.
   */
  readonly voice = new VoiceInput(
    this.#service,
    (text) => this.#setInputText(text),
    () => this.submitUserInput(),
    () => this.#addEntry(createEntry('header', 'TBQ_DEAF')),
  );
  readonly #entries: ChatEntries;
  readonly #actions: ChatActions;
  readonly #readOut = new ReadOut();
  readonly #stateId: string;
  readonly #restorableState: RestorableState;
  /** Undefined while the client is connecting. */
  readonly #isInitialized = observable(state.store.getState().bot.messages?.isInitialized);
  readonly #hasFailed = observable(false);
  /**
   * Mirrors the field, whose value isn't observable. Code that changes the field has to call
   * `inputChanged` afterwards.
   */
  readonly #hasText = observable(false);
  /** Changes when the company's own texts are loaded. */
  readonly #textsVersion = observable(0);
  #visit: ScreenVisit | undefined;
  #scroller: ChatScroller | undefined;
  #input: HTMLInputElement | undefined;
  /** Whether the text field had the focus when it was disabled. */
  #hadFocus = false;
  /**
   * Starts at -1 so that the first conversation counts as new even if it has 0 messages.
   */
  #messagesCount = -1;

  readonly #failure = computed(() => (this.#hasFailed.value ? [createEntry('error', 'TBQ_ERROR_UNK')] : []));
  readonly #offline = computed(() => (this.isOffline.value ? [createEntry('header', 'VK_1901_ERROR')] : []));
  readonly shownMessages = computed(() => [
    ...this.welcomeMessages.value,
    ...this.messages.value,
    ...this.#failure.value,
    ...this.#offline.value,
    ...this.localHelperMessages.value,
  ]);

  /**
   * Compares with true because there are two other states: undefined while connecting, and false
   * after a failure.
   */
  readonly canWrite = computed(() => !this.isOffline.value && this.#isInitialized.value === true);
  readonly inputHint = computed(() => {
    // Offline, the usual hint stays, since an entry in the chat already reports the lost network.
    if (this.canWrite.value || this.isOffline.value) return this.text('TBQ_INPUT_HINT');
    return this.text(this.#isInitialized.value === false ? 'TBQ_INIT_FAIL' : 'TBQ_INIT_WAIT');
  });
  /** Whether the button next to the text field sends the text. Otherwise, it starts or stops voice input. */
  readonly sendsText = computed(() => !this.enableBotVoice || (this.#hasText.value && !this.voice.isRecording.value));
  readonly showsWriting = computed(() => this.waitingForResponse.value && !this.isOffline.value);

  readonly slimHeaderProps = computed(() => ({
    objectName: Constants.ROUTER_STATE_BOT,
    primaryAction: { icon: 'chevron_left' },
    title: this.text('TBQ_HEADER'),
    secondaryAction: { icon: 'trash', ariaLabel: this.text('TBQ_CLEAR') },
  }));

  constructor({ router, localStore }: ScreenParameters) {
    this.#stateId = router.getCurrentStateId();
    this.#entries = new ChatEntries(this.#stateId);
    this.#restorableState = localStore.get<RestorableState>(this.#stateId) ?? {};
    this.enableBotVoice = this.#service.canListen && isFeatureEnabled('enableBotVoice');
    this.#actions = new ChatActions({
      stateId: this.#stateId,
      // When offline, nothing is asked. Scrolling to the end brings the offline notice into view
      // instead, which explains why nothing happens.
      canAsk: () => {
        if (this.isOffline.peek()) this.#scroller?.toEnd();
        return !this.isOffline.peek();
      },
      say: (text, displayLabel) => this.submitMessage(text, displayLabel),
      addEntry: (entry) => this.#addEntry(entry),
      stopReadOut: () => this.#readOut.stop(),
      keepScrollPosition: () => {
        this.#restorableState.fromEnd = this.#scroller?.fromEnd ?? 0;
      },
    });
  }

  get actions(): ChatActions {
    return this.#actions;
  }

  /**
   * Reading the version makes each computed value that calls this depend on it. Without that line,
   * titles and hints would keep their old wording after `#open` has loaded the company's texts.
   */
  readonly text = (key: string): string => {
    void this.#textsVersion.value;
    return getTranslatedText(key);
  };

  /**
   * Works without a page, too: scroller and input then stay unset, and the code that uses them
   * skips them.
   */
  connected(view: readonly Node[] = []): void {
    const visit = new ScreenVisit(this.#stateId);
    this.#visit = visit;
    callPageElement('askCorvane', 'hide');
    stopBannerNotifications();
    const page = view.find((node) => node instanceof HTMLElement);
    const container = page?.querySelector<HTMLElement>('#chat-container');
    this.#input = page?.querySelector<HTMLInputElement>('#chat-input-text') ?? undefined;
    if (container) this.#scroller = new ChatScroller(container, this.#restorableState.fromEnd);
    // The saved position serves one return only. Unless it is saved again, the next visit starts
    // at the end.
    this.#restorableState.fromEnd = 0;
    // Registered before opening starts, so that a visit that ends early or fails to open is still
    // cleaned up.
    visit.onEnd(
      () => this.#scroller?.end(),
      () => this.#readOut.stop(),
      () => this.voice.stopRecording(),
      () => this.#entries.end(),
      () => clearMessages(),
      startBannerNotifications,
    );
    // Not awaited, so the screen appears while it loads. On failure, loading has to end here, as
    // `#showConversation` may never run.
    this.#open(visit).catch((error: unknown) => {
      log.VKCoreLogger.getLogger().error('Failed to open the chat: ', error);
      this.loading.value = false;
      this.#hasFailed.value = true;
    });
  }

  disconnected(): void {
    this.#visit?.end();
  }

  readonly back = (): void => handleNavigation(Constants.NAVIGATION_ACTION_BACK);

  readonly inputChanged = (): void => {
    this.#hasText.value = Boolean(this.#input?.value.trim());
  };

  readonly toggleVoice = (): void => {
    if (this.voice.isRecording.peek()) this.voice.stopRecording();
    else void this.voice.startVoiceRecording();
  };

  /**
   * The event is absent when voice input calls this. If writing isn't possible, the text stays in
   * the field for a later attempt.
   */
  readonly submitUserInput = (event?: Event): void => {
    event?.preventDefault();
    const text = this.#input?.value.trim();
    if (!text || !this.canWrite.peek()) return;
    this.#setInputText('');
    this.submitMessage(text);
  };

  /**
   * Shows nothing itself: the user's message appears once the store has it and `#update` runs.
   * Notices of the app go at once, and an answer being read aloud falls silent.
   */
  submitMessage(text: string, displayLabel?: string): void {
    const payload = text.replace('`', '').replace('\\', '');
    this.localHelperMessages.value = [];
    logGesture(model.UserActionType.ADD_USER_MESSAGE, Constants.ROUTER_STATE_BOT);
    this.#readOut.stop();
    this.#scroller?.toEnd();
    void state.store.dispatch(bot.addUserMessage({ payload, displayLabel }, this.#service));
  }

  readonly clearWindow = (): void => {
    this.#readOut.stop();
    logGesture(Constants.BOT_DELETE_ALL_MESSAGES);
    showConfirm({
      message: this.text('VK_WARNING_DELETEFOREVER'),
      items: [
        { id: 'yes', label: this.text('VK_ACTION_DELETEFOREVER') },
        { id: 'no', label: this.text('VK_ACTION_CANCEL') },
      ],
      until: this.#visit?.ended,
      // Anything but yes counts as cancelling, also when there is no choice at all.
      callback: (choice) => {
        if (choice?.id === 'yes') void this.#clearMessages();
        else logGesture(Constants.BOT_CANCEL_CLEAR);
      },
    });
  };

  /**
   * Follows the connection first, so that connecting doesn't wait for texts or messages. The
   * opened record is noted before a handover is sent, and the conversation is shown last.
   */
  async #open(visit: ScreenVisit): Promise<void> {
    const { dispatch, getState } = state.store;
    this.#followConnection(visit);
    await Promise.all([loadICUbundles(), this.#readOut.prepare()]);
    // The user may have left during the wait. Going on would announce a page that is no longer
    // open.
    if (visit.isOver) return;
    this.#textsVersion.value++;
    announce(`${this.text('TBQ_HEADER')} ${translate('accessibility.page')}`);
    // Fetched only once. From then on, the store contains all messages.
    if (!getState().bot.messages?.data) await dispatch(bot.fetchBotMessages());
    if (visit.isOver) return;
    this.#startWithRecord();
    // Several rows take precedence over a single one, and a child is passed on only if it is a
    // name.
    const sendToAssistant = ({ messageType = '', resource = '', rows, row, child }: AssistantHandover) => {
      const childName = typeof child === 'string' ? child : undefined;
      return dispatch(bot.issueBotMessage(messageType, resource, rows ?? row, childName));
    };
    // Picks up what was handed over before this screen opened. Later handovers arrive through
    // `follow` below.
    const handedOver = assistantHandOver.take();
    if (handedOver) await sendToAssistant(handedOver);
    // The user may have returned from a form while it was still being saved.
    visit.onEnd(assistantHandOver.follow((handover) => void sendToAssistant(handover)));
    visit.follow(({ bot: { messages } }) => messages, this.#update);
    // Shows the conversation as it is now, without waiting for its next change.
    this.#update(getState().bot.messages);
  }

  /** On the page of a record, users ask the assistant about that record, until they name another one. */
  #startWithRecord(): void {
    // Takes the last but one entry of the stack, or undefined if there are fewer than two.
    const record = this.#restorableState.hasStarted ? undefined : getRowStack()?.at(-2);
    // Set even without a record, so that returning to this screen doesn't change the subject of a
    // running conversation.
    this.#restorableState.hasStarted = true;
    if (record && !record.isNewRow()) bot.noteOpenedRecord(record);
  }

  /** Reopens the connection whenever it is closed. */
  #followConnection(visit: ScreenVisit): void {
    const reconnect = () => {
      if (!this.isOffline.peek()) void this.#service.ensureConnected();
    };
    const timer = setInterval(reconnect, connectionCheckInterval);
    visit.onEnd(
      () => clearInterval(timer),
      followNetwork(() => {
        // Going offline or online can change `canWrite`, which disables or enables the field, so
        // the change has to run inside `#keepFocus`.
        this.#keepFocus(() => {
          this.isOffline.value = util.Utility.isOffline();
        });
        reconnect();
      }),
    );
    visit.follow(
      ({ bot: { messages } }) => messages?.isInitialized,
      (isInitialized) => {
        this.#keepFocus(() => {
          this.#isInitialized.value = isInitialized;
        });
      },
    );
    // Shared by all questions, so at most one timeout runs. An answer after 12 seconds clears it,
    // and the next question gets its full 30 seconds.
    let timeout: ReturnType<typeof setTimeout> | undefined;
    const watchResponseTime = (isWaitingForAnswer: boolean) => {
      clearTimeout(timeout);
      if (isWaitingForAnswer) timeout = setTimeout(() => this.#stopWaiting(), lateAnswerDelay);
    };
    visit.onEnd(() => clearTimeout(timeout));
    const isWaiting = ({ bot: { messages } }: state.State) => messages?.waitingForResponse === true;
    visit.follow(isWaiting, watchResponseTime);
    // An answer may already be pending when the visit starts. Its 30 seconds then count from now.
    watchResponseTime(isWaiting(state.store.getState()));
    // Connects at once instead of after the first interval of 10 seconds.
    reconnect();
  }

  /**
   * Runs `change`, which updates the connection's state. If this disables the focused text field, the field gets the
   * focus back later, so that Enter sends the text.
   */
  #keepFocus(change: () => void): void {
    const input = this.#input;
    // Read before the change, as a disabled field loses the focus. An earlier true is kept: going
    // offline sets it, and it lasts through further calls until writing is possible again.
    this.#hadFocus ||= input !== undefined && document.activeElement === input;
    change();
    if (!input || !this.#hadFocus || !this.canWrite.peek()) return;
    this.#hadFocus = false;
    // If the focus is on anything else by now, such as a button the user chose, it stays there.
    if (document.activeElement !== document.body) return;
    // The view may not have enabled the field yet, and a disabled field can't take the focus.
    input.disabled = false;
    input.focus();
  }

  /**
   * The number of messages stays the same, so the update that follows the dispatch doesn't remove
   * the notice. An answer that still arrives is shown as usual and removes it.
   */
  #stopWaiting(): void {
    state.store.dispatch(bot.setWaitingForResponse(false));
    this.#addEntry(createEntry('header', 'TBQ_LATE'));
  }

  /**
   * An arrow function, since it is handed to `follow` without its object. While messages load, the
   * entries on screen stay as they are.
   */
  readonly #update = (conversation: Conversation): void => {
    this.waitingForResponse.value = conversation?.waitingForResponse === true;
    if (!conversation || conversation.isLoading) return;
    this.#hasFailed.value = conversation.error !== undefined;
    this.#showConversation((conversation.data ?? []).filter(isBotMessage)).catch((error: unknown) => {
      log.VKCoreLogger.getLogger().error('Failed to show the chat: ', error);
    });
  };

  async #showConversation(conversation: readonly bot.BotMessage[]): Promise<void> {
    const entries = await this.#entries.build(conversation);
    if (!entries || this.#visit?.isOver) return;
    // Has to be read before `messages` is replaced, to tell below which entries are new.
    const previousEntries = this.messages.peek();
    const isFirstLoad = this.loading.peek();
    // Compares counts only: going from 3 to 4 messages is new, and so is clearing 4 down to 0,
    // while a change within a message is not.
    const hasNewMessages = conversation.length !== this.#messagesCount;
    this.#messagesCount = conversation.length;
    if (conversation.length === 0 && this.welcomeMessages.peek().length === 0) this.addWelcomeMessage();
    if (hasNewMessages) this.localHelperMessages.value = [];
    this.messages.value = entries;
    this.loading.value = false;
    // The first load neither scrolls nor reads aloud. Otherwise, a restored position would be lost
    // and the whole history spoken.
    if (hasNewMessages && !isFirstLoad) {
      this.#scroller?.toEnd();
      // Compares objects, not contents. An entry that was rebuilt as a new object would be read
      // aloud again.
      const knownEntries = new Set(previousEntries);
      for (const entry of entries) if (!knownEntries.has(entry)) this.#readOut.readOut(speechOf(entry));
    }
    this.#actions.actOnNewest(conversation);
  }

  addWelcomeMessage(): void {
    const hour = new Date().getHours();
    // At 14 hours, 12 is passed and 18 matches, which gives afternoon. Hours end at 23, so the
    // fallback mainly satisfies the type.
    const PART = partsOfDay.find(([end]) => hour < end)?.[1] ?? 'evening';
    const NAME =
      services.UserSettingsProvider.getInstance().getLocalUserSettings()?.PartyName?.split(' ', 1)[0] || 'none';
    const payload = getTranslatedText('TBQ_WELCOME', { PART, NAME });
    this.welcomeMessages.value = [{ type: 'header', data: { payload, isBot: true } }];
  }

  async #clearMessages(): Promise<void> {
    logGesture(model.UserActionType.CLEAR_BOT_MESSAGES, Constants.ROUTER_STATE_BOT);
    this.#service.client?.clearAllConversationsHistory();
    this.localHelperMessages.value = [];
    await state.store.dispatch(bot.deleteChat());
    // Reset only after the chat is deleted, so that the new conversation is again about the opened
    // record.
    this.#restorableState.hasStarted = false;
    this.#startWithRecord();
  }

  #addEntry(entry: BotMessageItem): void {
    // Creates a new array instead of extending the old one, so that the observable notices the
    // change.
    this.localHelperMessages.value = [...this.localHelperMessages.peek(), entry];
    this.#scroller?.toEnd();
  }

  #setInputText(text: string): void {
    if (this.#input) this.#input.value = text;
    // Setting a field's value from code fires no input event, so the state of the button is
    // updated here.
    this.inputChanged();
  }
}
