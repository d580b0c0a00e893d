import { SenderType } from '../../core/messages.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import { relativeTime } from './relativeTime.ts';

/** Maximum delay of a timer, in milliseconds. Browsers run timers with a longer delay immediately. */
const longestTimer = 2 ** 31 - 1;

/** Shows below the latest message how long ago it arrived, and keeps that up to date. */
export class RelativeTimestampComponent {
  readonly #util: DOMUtil;
  readonly #element: HTMLElement;
  #date = Date.now();
  #stopTimer = () => {};

  constructor(util: DOMUtil) {
    this.#util = util;
    this.#element = util.createDiv();
    // Hidden from screen readers, which would announce each change and interrupt the conversation.
    this.#element.ariaLive = 'off';
    this.#element.ariaHidden = 'true';
  }

  render(): HTMLElement {
    return this.#element;
  }

  /** Restarts the time for a new message. */
  refresh(sender: SenderType): void {
    const [side, avatar] =
      sender === SenderType.Skill ? (['left', 'avatarBot'] as const) : (['right', 'avatarUser'] as const);
    this.#element.className = '';
    this.#util.addCSSClass(this.#element, 'relative-timestamp', side);
    if (this.#util.getAvatar(avatar)) this.#util.addCSSClass(this.#element, 'has-message-icon');
    this.setRelativeTime(new Date());
  }

  /** Shows the time since a date, for example that of a restored message. */
  setRelativeTime(date: Date): void {
    this.#date = date.getTime();
    this.update();
  }

  /** Updates the text, for example after a language change. */
  update(): void {
    this.#stopTimer();
    const { key, count, untilChange } = relativeTime(Date.now() - this.#date);
    this.#element.textContent = this.#util.translations[key].replace('{0}', `${count}`);
    this.#stopTimer = this.#util.after(Math.min(untilChange, longestTimer), () => this.update());
  }

  remove(): void {
    this.#stopTimer();
    this.#element.remove();
  }
}
