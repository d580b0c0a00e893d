/*
 * Connects the chat server, the host page, the stored history, the user's other tabs and the chat
 * window. A message to send passes the host's delegates and the core, then goes to the host's
 * events, the history, the other tabs and the window. A message from the server passes
 * `beforeDisplay` and a check for copies, because it can also arrive from another tab. Messages
 * from other tabs are neither stored nor posted again. Calling `send` or receiving from the server
 * first cancels the automatic responses. The tab channel is open only while the connection is.
 */
import { SDK_VERSION } from '../constants.ts';
import type { ConnectParameters } from '../core/chatService.ts';
import { coreError } from '../core/errors.ts';
import {
  type ChatMessage,
  type ConversationMessage,
  isSkillMessage,
  type MessageInput,
  type SkillMessage,
} from '../core/messages.ts';
import { report } from '../core/report.ts';
import { ConnectionState } from '../core/transport.ts';
import type { WebCore } from '../core/webCore.ts';
import type { ChatEventDispatcher } from '../events.ts';
import type { ChatDelegate, ChatLanguage, MergedSettings } from '../sdk/settings.ts';
import { type DefaultResponse, DefaultResponses } from './defaultResponses.ts';
import { applyDelegates } from './delegates.ts';
import type { ConversationHistory } from './history.ts';
import type { LanguageSelection } from './language.ts';
import type { ConversationRenderer, DatedMessage } from './renderer.ts';
import { getMessageDigest, type MessageOrigin, SeenMessages } from './seenMessages.ts';
import { TabChannel, type TabRecord } from './tabChannel.ts';

export interface SendOptions {
  /** Sends the message without storing or showing it. */
  readonly hidden?: boolean;
  /** False bypasses the host's delegates. */
  readonly delegate?: boolean;
}

export interface ConversationParts {
  readonly settings: MergedSettings;
  readonly core: WebCore;
  readonly events: ChatEventDispatcher;
  readonly history: ConversationHistory;
  readonly language: LanguageSelection;
  /** Called when the server has ended the conversation. */
  readonly onSessionEnd: () => void;
}

/**
 * The conversation between the user and the assistant. Reports messages to the host, stores them, shares them with
 * other tabs and displays them.
 */
export class Conversation {
  readonly #parts: ConversationParts;
  readonly #tabs = new TabChannel((record) => this.#receiveFromTab(record));
  readonly #defaultResponses: DefaultResponses;
  /** Undefined in a client without a window. */
  #renderer: ConversationRenderer | undefined;
  readonly #seenMessages = new SeenMessages();
  #delegate: ChatDelegate | undefined;
  #isMuted: boolean;
  /** Whether the client answers automatically while the assistant is slow. False while a human agent answers. */
  #hasDefaultResponses: boolean;
  /**
   * True until an answer, an upload or an automatic response appears, and again after clearing.
   * The automatic greeting is shown only while this is true.
   */
  #isFirstMessage = true;
  /**
   * The history is restored at the first state change only. Otherwise, each reconnection would
   * restore it again.
   */
  #isFirstState = true;
  #isDestroyed = false;

  constructor(parts: ConversationParts) {
    const { core, settings } = parts;
    this.#parts = parts;
    this.#delegate = settings.delegate;
    this.#isMuted = !settings.enableBotAudioResponse || settings.initBotAudioMuted;
    this.#hasDefaultResponses = settings.enableDefaultClientResponse;
    this.#defaultResponses = new DefaultResponses(settings, (response) => this.#showDefaultResponse(response));
    core.on('state', (state) => this.#handleConnectionState(state));
    core.on('message:received', (message) => this.#receive(message));
  }

  /** Displays all further messages in this window. */
  showIn(renderer: ConversationRenderer): void {
    this.#renderer = renderer;
  }

  /** Lets the delegate change all further messages. Undefined removes the current delegate. */
  setDelegate(delegate: ChatDelegate | undefined): void {
    this.#delegate = delegate;
  }

  async connect(parameters?: ConnectParameters): Promise<void> {
    try {
      await this.#parts.core.connect(parameters);
    } catch (error) {
      this.#renderer?.showConnectionError();
      // Rethrown, so that the caller learns of the failure as well as the user.
      throw error;
    }
  }

  /** Resolves when the message has been passed to the connection. */
  async send(input: MessageInput, { hidden = false, delegate = true }: SendOptions = {}): Promise<void> {
    const { core } = this.#parts;
    // Ends the wait for an answer to the previous message, even if a delegate then cancels this
    // one.
    this.#stopWaiting();
    this.#renderer?.prepareToSend();
    core.cancelTTS();
    const message = delegate && this.#delegate ? applyDelegates(input, this.#delegate) : input;
    // A cancelled message rejects with the same error code as an invalid one, before anything is
    // sent, stored or reported.
    if (!message) throw coreError('MessageInvalid');
    const sent = await core.sendMessage(message, { sdkMetadata: { version: SDK_VERSION } });
    // The conversation may have been destroyed during the wait. Going on would start timers that
    // nothing stops any more.
    if (this.#isDestroyed) return;
    this.#renderer?.setTyping(true);
    this.#reportSent(sent);
    if (this.#hasDefaultResponses) this.#defaultResponses.start();
    if (!hidden) this.#storeAndShowSent(sent);
  }

  /** Asks the server to end the conversation, unless a delegate cancels it. */
  async sendExitEvent(): Promise<void> {
    const { userId } = this.#parts.settings;
    let message: ChatMessage | undefined = { messagePayload: { type: 'closeSession' }, userId };
    try {
      if (this.#delegate?.beforeEndConversation) message = await this.#delegate.beforeEndConversation(message);
    } catch (error) {
      report('Failed to run a delegate. The conversation stays open:', error);
      return;
    }
    // Hidden keeps the request out of the history, the other tabs and the window. Without
    // `delegate: false`, a text returned by `beforeEndConversation` would also go through
    // `beforeSend`.
    if (message) await this.send(message, { hidden: true, delegate: false });
  }

  /** Deletes all messages, also in the user's other tabs. */
  clear(): void {
    this.#parts.history.clear();
    this.#tabs.post({ type: 'actionClearHistory' });
    this.#stopWaiting();
    // Other tabs react to the record with this same step.
    this.#clearWindow();
  }

  /** Turns reading answers aloud on or off. */
  toggleNarration(isOn: boolean): void {
    this.#isMuted = !isOn;
    if (!isOn) this.#parts.core.cancelTTS();
    this.#parts.events.trigger('click:audiotoggle', isOn);
  }

  /** Null turns on automatic detection by the server. */
  selectLanguage(requested: ChatLanguage): void {
    // The language is applied here first, and the tag that results is posted rather than the
    // requested one. The other tabs apply it without persisting or posting it.
    this.#tabs.post({ type: 'actionLanguage', tag: this.#useLanguage(requested, true) });
  }

  /** Adds a message that was sent without `send`, such as an upload. */
  addSent(message: ConversationMessage): void {
    this.#isFirstMessage = false;
    this.#reportSent(message);
    this.#storeAndShowSent(message);
  }

  destroy(): void {
    this.#isDestroyed = true;
    this.#defaultResponses.stop();
    this.#tabs.close();
  }

  #handleConnectionState(state: ConnectionState): void {
    const { core, events, history, settings } = this.#parts;
    if (this.#isFirstState && settings.enableLocalConversationHistory) this.#restore(history.list());
    this.#isFirstState = false;
    // The name contains user and channel, so tabs of another user or channel don't get the
    // records.
    if (state !== ConnectionState.Open) this.#tabs.close();
    else if (settings.enableTabsSync) this.#tabs.open(`${core.address.userId}-${core.address.channelId}`);
    this.#renderer?.setConnectionState(state);
    this.#renderer?.setTyping(state === ConnectionState.Connecting);
    events.trigger('networkstatuschange', state);
  }

  #receive(received: SkillMessage): void {
    const { core, history, language, onSessionEnd, settings } = this.#parts;
    this.#stopWaiting();
    this.#isFirstMessage = false;
    // An agent's message turns automatic responses off. The next message from another source turns
    // them on again if the settings allow it.
    this.#hasDefaultResponses = settings.enableDefaultClientResponse && received.source !== 'AGENT';
    const message = this.#prepareToDisplay(received);
    // Notify the host first, so that it gets the message even if something below fails.
    this.#reportReceived(message);
    const isNew = this.#isNew(message, 'server');
    // Other tabs tell messages by the digest: a record with one is an answer and is checked for
    // copies, a record without one was sent by the user.
    const digest = isSkillMessage(message) ? getMessageDigest(message) : undefined;
    if (isNew) this.#tabs.post({ type: 'message', message, ...(digest && { digest }) });
    // The record is already posted at this point, so the other tabs end their sessions too. The
    // message itself is neither shown nor stored.
    if (message.messagePayload.type === 'sessionClosed') {
      onSessionEnd();
      return;
    }
    if (isNew) this.#show(message);
    // Speaking and storing don't depend on `isNew`. If another tab's copy came first, it was only
    // shown, so both are still to be done here.
    if (!this.#isMuted && language.isKnown) core.speakTTS(message, language.strings);
    history.add(message);
  }

  /**
   * The delegate can replace a message but not suppress it: if it returns nothing or throws, the
   * original is displayed.
   */
  #prepareToDisplay(message: SkillMessage): ConversationMessage {
    try {
      return this.#delegate?.beforeDisplay?.(message) ?? message;
    } catch (error) {
      report('Failed to run a delegate. Showing the original message:', error);
      return message;
    }
  }

  #receiveFromTab(record: TabRecord): void {
    if (record.type === 'actionClearHistory') this.#clearWindow();
    if (record.type === 'actionLanguage') this.#useLanguage(record.tag, false);
    if (record.type !== 'message') return;
    const { message, digest } = record;
    if (message.messagePayload.type === 'sessionClosed') this.#parts.onSessionEnd();
    else if (!digest) this.#showSentFromTab(message);
    else if (this.#isNew(message, 'tab')) this.#showReceivedFromTab(message);
  }

  #useLanguage(requested: ChatLanguage, persist: boolean): ChatLanguage {
    const { language } = this.#parts;
    const tag = language.select(requested, persist);
    this.#renderer?.setStrings(language.strings, tag);
    return tag;
  }

  /**
   * Storing the message and starting automatic responses are left to the tab that sent it.
   */
  #showSentFromTab(message: ConversationMessage): void {
    this.#reportSent(message);
    this.#renderer?.prepareToSend();
    this.#show(message);
  }

  #showReceivedFromTab(message: ConversationMessage): void {
    this.#reportReceived(message);
    this.#renderer?.setTyping(false);
    this.#show(message);
  }

  #storeAndShowSent(message: ConversationMessage): void {
    this.#parts.history.add(message);
    this.#tabs.post({ type: 'message', message });
    this.#show(message);
  }

  #showDefaultResponse(response: DefaultResponse): void {
    // The greeting's timer also runs in a conversation that is under way. It then shows nothing,
    // but the wait and sorry messages still follow.
    if (response === 'defaultGreetingMessage' && !this.#isFirstMessage) return;
    if (response === 'defaultSorryMessage') this.#renderer?.setTyping(false);
    this.#isFirstMessage = false;
    // Looks like an answer of the assistant, but exists only in this client: it's stored and
    // shown, but neither posted to other tabs nor reported to the host.
    const message: SkillMessage = {
      source: 'BOT',
      messagePayload: { type: 'text', text: this.#parts.language.strings[response] },
      userId: this.#parts.settings.userId,
      msgId: `${Date.now()}`,
    };
    this.#parts.history.add(message);
    this.#show(message);
  }

  /** Returns false for copies: a message from the assistant can arrive several times, but is shown once. */
  #isNew(message: ConversationMessage, origin: MessageOrigin, time?: number): boolean {
    // Messages of the user always count as new, so that the same text can be sent twice.
    return !isSkillMessage(message) || this.#seenMessages.add(message, origin, time);
  }

  #restore(messages: readonly DatedMessage[]): void {
    // Checks each message with its stored date instead of the current time, and records it as
    // seen.
    const newMessages = messages.filter((message) => this.#isNew(message, 'history', message.date.getTime()));
    if (newMessages.length > 0) this.#renderer?.showMessages(newMessages, { areRestored: true });
  }

  #show(message: ConversationMessage): void {
    this.#renderer?.showMessages([{ ...message, date: new Date() }], { areRestored: false });
  }

  /**
   * Also runs on request of another tab, so it must not post a record itself, or tabs would keep
   * asking each other to clear.
   */
  #clearWindow(): void {
    this.#renderer?.clear();
    this.#isFirstMessage = true;
    this.#parts.core.cancelTTS();
    this.#parts.events.trigger('click:erase');
  }

  #stopWaiting(): void {
    this.#defaultResponses.stop();
    this.#renderer?.setTyping(false);
  }

  #reportSent(message: ConversationMessage): void {
    this.#parts.events.trigger('message:sent', message);
    this.#parts.events.trigger('message', message);
  }

  #reportReceived(message: ConversationMessage): void {
    this.#parts.events.trigger('message:received', message);
    this.#parts.events.trigger('message', message);
  }
}
