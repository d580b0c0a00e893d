import type { MessageItem } from 'kxs/kxmessage';
import { observable } from 'kxs/kxobservable';
import { Runtime } from 'vkcore';
import { say } from '../i18n/dialogs.ts';
import { EVENTS } from '../shell/lifeCycleEvents.ts';

const severities = {
  MESSAGE_TYPE_ERROR: 'error',
  MESSAGE_TYPE_INFO: 'info',
  MESSAGE_TYPE_NONE: 'info',
  /** For completed actions. */
  MESSAGE_TYPE_CONFIRMATION: 'confirmation',
} as const;

export interface PageMessage {
  readonly message: string;
  readonly type?: keyof typeof severities | undefined;
  /** A message replaces an earlier one with the same id. */
  readonly messageId?: string | undefined;
  /**
   * True for banners about something that doesn't depend on the screen. They can stay when the user goes to another
   * screen.
   */
  readonly isToastBanner?: boolean | undefined;
  /** In milliseconds. If undefined, the message stays until the user closes it. */
  readonly autoTimeout?: number;
  /** True to keep the earlier messages. */
  readonly doNotClearMessages?: boolean | undefined;
  readonly buttonLabel?: string | undefined;
  /** Called when the user presses the button. */
  readonly callback?: (() => void) | undefined;
  /** Called when the user closes the message. */
  readonly onClose?: () => void;
}

/** Message with the additional properties that the message area needs. */
export type ShownMessage = MessageItem & PageMessage & { readonly shownAt: number };

/** New banners stay for this time, in milliseconds, even if the user goes to another screen. */
const readingTime = 2000;

/** Messages that are shown above the screens. */
export class PageMessages {
  readonly shown = observable<readonly ShownMessage[]>([]);
  /** Banners that are held back. Undefined while banners are shown immediately. */
  #heldBanners: PageMessage[] | undefined;

  constructor(runtime: Runtime) {
    // The next user must not see the messages.
    const forget = () => {
      this.shown.value = [];
      this.#heldBanners = undefined;
    };
    document.addEventListener(EVENTS.LOGOUT_COMPLETE, forget, { signal: runtime.ended });
  }

  static getInstance(): PageMessages {
    return Runtime.current.get(PageMessages);
  }

  show(message: PageMessage): void {
    if (message.isToastBanner && this.#heldBanners) {
      this.#heldBanners.push(message);
      return;
    }
    const { messageId, type = 'MESSAGE_TYPE_NONE' } = message;
    const keepsOthers = message.isToastBanner || message.doNotClearMessages;
    const others = this.shown.peek().filter((other) => {
      const isSame = messageId !== undefined && other.messageId === messageId;
      return !isSame && (keepsOthers || other.isToastBanner);
    });
    const severity = severities[type];
    // Only errors have a heading.
    const category = severity === 'error' ? say('messageKinds.error') : null;
    this.shown.value = [...others, { ...message, severity, category, shownAt: Date.now() }];
  }

  remove(shouldRemove: (message: PageMessage) => boolean): void {
    this.#heldBanners = this.#heldBanners?.filter((message) => !shouldRemove(message));
    const remaining = this.shown.peek().filter((message) => !shouldRemove(message));
    if (remaining.length < this.shown.peek().length) this.shown.value = remaining;
  }

  /**
   * Call this when the user goes to another screen. Keeps banners without a timeout, and those that have just appeared.
   */
  leaveScreen(): void {
    const now = Date.now();
    const remaining = this.shown
      .peek()
      .filter(
        ({ isToastBanner, autoTimeout, shownAt }) =>
          isToastBanner && (autoTimeout === undefined || now - shownAt < readingTime),
      );
    if (remaining.length < this.shown.peek().length) this.shown.value = remaining;
  }

  holdBanners(): void {
    this.#heldBanners ??= [];
  }

  releaseBanners(): void {
    const heldBanners = this.#heldBanners ?? [];
    this.#heldBanners = undefined;
    for (const message of heldBanners) this.show(message);
  }
}
