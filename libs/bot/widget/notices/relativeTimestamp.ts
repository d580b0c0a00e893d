import { SenderType } from '../../core/messages.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import { relativeTime } from './relativeTime.ts';

/** Timers that run longer fire at once. */
const longestTimer = 2 ** 31 - 1;

/** Says below the latest message how long ago it came, and keeps that current. */
export class RelativeTimestampComponent {
  readonly #util: DOMUtil;
  readonly #element: HTMLElement;
  #date = Date.now();
  #stopTimer = () => {};

  constructor(util: DOMUtil) {
    this.#util = util;
    this.#element = util.createDiv();
    // A live region that reads out each change would drown the conversation.
    this.#element.ariaLive = 'off';
    this.#element.ariaHidden = 'true';
  }

  render(): HTMLElement {
    return this.#element;
  }

  /** Starts over for a message that has just come. */
  refresh(sender: SenderType): void {
    const [side, avatar] =
      sender === SenderType.Skill ? (['left', 'avatarBot'] as const) : (['right', 'avatarUser'] as const);
    this.#element.className = '';
    this.#util.addCSSClass(this.#element, 'relative-timestamp', side);
    if (this.#util.getAvatar(avatar)) this.#util.addCSSClass(this.#element, 'has-message-icon');
    this.setRelativeTime(new Date());
  }

  /** Counts from a date, as that of a message from an earlier conversation. */
  setRelativeTime(date: Date): void {
    this.#date = date.getTime();
    this.update();
  }

  /** Writes the text again, as after a change of language. */
  update(): void {
    this.#stopTimer();
    const { key, count, lasts } = relativeTime(Date.now() - this.#date);
    this.#element.textContent = this.#util.translations[key].replace('{0}', `${count}`);
    this.#stopTimer = this.#util.after(Math.min(lasts, longestTimer), () => this.update());
  }

  remove(): void {
    this.#stopTimer();
    this.#element.remove();
  }
}
