import { Context } from 'kxs/kxcontext';
import { batch } from 'kxs/kxobservable';
import { services } from 'vkcore';
import { maxCardsPerSide } from './recordCards.ts';
import type { RecordList } from './recordList.ts';

/** Pixels of scrolling after which headers get lower. */
export const collapseOffset = 50;
/** So many pixels before the last card shows, the list gets longer. */
const lead = 400;
/** Cards that went are drawn again when they are so near above or below the first one in sight. */
const near = { above: 12, below: 30 };
/** Milliseconds after the last card has passed. */
const scrollIdleTime = 250;
const trimmedAtOnce = 8;
/** Cards get their real heights within so many frames after they have come near. */
const settlingFrames = 6;

/** Where a list is scrolled to. An offset would not tell: cards that are far out of sight have only a guessed height. */
export interface ScrollPlace {
  /** Of the first card that begins in sight. */
  readonly index: number;
  /** Pixels from the upper edge down to that card. */
  readonly top: number;
}

/** Tells a list how far the element that holds its cards is scrolled, and when the user comes near their end. */
export class ListScroller {
  /** Undefined at the top. It stays when the element has left the page. */
  place: ScrollPlace | undefined;

  readonly #ended = new AbortController();
  readonly #endWatcher: IntersectionObserver;
  #drawnAround = 0;
  #trimTimer: ReturnType<typeof setTimeout> | undefined;

  /** The element holds a ".record-list", and behind it a ".record-list-end". */
  constructor(
    private readonly element: HTMLElement,
    private readonly list: RecordList,
    onScroll: (offset: number) => void,
  ) {
    const { signal } = this.#ended;
    const scrolled = () => {
      const offset = element.scrollTop;
      // A list goes back to its top while the user types.
      if (offset > 0) hideKeyboard();
      this.place = offset > 0 ? this.#findPlace() : undefined;
      const index = this.place?.index ?? 0;
      if (index !== this.#drawnAround) this.#drawNear(index);
      list.scrolledTo(offset);
      onScroll(offset);
    };
    element.addEventListener('scroll', scrolled, { passive: true, signal });

    this.#endWatcher = new IntersectionObserver((entries) => entries.at(-1)?.isIntersecting && list.reachedEnd(), {
      root: element,
      rootMargin: `0px 0px ${lead}px`,
    });
    // The end may still be in sight after a step, and only a new observation tells of what has not changed.
    const marker = element.querySelector('.record-list-end');
    const watchEnd = () => {
      this.#endWatcher.disconnect();
      if (marker) this.#endWatcher.observe(marker);
    };
    for (const changing of [list.cards.items, list.status, list.rest]) {
      signal.addEventListener('abort', changing.subscribe(watchEnd));
    }
    watchEnd();
    // Cards that were far may stand near in another order.
    const redraw = () => requestAnimationFrame(() => !signal.aborted && this.#drawNear(this.place?.index ?? 0));
    signal.addEventListener('abort', list.cards.items.subscribe(redraw));
    // Of a long list that the user comes back to, only the last cards are drawn, wherever they had scrolled to.
    redraw();
  }

  toTop(): void {
    this.element.scrollTop = 0;
  }

  async returnTo(place: ScrollPlace): Promise<void> {
    this.place = place;
    this.element.querySelector('.record-list')?.classList.add('record-list-resumed');
    await Context.getContext(this.element).getBusyContext().whenReady();
    for (let frame = 0; frame < settlingFrames && !this.#ended.signal.aborted; frame++) {
      this.element.scrollTop += this.#topOf(this.#cards?.[place.index]) - place.top;
      await new Promise(requestAnimationFrame);
    }
  }

  end(): void {
    this.#ended.abort();
    clearTimeout(this.#trimTimer);
    this.#endWatcher.disconnect();
  }

  get #cards(): HTMLCollection | undefined {
    return this.element.querySelector('.record-list')?.children;
  }

  #drawNear(index: number): void {
    this.#drawnAround = index;
    const cards = this.list.cards.items.peek();
    // In a short list too: a search may leave only cards that were far in the long one before.
    batch(() => {
      for (let at = Math.max(0, index - near.above); at <= index + near.below; at++) {
        if (cards[at]?.isDrawn.peek() === false) this.#setDrawn(at, true, '');
      }
    });
    clearTimeout(this.#trimTimer);
    if (cards.length <= maxCardsPerSide) return;
    this.#trimTimer = setTimeout(() => this.#trim(), scrollIdleTime);
  }

  /**
   * A long list would hold millions of elements. What is left of a far card is its place, and the button that opens it. A
   * few go at a time, and none while the user scrolls.
   */
  #trim(): void {
    const cards = this.list.cards.items.peek();
    const isFar = (at: number) => Math.abs(at - this.#drawnAround) > maxCardsPerSide;
    const far = cards.flatMap(({ isDrawn }, at) => (isDrawn.peek() && isFar(at) ? [at] : [])).slice(0, trimmedAtOnce);
    const heights = far.map((at) => this.#heightOf(at));
    batch(() => {
      for (const [order, at] of far.entries()) this.#setDrawn(at, false, `${heights[order]}px`);
    });
    if (far.length === trimmedAtOnce) this.#trimTimer = setTimeout(() => this.#trim());
  }

  #heightOf(at: number): number {
    return this.#cards?.[at]?.getBoundingClientRect().height ?? 0;
  }

  #setDrawn(at: number, isDrawn: boolean, height: string): void {
    const element = this.#cards?.[at];
    const card = this.list.cards.items.peek()[at];
    if (!card || (!isDrawn && element?.contains(document.activeElement))) return;
    if (element instanceof HTMLElement) element.style.blockSize = height;
    card.isDrawn.value = isDrawn;
  }

  #topOf(card: Element = this.element): number {
    return card.getBoundingClientRect().top - this.element.getBoundingClientRect().top;
  }

  /** By halving: this runs in every frame of a scroll through hundreds of cards. */
  #findPlace(): ScrollPlace {
    const cards = this.#cards;
    let [above, index] = [-1, (cards?.length ?? 0) - 1];
    while (index - above > 1) {
      const middle = Math.floor((above + index) / 2);
      if (this.#topOf(cards?.[middle]) < 0) above = middle;
      else index = middle;
    }
    return { index, top: this.#topOf(cards?.[index]) };
  }
}

/** Other systems have a key for that. */
function hideKeyboard(): void {
  const field = document.activeElement;
  const isIos = services.DeviceInfoProvider.getInstance().getPlatform().toLowerCase() === 'ios';
  if (isIos && field instanceof HTMLInputElement) field.blur();
}
