import type { CalendarDays } from './calendarDays.ts';

/** Scroll position: a card or a day, and its distance from the top of the list, in pixels. */
export interface CalendarPlace {
  readonly id: string;
  readonly day: string;
  readonly top: number;
}

export interface ScrollOwner {
  /** Called with the day at the top whenever the list is scrolled. */
  showDay(day: string): void;
  /** Called when the user gets close to the first or the last loaded day. */
  reach(direction: 'next' | 'previous'): void;
}

/** How far ahead of the user cards are created in both directions, as a multiple of the list's height. */
const cardsAhead = 2;
const cardsAtOnce = 3;
/** Time for creating cards in each frame, in milliseconds. */
const frameBudget = 6;
/**
 * Distance from the top within which a day counts as the top one, in pixels. A banner that disappears moves the list by
 * less.
 */
const topTolerance = 56;

/**
 * Binary search, because this runs in every frame while the user scrolls through hundreds of days. Returns -1 if no
 * element has begun.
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
  /** Headings and cards. */
  readonly #lines: HTMLCollectionOf<Element>;
  /** The last scroll position, which is still available when the list has left the page. */
  place: CalendarPlace | undefined;
  #frame = 0;
  /** True when the last scroll was caused by this class, not by the user. */
  #autoScrolled = false;

  constructor(
    private readonly container: HTMLElement,
    private readonly days: CalendarDays,
    private readonly owner: ScrollOwner,
  ) {
    this.#headings = container.getElementsByClassName('calendar-vertical-strip-item-day');
    this.#lines = container.getElementsByClassName('calendar-line');
    const { signal } = this.#ended;
    container.addEventListener('scroll', () => this._onScroll(), { passive: true, signal });
    const resized = new ResizeObserver(() => this.#fillSoon());
    resized.observe(container);
    signal.addEventListener('abort', () => resized.disconnect());
  }

  #findPlace(): CalendarPlace | undefined {
    const line =
      this.#lines[
        Math.max(
          0,
          findLast(this.#lines, (each) => this.#topOf(each) <= 0),
        )
      ];
    const day = line?.closest('.calendar-day')?.querySelector('[date]')?.getAttribute('date');
    return line && day ? { id: line.id, day, top: this.#topOf(line) } : undefined;
  }

  /** Changes the days without moving the visible ones. */
  keepPlace(change: () => void): void {
    const place = this.#findPlace();
    change();
    if (place) this.moveTo(place);
    this.#fillSoon();
  }

  /** Scrolls to a place. If its card is gone, scrolls to its day or to the next one. */
  moveTo({ id, day, top }: CalendarPlace): void {
    const next = [...this.#headings].find((heading) => (heading.getAttribute('date') ?? '') >= day);
    const element = document.getElementById(id) ?? next;
    if (element) this.#scrollBy(this.#topOf(element) - top);
    this.place = { id, day, top };
    this.#fillSoon();
  }

  end(): void {
    this.#ended.abort();
    cancelAnimationFrame(this.#frame);
  }

  _onScroll(): void {
    const { scrollTop, scrollHeight, clientHeight } = this.container;
    this.place = this.#findPlace();
    this.#fillSoon();
    const at = findLast(this.#headings, (heading) => this.#topOf(heading) <= topTolerance);
    const day = this.#headings[at]?.getAttribute('date');
    if (day) this.owner.showDay(day);
    const isOwn = this.#autoScrolled;
    this.#autoScrolled = false;
    if (isOwn) return;
    if (!this.days.canGrow('next') && scrollHeight - scrollTop < 2 * clientHeight) this.owner.reach('next');
    if (!this.days.canGrow('previous') && scrollTop < clientHeight) this.owner.reach('previous');
  }

  #fillSoon(): void {
    this.#frame ||= requestAnimationFrame(() => {
      this.#frame = 0;
      const start = performance.now();
      while (this.#fill()) {
        if (performance.now() - start < frameBudget) continue;
        this.#fillSoon();
        return;
      }
    });
  }

  /** Adds a few cards if some are missing. Returns false if there are enough. */
  #fill(): boolean {
    const { container, days } = this;
    const wanted = cardsAhead * container.clientHeight;
    const end = () => this.#topOf(container.querySelector('.calendar-end') ?? container);
    if (days.canGrow('next') && end() - container.clientHeight < wanted) {
      days.grow('next', cardsAtOnce);
      return true;
    }
    if (!days.canGrow('previous') || container.scrollTop >= wanted) return false;
    const before = end();
    days.grow('previous', cardsAtOnce);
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
