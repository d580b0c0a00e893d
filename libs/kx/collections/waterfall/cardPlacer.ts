import { fitColumns, placeCards } from './columns.ts';

/** Around each card, in pixels. */
const gutter = 16;
const smallestCard = 140;

/** Puts the cards of a grid into their columns, and again whenever one of them becomes higher or lower. */
export class CardPlacer {
  /** Code that follows the size of the whole would learn of it too late if cards moved at once. */
  readonly #observer = new ResizeObserver(() => {
    this.#frame ||= requestAnimationFrame(() => this.place());
  });
  #frame = 0;
  #observed = new Set<HTMLElement>();
  #width = 0;

  constructor(
    private readonly grid: HTMLElement,
    private readonly getCards: () => readonly HTMLElement[],
    /** They stand behind the cards, for those that are on their way. */
    private readonly getSkeletons: () => readonly HTMLElement[],
    signal: AbortSignal,
  ) {
    signal.addEventListener('abort', () => {
      this.#observer.disconnect();
      cancelAnimationFrame(this.#frame);
    });
  }

  setWidth(width: number): void {
    this.#width = width;
    this.place();
  }

  /** Takes over cards that came or went. */
  follow(): void {
    const cards = new Set(this.getCards());
    for (const card of this.#observed) if (!cards.has(card)) this.#observer.unobserve(card);
    for (const card of cards) if (!this.#observed.has(card)) this.#observer.observe(card);
    this.#observed = cards;
    this.place();
  }

  place(): void {
    this.#frame = 0;
    if (this.#width <= 0) return;
    const columns = fitColumns(this.#width, smallestCard, gutter);
    this.grid.style.setProperty('--kx-waterfalllayout-card-width', `${columns.cardWidth}px`);
    const cards = this.getCards();
    const all = [...cards, ...this.getSkeletons()];
    const { places, bottoms } = placeCards(
      all.map(({ offsetHeight }) => offsetHeight),
      columns,
      gutter,
    );
    all.forEach(({ style }, index) => {
      const { start = 0, top = 0 } = places[index] ?? {};
      style.setProperty('inset-inline-start', `${start}px`);
      style.top = `${top}px`;
    });
    // More cards are loaded where these end, while the page has room for the skeletons as well.
    const height = bottoms[cards.length - 1] ?? 0;
    this.grid.style.height = `${height}px`;
    this.grid.style.marginBlockEnd = `${(bottoms.at(-1) ?? 0) - height}px`;
  }
}
