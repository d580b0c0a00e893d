import { findUsedControl } from '../../kernel/dom/isFormFieldTarget.ts';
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
    this.#frame ||= requestAnimationFrame(() => {
      const restorePlace = this.holdPlace();
      this.place();
      restorePlace();
    });
  });
  #frame = 0;
  #observed = new Set<HTMLElement>();
  #width = 0;
  readonly #columns = new WeakMap<Element, number>();

  constructor(
    private readonly grid: HTMLElement,
    private readonly getCards: () => readonly HTMLElement[],
    /** Placeholders after the cards, for those that are being loaded. */
    private readonly getSkeletons: () => readonly HTMLElement[],
    /** Called before cards move because others have grown. The returned function scrolls back to what the user sees. */
    private readonly holdPlace: () => () => void,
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
      this.#findHeldCard(cards),
    );
    all.forEach((card, index) => {
      const { style } = card;
      const { column = 0, start = 0, top = 0 } = places[index] ?? {};
      this.#columns.set(card, column);
      style.setProperty('inset-inline-start', `${start}px`);
      style.top = `${top}px`;
    });
    // The height ends with the last card, because that's where more cards are loaded. The margin leaves room for the
    // skeletons.
    const height = bottoms[cards.length - 1] ?? 0;
    this.grid.style.height = `${height}px`;
    this.grid.style.marginBlockEnd = `${(bottoms.at(-1) ?? 0) - height}px`;
  }

  /** The card that the user is using must stay in its column, or its popup would jump away from under their finger. */
  #findHeldCard(cards: readonly HTMLElement[]): { readonly index: number; readonly column: number } | undefined {
    const control = findUsedControl(this.grid);
    const index = control ? cards.findIndex((card) => card.contains(control)) : -1;
    const card = cards[index];
    const column = card && this.#columns.get(card);
    return column === undefined ? undefined : { index, column };
  }
}
