import type { MessageItem } from 'kxs/kxmessage';
import { observable } from 'kxs/kxobservable';
import { Runtime } from 'vkcore';
import { say } from '../i18n/dialogs.ts';
import { EVENTS } from '../shell/lifeCycleEvents.ts';

const severities = {
  MESSAGE_TYPE_ERROR: 'error',
  MESSAGE_TYPE_INFO: 'info',
  MESSAGE_TYPE_NONE: 'info',
  /** Something is done. */
  MESSAGE_TYPE_CONFIRMATION: 'confirmation',
} as const;

export interface PageMessage {
  readonly message: string;
  readonly type?: keyof typeof severities | undefined;
  /** A message takes the place of an earlier one with the same id. */
  readonly messageId?: string | undefined;
  /** Tells of something that goes on beside the screens, and so comes along when these hand over to each other. */
  readonly isToastBanner?: boolean | undefined;
  /** In milliseconds. Without it, the message stays until the user closes it. */
  readonly autoTimeout?: number;
  /** The earlier messages stay beside this one. */
  readonly doNotClearMessages?: boolean | undefined;
  readonly buttonLabel?: string | undefined;
  /** What the button does. */
  readonly callback?: (() => void) | undefined;
}

/** A message as the message area shows it. */
export type ShownMessage = MessageItem & PageMessage & { readonly shownAt: number };

/** Milliseconds in which a user has seen that something is done. */
const readingTime = 2000;

/** What the user is told above the screens. */
export class PageMessages {
  readonly shown = observable<readonly ShownMessage[]>([]);
  /** Banners that came while the user was not to be disturbed. */
  #waiting: PageMessage[] | undefined;

  constructor(runtime: Runtime) {
    // They are nothing for the next user.
    const forget = () => {
      this.shown.value = [];
      this.#waiting = undefined;
    };
    document.addEventListener(EVENTS.LOGOUT_COMPLETE, forget, { signal: runtime.ended });
  }

  static getInstance(): PageMessages {
    return Runtime.current.get(PageMessages);
  }

  show(message: PageMessage): void {
    if (message.isToastBanner && this.#waiting) {
      this.#waiting.push(message);
      return;
    }
    const { messageId, type = 'MESSAGE_TYPE_NONE' } = message;
    const leavesOthers = message.isToastBanner || message.doNotClearMessages;
    const others = this.shown.peek().filter((other) => {
      const isSame = messageId !== undefined && other.messageId === messageId;
      return !isSame && (leavesOthers || other.isToastBanner);
    });
    const severity = severities[type];
    const category = say(`messageKinds.${severity}`);
    this.shown.value = [...others, { ...message, severity, category, shownAt: Date.now() }];
  }

  remove(isGone: (message: PageMessage) => boolean): void {
    this.#waiting = this.#waiting?.filter((message) => !isGone(message));
    const left = this.shown.peek().filter((message) => !isGone(message));
    if (left.length < this.shown.peek().length) this.shown.value = left;
  }

  /** The user goes to another screen. Banners stay that nothing else takes away, and those that have just come. */
  leaveScreen(): void {
    const now = Date.now();
    const left = this.shown
      .peek()
      .filter(
        ({ isToastBanner, autoTimeout, shownAt }) =>
          isToastBanner && (autoTimeout === undefined || now - shownAt < readingTime),
      );
    if (left.length < this.shown.peek().length) this.shown.value = left;
  }

  holdBanners(): void {
    this.#waiting ??= [];
  }

  releaseBanners(): void {
    const waiting = this.#waiting ?? [];
    this.#waiting = undefined;
    for (const message of waiting) this.show(message);
  }
}
