import type { CalendarDays } from './calendarDays.ts';

/** Scroll position: a card or a day, and its distance from the top of the list, in pixels. */
export interface ScrollPosition {
  readonly id: string;
  readonly day: string;
  readonly top: number;
}

export interface ScrollOwner {
  /** Called with the day at the top whenever the list is scrolled. */
  showDay(day: string): void;
  /** Called when the user gets close to the first or the last loaded day. */
  onNearEnd(direction: 'next' | 'previous'): void;
}

/** Distance from the visible part within which cards are created, as a multiple of the list's height. */
const cardsAhead = 2;
const cardsPerStep = 3;
/** Time for creating cards in each frame, in milliseconds. */
const frameBudget = 6;
/**
 * Distance from the top within which a day counts as the top one, in pixels. Larger than the shift of the list when a
 * banner disappears.
 */
const topTolerance = 56;

/**
 * Returns the index of the last element for which `hasBegun` is true, or -1. Uses a binary search, because this runs in
 * every frame while the user scrolls through hundreds of days.
 */
function findLast(elements: ArrayLike<Element>, hasBegun: (element: Element) => boolean): number {
  let [last, after] = [-1, elements.length];
  while (after - last > 1) {
    const middle = Math.floor((last + after) / 2);
    const element = elements[middle];
    if (element && hasBegun(element)) last = middle;
    else after = middle;
  }
  return last;
}

/** Tracks the visible day, and creates cards ahead of the user. */
export class CalendarScroller {
  readonly #ended = new AbortController();
  readonly #headings: HTMLCollectionOf<Element>;
  readonly #headingsAndCards: HTMLCollectionOf<Element>;
  /** The last scroll position, which is still available when the list has left the page. */
  position: ScrollPosition | undefined;
  #frame = 0;
  /** True when the last scroll was caused by this class, not by the user. */
  #autoScrolled = false;

  constructor(
    private readonly container: HTMLElement,
    private readonly days: CalendarDays,
    private readonly owner: ScrollOwner,
  ) {
    this.#headings = container.getElementsByClassName('calendar-vertical-strip-item-day');
    this.#headingsAndCards = container.getElementsByClassName('calendar-line');
    const { signal } = this.#ended;
    container.addEventListener('scroll', () => this._onScroll(), { passive: true, signal });
    const resized = new ResizeObserver(() => this.#addCardsSoon());
    resized.observe(container);
    signal.addEventListener('abort', () => resized.disconnect());
  }

  #findPosition(): ScrollPosition | undefined {
    const lines = this.#headingsAndCards;
    const index = findLast(lines, (each) => this.#topOf(each) <= topTolerance);
    const topLine = lines[Math.max(0, index)];
    const heading = topLine?.closest('.calendar-day')?.querySelector('[date]');
    const day = heading?.getAttribute('date');
    if (!topLine || !heading || !day) return undefined;
    // An answer may add appointments below a visible heading. They must not push it out of view.
    const line = this.#topOf(heading) > -1 ? heading : topLine;
    return { id: line.id, day, top: this.#topOf(line) };
  }

  /** Changes the days without moving the visible ones. */
  keepPosition(change: () => void): void {
    const position = this.#findPosition();
    change();
    if (position) this.moveTo(position);
    this.#addCardsSoon();
  }

  /** Scrolls to a place. If its card is gone, scrolls to its day or to the next one. */
  moveTo({ id, day, top }: ScrollPosition): void {
    const next = [...this.#headings].find((heading) => (heading.getAttribute('date') ?? '') >= day);
    const element = document.getElementById(id) ?? next;
    if (element) this.#scrollBy(this.#topOf(element) - top);
    this.position = { id, day, top };
    this.#addCardsSoon();
  }

  end(): void {
    this.#ended.abort();
    cancelAnimationFrame(this.#frame);
  }

  _onScroll(): void {
    const { scrollTop, scrollHeight, clientHeight } = this.container;
    this.position = this.#findPosition();
    this.#addCardsSoon();
    const headingIndex = findLast(this.#headings, (heading) => this.#topOf(heading) <= topTolerance);
    const day = this.#headings[headingIndex]?.getAttribute('date');
    if (day) this.owner.showDay(day);
    const wasAutoScrolled = this.#autoScrolled;
    this.#autoScrolled = false;
    if (wasAutoScrolled) return;
    if (!this.days.canGrow('next') && scrollHeight - scrollTop < 2 * clientHeight) this.owner.onNearEnd('next');
    if (!this.days.canGrow('previous') && scrollTop < clientHeight) this.owner.onNearEnd('previous');
  }

  #addCardsSoon(): void {
    this.#frame ||= requestAnimationFrame(() => {
      this.#frame = 0;
      const start = performance.now();
      while (this.#addCards()) {
        if (performance.now() - start < frameBudget) continue;
        this.#addCardsSoon();
        return;
      }
    });
  }

  /** Adds a few cards if some are missing. Returns false if there are enough. */
  #addCards(): boolean {
    const { container, days } = this;
    const neededDistance = cardsAhead * container.clientHeight;
    const end = () => this.#topOf(container.querySelector('.calendar-end') ?? container);
    if (days.canGrow('next') && end() - container.clientHeight < neededDistance) {
      days.grow('next', cardsPerStep);
      return true;
    }
    if (!days.canGrow('previous') || container.scrollTop >= neededDistance) return false;
    const before = end();
    days.grow('previous', cardsPerStep);
    this.#scrollBy(end() - before);
    return true;
  }

  #scrollBy(distance: number): void {
    if (Math.abs(distance) < 1) return;
    this.#autoScrolled = true;
    this.container.scrollTop += distance;
  }

  #topOf(element: Element): number {
    return element.getBoundingClientRect().top - this.container.getBoundingClientRect().top;
  }
}
