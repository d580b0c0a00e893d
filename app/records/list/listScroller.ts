import { Context } from 'kxs/kxcontext';
import { clickPressedItem } from 'kxs/kxgestureutils';
import { batch } from 'kxs/kxobservable';
import { services } from 'vkcore';
import { TapPause } from '../../shell/tapPause.ts';
import { maxCardsPerSide } from './recordCards.ts';
import type { RecordList } from './recordList.ts';

/** Scroll offset, in pixels, after which headers collapse. */
export const collapseOffset = 50;
/** The list gets longer when its end is this close to the visible area, in pixels. */
const endMargin = 400;
/** Number of cards above and below the first visible one that are drawn again if they were cleared. */
const cardsDrawnAround = { above: 12, below: 30 };
/** Milliseconds without scrolling to another card before distant cards are cleared. */
const scrollIdleTime = 250;
const cardsClearedAtOnce = 8;
/** Maximum number of frames until the cards at a restored scroll position have their real heights. */
const settlingFrames = 6;

/** Finds pressed cards again after an answer has moved them. A record keeps its element. */
const pressedCards = {
  findKey: (target: EventTarget | null) =>
    (target instanceof Element && target.closest('.record-list > li')) || undefined,
  findElement: (card: Element) => (card.isConnected ? card : undefined),
};

/** Scroll position of a list. An offset wouldn't be enough, because the heights of distant cards are only estimated. */
export interface ScrollPlace {
  /** Index of the first card that begins in the visible area. */
  readonly index: number;
  /** Distance from the upper edge to that card, in pixels. */
  readonly top: number;
}

/** Notifies a list when the user scrolls its element, and when they come near the end. */
export class ListScroller {
  /**
   * Current scroll position. Undefined at the top. Still available after the element has been removed from the page.
   */
  place: ScrollPlace | undefined;

  readonly #abortController = new AbortController();
  readonly #endWatcher: IntersectionObserver;
  #drawnCenter = 0;
  #clearTimer: ReturnType<typeof setTimeout> | undefined;
  readonly #tapPause = new TapPause(() => this.element.querySelector('.record-list'));

  /** `element` must contain a ".record-list", followed by a ".record-list-end". */
  constructor(
    private readonly element: HTMLElement,
    private readonly list: RecordList,
    onScroll: (offset: number) => void,
  ) {
    const { signal } = this.#abortController;
    const handleScroll = () => {
      const offset = element.scrollTop;
      // Not at offset 0: the list also returns to its top while the user is typing a search, and must not hide the
      // keyboard then.
      if (offset > 0) hideKeyboard();
      this.place = offset > 0 ? this.#findPlace() : undefined;
      const index = this.place?.index ?? 0;
      if (index !== this.#drawnCenter) this.#drawNear(index);
      list.scrolledTo(offset);
      onScroll(offset);
    };
    element.addEventListener('scroll', handleScroll, { passive: true, signal });

    this.#endWatcher = new IntersectionObserver((entries) => entries.at(-1)?.isIntersecting && list.reachedEnd(), {
      root: element,
      rootMargin: `0px 0px ${endMargin}px`,
    });
    // If the end is still visible after the list has grown, only a new observation reports it again.
    const endMarker = element.querySelector('.record-list-end');
    const watchEnd = () => {
      this.#endWatcher.disconnect();
      if (endMarker) this.#endWatcher.observe(endMarker);
    };
    for (const source of [list.cards.items, list.status, list.restStatus]) {
      signal.addEventListener('abort', source.subscribe(watchEnd));
    }
    watchEnd();
    clickPressedItem(element, pressedCards, signal);
    // After the cards were sorted, cards that were distant before may be near the visible ones.
    const redraw = () => requestAnimationFrame(() => !signal.aborted && this.#drawNear(this.place?.index ?? 0));
    signal.addEventListener('abort', list.cards.items.subscribe(redraw));
    signal.addEventListener(
      'abort',
      list.cards.items.subscribe((cards) => this.#tapPause.update(cards)),
    );
    // In a long list to which the user returns, only the last cards are drawn at first.
    redraw();
  }

  toTop(): void {
    this.element.scrollTop = 0;
  }

  async returnTo(place: ScrollPlace): Promise<void> {
    this.place = place;
    this.element.querySelector('.record-list')?.classList.add('record-list-resumed');
    const scrollToPlace = () => {
      const card = this.#cards?.[place.index];
      if (card) this.element.scrollTop += this.#topOf(card) - place.top;
    };
    // Otherwise, the top of the list would be visible until everything is ready.
    scrollToPlace();
    // Scrolling collapses the header. Without this observer, the list would jump for a frame.
    const resizeObserver = new ResizeObserver(scrollToPlace);
    resizeObserver.observe(this.element);
    await Context.getContext(this.element).getBusyContext().whenReady();
    for (let frame = 0; frame < settlingFrames && !this.#abortController.signal.aborted; frame++) {
      scrollToPlace();
      await new Promise(requestAnimationFrame);
    }
    resizeObserver.disconnect();
  }

  end(): void {
    this.#abortController.abort();
    clearTimeout(this.#clearTimer);
    this.#tapPause.end();
    this.#endWatcher.disconnect();
  }

  get #cards(): HTMLCollection | undefined {
    return this.element.querySelector('.record-list')?.children;
  }

  #drawNear(index: number): void {
    this.#drawnCenter = index;
    const cards = this.list.cards.items.peek();
    // Short lists need this too: after a search, they may only contain cards that were distant in the long list.
    batch(() => {
      for (let at = Math.max(0, index - cardsDrawnAround.above); at <= index + cardsDrawnAround.below; at++) {
        if (cards[at]?.isDrawn.peek() === false) this.#setDrawn(at, true, '');
      }
    });
    clearTimeout(this.#clearTimer);
    if (cards.length <= maxCardsPerSide) return;
    this.#clearTimer = setTimeout(() => this.#clearDistantCards(), scrollIdleTime);
  }

  /**
   * Clears distant cards, because a long list would otherwise contain millions of elements. Only their space and the
   * button that opens them remain. Clears a few at a time, and none while the user is scrolling.
   */
  #clearDistantCards(): void {
    const cards = this.list.cards.items.peek();
    const isFar = (at: number) => Math.abs(at - this.#drawnCenter) > maxCardsPerSide;
    const distantCards = cards
      .flatMap(({ isDrawn }, at) => (isDrawn.peek() && isFar(at) ? [at] : []))
      .slice(0, cardsClearedAtOnce);
    const heights = distantCards.map((at) => this.#heightOf(at));
    batch(() => {
      for (const [order, at] of distantCards.entries()) this.#setDrawn(at, false, `${heights[order]}px`);
    });
    if (distantCards.length === cardsClearedAtOnce) this.#clearTimer = setTimeout(() => this.#clearDistantCards());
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

  /** Uses a binary search, because this runs in every frame while the user scrolls through hundreds of cards. */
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

/** Only needed on iOS. Other systems have a key that hides the keyboard. */
function hideKeyboard(): void {
  const field = document.activeElement;
  const isIos = services.DeviceInfoProvider.getInstance().getPlatform().toLowerCase() === 'ios';
  if (isIos && field instanceof HTMLInputElement) field.blur();
}
