import { fitColumns, placeCards } from './columns.ts';

/** Space around each card, in pixels. */
const gutter = 16;
const minimumCardWidth = 140;

/** Arranges the cards of a grid in columns, and rearranges them whenever the height of a card changes. */
export class CardPlacer {
  /**
   * Moves cards in the next frame. If they moved immediately, code that observes the size of the whole layout would be
   * notified too late.
   */
  readonly #observer = new ResizeObserver(() => {
    this.#frame ||= requestAnimationFrame(() => this.place());
  });
  #frame = 0;
  #observed = new Set<HTMLElement>();
  #width = 0;

  constructor(
    private readonly grid: HTMLElement,
    private readonly getCards: () => readonly HTMLElement[],
    /** Placeholders after the cards, for those that are being loaded. */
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

  /** Call this after cards were added or removed. */
  updateCards(): void {
    const cards = new Set(this.getCards());
    for (const card of this.#observed) if (!cards.has(card)) this.#observer.unobserve(card);
    for (const card of cards) if (!this.#observed.has(card)) this.#observer.observe(card);
    this.#observed = cards;
    this.place();
  }

  place(): void {
    this.#frame = 0;
    // The cards of a hidden layout have no height.
    if (this.#width <= 0 || this.grid.getClientRects().length === 0) return;
    const columns = fitColumns(this.#width, minimumCardWidth, gutter);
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
    // The height ends with the last card, because that's where more cards are loaded. The margin leaves room for the
    // skeletons.
    const height = bottoms[cards.length - 1] ?? 0;
    this.grid.style.height = `${height}px`;
    this.grid.style.marginBlockEnd = `${(bottoms.at(-1) ?? 0) - height}px`;
  }
}
