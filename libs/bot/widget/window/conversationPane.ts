/*
 * Keeps the scrollable list of messages and decides how each new one is placed in it. `show`
 * renders a message, adds a heading if the day has changed, and then joins the message to the last
 * block or starts a new one. `#lastBlock` and `#lastDay` carry this position from one call to the
 * next, so whatever else is inserted between messages has to reset the block. Answers are then
 * passed on to the past actions and the unread messages, while a message of the user outdates
 * earlier actions. After each addition, the typing indicator moves back to the end and the pane
 * scrolls down.
 */
import { Constants } from '../../constants.ts';
import type { DatedMessage } from '../../conversation/renderer.ts';
import { formatDate, isSameDay } from '../../core/dates.ts';
import { isSkillMessage, SenderType } from '../../core/messages.ts';
import { report } from '../../core/report.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import { MESSAGE_SIDE, wrapMessageBlock } from '../dom/messageFrames.ts';
import type { FeedbackComponent } from '../messages/feedbackMessage.ts';
import type { ActionClickEvent, MessageComponent, MessageRenderOptions } from '../messages/messageComponent.ts';
import { isFeedbackComponent, MessageComponentFactory } from '../messages/messageComponentFactory.ts';
import { RelativeTimestampComponent } from '../notices/relativeTimestamp.ts';
import { TypingIndicatorComponent } from '../notices/typingIndicator.ts';
import { setLabel } from './labels.ts';
import { PastActions } from './pastActions.ts';
import { UnreadMessages } from './unreadMessages.ts';

/** Delay before a button gets the focus, in milliseconds. The pane scrolls to the end shortly afterwards. */
const focusDelay = 290;

export interface ShowOptions extends MessageRenderOptions {
  /**
   * Restored messages aren't counted as unread, don't take the focus and don't outdate the actions
   * before them.
   */
  readonly areRestored: boolean;
}

export interface PaneEvents {
  readonly onAction: (event: ActionClickEvent) => void;
  readonly onUnread: (count: number) => void;
}

/** Messages of one sender that arrived shortly after each other. */
interface Block {
  readonly sender: SenderType;
  /**
   * The element to which further messages of the block are appended.
   */
  readonly list: Element;
  /**
   * When the latest message of the block was added, by the clock of the browser. It isn't the date
   * of that message.
   */
  readonly time: number;
}

/** Shows the messages of the user and the assistant, newest at the bottom. */
export class ConversationPane {
  readonly element: HTMLElement;
  /** The element that scrolls. It can contain host elements above and below the messages. */
  readonly scroller: HTMLElement;
  readonly content: HTMLElement;
  readonly pastActions: PastActions;
  readonly unread: UnreadMessages;
  readonly #util: DOMUtil;
  readonly #events: PaneEvents;
  readonly #messages: HTMLElement;
  readonly #typingIndicator: TypingIndicatorComponent | undefined;
  readonly #relativeTimestamp: RelativeTimestampComponent | undefined;
  /**
   * While this is undefined, the next message starts a new block, whoever sent it.
   */
  #lastBlock: Block | undefined;
  /**
   * The day of the latest heading. Used only together with the relative timestamp.
   */
  #lastDay: Date | undefined;
  /** A request for a star rating, which the user can also answer by typing. */
  #feedback: FeedbackComponent | undefined;
  /**
   * Cancels the scrolling that is still pending. Does nothing at first, so that `scrollToEnd` can
   * call it without a check.
   */
  #stopScrolling = () => {};

  constructor(util: DOMUtil, events: PaneEvents) {
    const { conversationBeginPosition, disablePastActions, enableTimestamp, showTypingIndicator, timestampMode } =
      util.settings;
    this.#util = util;
    this.#events = events;
    this.pastActions = new PastActions(disablePastActions);
    this.#messages = util.createDiv(['conversation-container']);
    this.#messages.role = 'log';
    this.#messages.ariaLive = 'polite';
    // Lets screen readers announce just the added message instead of the whole conversation.
    this.#messages.ariaAtomic = 'false';
    this.content = util.createDiv(['conversation-pane']);
    if (util.getAvatar('avatarBot')) util.addCSSClass(this.content, 'bot-icon');
    if (util.getAvatar('avatarUser')) util.addCSSClass(this.content, 'user-icon');
    if (conversationBeginPosition === 'top') util.addCSSClass(this.content, 'from-top');
    this.content.append(this.#messages);
    this.scroller = util.createDiv(['conversation']);
    this.scroller.append(this.content);
    // Required for scrolling with the keyboard.
    this.scroller.tabIndex = 0;
    this.element = util.createDiv(['conversation-frame']);
    this.element.append(this.scroller);
    this.unread = new UnreadMessages(this.scroller, events.onUnread);
    if (showTypingIndicator) this.#typingIndicator = new TypingIndicatorComponent(util);
    // In absolute mode, `#createBlock` writes a date next to the block instead, so the two kinds
    // of timestamp never appear together.
    if (enableTimestamp && timestampMode !== 'absolute') this.#relativeTimestamp = new RelativeTimestampComponent(util);
  }

  show(messages: readonly DatedMessage[], options: ShowOptions): void {
    for (const message of messages) {
      // Handles errors for each message separately, so one that can't be shown doesn't keep the
      // following ones from appearing.
      try {
        this.#show(message, options);
      } catch (error) {
        report('Failed to show a message:', error);
      }
    }
    if (options.areRestored) this.#closeRestored(messages.at(-1)?.date);
    this.#moveTypingIndicatorToEnd();
    this.scrollToEnd();
  }

  /** Adds an element that isn't a message. */
  append(element: Element): void {
    // The next message must appear below this element. If it joined the old block, it would end up
    // above.
    this.#lastBlock = undefined;
    this.#messages.append(element);
    this.#moveTypingIndicatorToEnd();
    this.scrollToEnd();
  }

  /** Removes all messages, but not the typing indicator. */
  clear(): void {
    // Read before the list is emptied, because that also takes out the indicator. `setTyping` puts
    // it back at the end.
    const isTyping = this.#typingIndicator?.isVisible ?? false;
    this.#relativeTimestamp?.remove();
    this.#messages.replaceChildren();
    this.#lastBlock = undefined;
    // Gives the next message a heading again, even if it's from the same day as the removed ones.
    this.#lastDay = undefined;
    this.#feedback = undefined;
    this.pastActions.clear();
    this.unread.clear();
    this.setTyping(isTyping);
  }

  setTyping(isTyping: boolean): void {
    if (!isTyping) {
      this.#typingIndicator?.remove();
      return;
    }
    this.#typingIndicator?.append(this.#messages);
    this.scrollToEnd();
  }

  /** Scrolls after a delay, when elements that are just being opened or rendered have their final size. */
  scrollToEnd(): void {
    // Several calls within the delay lead to a single scroll, timed from the last call.
    this.#stopScrolling();
    this.#stopScrolling = this.#util.after(Constants.CHAT_SCROLL_DELAY, () => {
      this.scroller.scrollTop = this.scroller.scrollHeight;
    });
  }

  /** Updates all texts except the messages to the window's current language. */
  updateLanguage(): void {
    const { avatarBot, avatarUser } = this.#util.translations;
    this.#typingIndicator?.updateTypingCueIcon(avatarBot);
    this.#relativeTimestamp?.update();
    for (const icon of this.#messages.querySelectorAll(this.#avatarSelector)) {
      setLabel(icon, icon.closest(`.${this.#util.cssClass('left')}`) ? avatarBot : avatarUser);
    }
  }

  destroy(): void {
    this.unread.destroy();
  }

  #show(message: DatedMessage, options: ShowOptions): void {
    // Creating and rendering come before any change to the pane. A message that fails here leaves
    // no empty block or heading behind.
    const component = MessageComponentFactory.fromMessage(this.#util, message, options);
    const element = component.render();
    component.onActionClick = (event) => this.#events.onAction(event);
    const sender = isSkillMessage(message) ? SenderType.Skill : SenderType.User;
    // Has to run before `#addToBlock`, because a new heading also ends the current block.
    this.#addDayHeading(message.date);
    this.#addToBlock(element, message, sender);
    if (this.#relativeTimestamp) {
      this.#relativeTimestamp.refresh(sender);
      this.#messages.append(this.#relativeTimestamp.render());
    }
    if (sender === SenderType.Skill) this.#handleAnswer(component, element, options.areRestored);
    else this.#handleUserMessage(message, options.areRestored);
  }

  #handleAnswer(component: MessageComponent, element: HTMLElement, isRestored: boolean): void {
    // Restored answers are registered too, with a flag. The unread count and the focus below
    // concern new answers only.
    this.pastActions.add(component, { isRestored });
    if (isFeedbackComponent(component)) this.#feedback = component;
    if (isRestored) return;
    this.unread.add(element);
    if (this.#util.settings.focusOnNewMessage === 'action' && component.hasActions()) {
      this.#util.after(focusDelay, () => component.focusFirstAction());
    }
  }

  #handleUserMessage({ messagePayload: payload }: DatedMessage, isRestored: boolean): void {
    if (!isRestored) this.pastActions.markAllOutdated();
    if (payload.type === 'text' || payload.type === 'postback') this.#feedback?.highlightRating(payload.text ?? '');
    // Whatever the user sends settles the request, even an attachment. Later messages therefore
    // can't change the highlighted rating.
    this.#feedback = undefined;
  }

  #addDayHeading(date: Date): void {
    // Compares with the latest heading only. Two messages from Monday and one from Tuesday get two
    // headings, one before the first message and one before the third.
    if (!this.#relativeTimestamp || isSameDay(this.#lastDay, date)) return;
    this.#lastDay = date;
    this.#lastBlock = undefined;
    this.#messages.append(this.#util.createDiv(['timestamp-header'], this.#format(date)));
  }

  #addToBlock(element: HTMLElement, message: DatedMessage, sender: SenderType): void {
    // Restored messages are added in quick succession, so they are grouped by sender even if they
    // were written far apart.
    const time = Date.now();
    const block = this.#lastBlock;
    if (block?.sender === sender && time - block.time < Constants.MESSAGE_BLOCK_THRESOLD) {
      const isCard = element.matches('[class*="-card-message-"]');
      // A card that follows a text in the same block marks the last bubble before it, so this must
      // happen before the card is appended.
      const bubble = isCard
        ? [...block.list.querySelectorAll(`.${this.#util.cssClass('message-bubble')}`)].at(-1)
        : undefined;
      if (bubble) this.#util.addCSSClass(bubble, 'before-card');
      block.list.append(element);
      // Renews the time, so the threshold limits the gap between neighbors and not the age of the
      // block. Messages at 0, 0.8 and 1.6 times the threshold all share one block.
      this.#lastBlock = { ...block, time };
      return;
    }
    const newBlock = this.#createBlock(element, message);
    this.#messages.append(newBlock);
    // `wrapMessageBlock` has given the element a parent by now. Later messages go into that
    // parent, next to this one.
    this.#lastBlock = { sender, list: element.parentElement ?? newBlock, time };
  }

  #createBlock(element: HTMLElement, message: DatedMessage): HTMLElement {
    const util = this.#util;
    const isSkill = isSkillMessage(message);
    // Messages from an agent use the agent's avatar if there is one, and otherwise that of the
    // bot.
    const agent = isSkill && message.source === 'AGENT' ? util.getAvatar('avatarAgent') : undefined;
    const icon = agent ?? util.getAvatar(isSkill ? 'avatarBot' : 'avatarUser');
    const block = wrapMessageBlock(util, isSkill ? MESSAGE_SIDE.LEFT : MESSAGE_SIDE.RIGHT, element, icon);
    const avatar = agent && block.querySelector(this.#avatarSelector);
    if (avatar) setLabel(avatar, util.translations.avatarAgent);
    const { enableTimestamp, timestampMode } = util.settings;
    if (enableTimestamp && timestampMode === 'absolute') {
      const dateElement = util.createDiv(['message-date']);
      // Sets the text direction on an inner element. On the outer one, it would also change the alignment.
      dateElement.append(util.createElement('span', [], this.#format(message.date)));
      dateElement.ariaHidden = 'true';
      // Placed after the list and not inside it, so the date stays below messages that join the
      // block later.
      element.parentElement?.after(dateElement);
    }
    return block;
  }

  get #avatarSelector(): string {
    return `.${this.#util.cssClass('icon-wrapper')} > *`;
  }

  #format(date: Date): string {
    return formatDate(date, { pattern: this.#util.settings.timestampFormat, locale: this.#util.locale });
  }

  /** Marks the end of the restored conversation. */
  #closeRestored(date: Date | undefined): void {
    if (date) this.#relativeTimestamp?.setRelativeTime(date);
    // Keeps the first new message out of the last restored block, even if no dividing line is
    // shown.
    this.#lastBlock = undefined;
    if (!this.#util.settings.showPrevConvStatus) return;
    this.#messages.append(this.#util.createDiv(['hr', 'flex'], this.#util.translations.previousChats));
  }

  #moveTypingIndicatorToEnd(): void {
    if (this.#typingIndicator?.isVisible) this.#typingIndicator.append(this.#messages);
  }
}
