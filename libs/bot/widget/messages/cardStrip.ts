import type { DOMUtil } from '../dom/domUtil.ts';

/** Space between the strip's edge and the current card, in pixels. It leaves room for the button that scrolls back. */
const buttonRoom = 56;
/** Tolerance for the ends of the strip, in pixels, because browsers may not scroll to them exactly. */
const tolerance = 5;

/** A scrollable row of cards, with a button for each direction in which there are more. */
export class CardStrip {
  readonly element: HTMLElement;
  readonly #util: DOMUtil;
  readonly #strip: HTMLElement;
  readonly #cards: readonly HTMLElement[];
  readonly #previous: HTMLElement;
  readonly #next: HTMLElement;

  constructor(util: DOMUtil, cards: readonly HTMLElement[]) {
    this.#util = util;
    this.#cards = cards;
    this.element = util.createDiv(['card-message-content']);
    this.#strip = util.createDiv(['card-message-cards']);
    this.#strip.append(...cards);
    const { cardNavNext, cardNavPrevious } = util.translations;
    this.#previous = this.#createButton('previous', cardNavPrevious, -1);
    this.#next = this.#createButton('next', cardNavNext, 1);
    this.element.append(this.#previous, this.#strip, this.#next);
    this.#strip.addEventListener('scroll', () => this.#updateButtons(), { passive: true });
    // Also called when the strip is first laid out. The observer is removed together with the strip.
    new ResizeObserver(() => this.#updateButtons()).observe(this.#strip);
  }

  #createButton(name: 'previous' | 'next', title: string, step: 1 | -1): HTMLElement {
    const wrapper = this.#util.createDiv([name === 'next' ? 'next-wrapper' : 'prev-wrapper', 'none']);
    const icon = this.#util.getIcon(name === 'next' ? 'chevronNext' : 'chevronPrevious');
    const button = this.#util.createIconButton({ css: ['round', name], icon, title });
    button.addEventListener('click', () => this.#scroll(step));
    wrapper.append(button);
    return wrapper;
  }

  #updateButtons(): void {
    const { scrollLeft, scrollWidth, clientWidth } = this.#strip;
    // Negative in right-to-left pages.
    const position = Math.abs(scrollLeft);
    this.#toggleButton(this.#previous, position > tolerance);
    this.#toggleButton(this.#next, position + clientWidth < scrollWidth - tolerance);
  }

  #toggleButton(wrapper: HTMLElement, isShown: boolean): void {
    const hadFocus = wrapper.contains(document.activeElement);
    wrapper.classList.toggle(this.#util.cssClass('none'), !isShown);
    if (!isShown && hadFocus) (wrapper === this.#next ? this.#previous : this.#next).querySelector('button')?.focus();
  }

  #scroll(step: 1 | -1): void {
    const strip = this.#strip.getBoundingClientRect();
    const isRightToLeft = getComputedStyle(this.#strip).direction === 'rtl';
    /** Distance of each card from the position of the current card. */
    const distances = this.#cards.map((card) => {
      const { left, right } = card.getBoundingClientRect();
      return (isRightToLeft ? strip.right - right : left - strip.left) - buttonRoom;
    });
    const distance =
      step > 0 ? distances.find((each) => each > tolerance) : distances.findLast((each) => each < -tolerance);
    if (distance !== undefined) this.#strip.scrollBy({ left: isRightToLeft ? -distance : distance });
  }
}
