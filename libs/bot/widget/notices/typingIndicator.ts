import type { DOMUtil } from '../dom/domUtil.ts';
import { getMessageBlock, MESSAGE_SIDE } from '../dom/messageFrames.ts';

/** Shows that the assistant is about to answer. */
export class TypingIndicatorComponent {
  readonly #util: DOMUtil;
  readonly #element: HTMLElement;
  #stopTimer = () => {};

  constructor(util: DOMUtil) {
    this.#util = util;
    this.#element = getMessageBlock(util, MESSAGE_SIDE.LEFT, this.#createCue(), { icon: util.getAvatar('avatarBot') });
  }

  get isVisible(): boolean {
    return this.#element.parentElement !== null;
  }

  /** Shows the indicator at the end of the container, until the answer is overdue. */
  append(container: Element): void {
    this.#stopTimer();
    this.#stopTimer = this.#util.after(this.#util.settings.typingIndicatorTimeout * 1000, () => this.remove());
    container.append(this.#element);
  }

  remove(): void {
    this.#stopTimer();
    this.#element.remove();
  }

  /** Updates the label of the icon after a language change. */
  updateTypingCueIcon(label: string): void {
    const icon = this.#element.querySelector('svg') ?? this.#element.querySelector('img');
    icon?.setAttribute('aria-label', label);
    if (icon instanceof HTMLImageElement) icon.alt = label;
  }

  #createCue(): HTMLElement {
    const wrapper = this.#util.createDiv(['typing-cue-wrapper']);
    const icon = this.#util.getAvatar('typingIndicator');
    if (!icon) {
      wrapper.append(this.#util.createDiv(['typing-cue']));
      return wrapper;
    }
    const title = this.#util.translations.typingIndicator;
    wrapper.append(this.#util.createImageIcon({ icon, title, iconCss: ['chat-bubble'] }));
    return wrapper;
  }
}
