/*
 * Builds the frame shared by the chat's messages: a hidden sender label, an optional header and
 * footer, the bubble, and two groups of buttons. The constructor turns the payload's actions into
 * components, and `render` later asks the subclass for its content and places the buttons around
 * it. A press travels from an `ActionComponent` through `reportPress` to `onActionClick`, which
 * the owner sets after construction. Enabling, disabling and focusing go through `allActions`, so
 * a subclass that overrides this getter changes what those methods reach.
 */
import type { Action, Payload } from '../../core/messages.ts';
import { warn } from '../../core/report.ts';
import type { LinkHandler } from '../../sdk/settings.ts';
import type { ChatStrings } from '../../sdk/strings.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import { MESSAGE_SIDE, type MessageSide } from '../dom/messageFrames.ts';
import { ActionComponent, type ActionPress, isKnownAction, type MessageAction } from './actionComponent.ts';
import { shareTextOf } from './shareText.ts';

export interface MessageRenderOptions {
  /** Opens links inside the chat window. */
  readonly webviewLinkHandler?: LinkHandler | undefined;
  /** Gives access to protected attachments. */
  readonly authToken?: string | undefined;
}

export interface MessageContext extends MessageRenderOptions {
  readonly util: DOMUtil;
  readonly side: MessageSide;
}

/** A press on one of the message's buttons that the message doesn't handle itself. */
export interface ActionClickEvent extends ActionPress {
  readonly messageComponent: MessageComponent;
}

export interface MessageLayout {
  /** Whether the buttons are below the bubble. */
  readonly isActionsExternal: boolean;
}

/** Base class of all messages. It renders their common parts, and subclasses render the content of each type. */
export abstract class MessageComponent<Content extends Payload = Payload> {
  /** Called for actions that need the conversation: sending, sharing, and sending the user's location. */
  onActionClick: ((event: ActionClickEvent) => void) | undefined;
  protected readonly util: DOMUtil;
  protected readonly side: MessageSide;
  protected readonly payload: Content;
  protected readonly context: MessageContext;
  protected readonly translations: ChatStrings;
  readonly #locale: string;
  readonly #isActionsExternal: boolean;
  readonly #actions: readonly ActionComponent[];
  readonly #globalActions: readonly ActionComponent[];

  /**
   * Runs before the fields of a subclass are initialized, so an override of `createActions` can't
   * rely on them. The content is created in `render`, where they are ready.
   */
  constructor(context: MessageContext, payload: Content, layout?: MessageLayout) {
    const { util, side } = context;
    this.context = context;
    this.util = util;
    this.side = side;
    this.payload = payload;
    this.translations = util.translations;
    this.#locale = util.locale;
    // An explicit `false` in the layout also wins over the setting, because `??` only falls
    // through on null or undefined.
    this.#isActionsExternal = layout?.isActionsExternal ?? util.settings.displayActionsAsPills;
    const shareText = shareTextOf(payload);
    // `createActions` reads `this.context`, so the context must be assigned before this.
    this.#actions = this.createActions(payload.actions, shareText);
    this.#globalActions = this.createActions(payload.globalActions, shareText);
  }

  render(): HTMLElement {
    const message = this.util.createDiv(['message']);
    message.lang = this.#locale;
    const { skillMessage, userMessage } = this.translations;
    const sender = this.side === MESSAGE_SIDE.LEFT ? skillMessage : userMessage;
    const wrapper = this.util.createDiv(['message-wrapper']);
    message.append(this.util.createElement('span', ['screen-reader-only'], sender), wrapper);

    const { headerText, footerText } = this.payload;
    if (headerText) wrapper.append(this.#createNote(headerText, ...this.headerCss));
    const bubble = this.createBubble(this.createContent());
    wrapper.append(bubble);
    // Outside, the row stands between the bubble and the footer. Inside, it follows the content
    // within the bubble.
    if (this.#actions.length > 0) (this.#isActionsExternal ? wrapper : bubble).append(this.#createActionRow());
    if (footerText) wrapper.append(this.#createNote(footerText, 'message-footer'));

    // These go next to the wrapper, not into it, so they come after the footer.
    if (this.#globalActions.length > 0) message.append(this.#createGlobalActions());
    return message;
  }

  hasActions(): boolean {
    return this.allActions.length > 0;
  }

  focusFirstAction(): void {
    this.allActions[0]?.focus();
  }

  /**
   * Actions don't remember why they were disabled, so the last call counts: `enableActions` also
   * enables what `disablePostbacks` disabled.
   */
  disableActions(): void {
    for (const action of this.allActions) action.disable();
  }

  enableActions(): void {
    for (const action of this.allActions) action.enable();
  }

  /** Disables the actions that need a connection. */
  disablePostbacks(): void {
    for (const action of this.allActions) if (action.isPostback) action.disable();
  }

  enablePostbacks(): void {
    for (const action of this.allActions) if (action.isPostback) action.enable();
  }

  protected abstract createContent(): HTMLElement;

  protected get headerCss(): readonly string[] {
    return ['message-header'];
  }

  /** All parts of the message that can be pressed, in the order in which they are shown. */
  protected get allActions(): readonly MessageAction[] {
    return [...this.#actions, ...this.#globalActions];
  }

  /**
   * A payload without actions gives an empty list. All buttons of a message get the same share
   * text.
   */
  protected createActions(actions: readonly Action[] = [], shareText: string): readonly ActionComponent[] {
    const { util, webviewLinkHandler } = this.context;
    const supportedActions = actions.filter(isKnownAction);
    for (const action of actions) {
      // An unknown action costs only its own button, and the rest of the message is still shown.
      // The `?.` keeps the warning from failing on a null entry.
      if (!isKnownAction(action)) warn(`Payload contains wrong action type:${action?.type}`);
    }
    // Looks up the handler at the time of the press, so `onActionClick` can be set after the
    // buttons exist.
    const onClick = (press: ActionPress) => this.reportPress(press);
    return supportedActions.map(
      (action) => new ActionComponent(util, action, { shareText, webviewLinkHandler, onClick }),
    );
  }

  /**
   * Adds the component to the press, so that one handler can serve many messages. Without a
   * handler, the press is dropped.
   */
  protected reportPress(press: ActionPress): void {
    this.onActionClick?.({ ...press, messageComponent: this });
  }

  protected createBubble(content: HTMLElement): HTMLElement {
    const bubble = this.util.createDiv(['message-bubble']);
    bubble.append(content);
    return bubble;
  }

  #createNote(text: string, ...classes: readonly string[]): HTMLElement {
    const note = this.util.createDiv(['message-bubble', ...classes], '');
    note.append(this.util.linkify(text, { emHTML: true, emVideo: true }));
    return note;
  }

  #createActionRow(): HTMLElement {
    // Buttons below the bubble share the class of the global actions.
    const name = this.#isActionsExternal ? 'message-global-actions' : 'message-actions';
    const row = this.util.createDiv([name, 'flex', 'col']);
    row.append(...this.#actions.map((action) => action.render()));
    return row;
  }

  #createGlobalActions(): HTMLElement {
    const hasIcon = Boolean(this.util.getAvatar('avatarBot'));
    const row = this.util.createDiv(['message-global-actions', ...(hasIcon ? ['has-message-icon'] : [])]);
    row.append(...this.#globalActions.map((action) => action.render()));
    return row;
  }
}
