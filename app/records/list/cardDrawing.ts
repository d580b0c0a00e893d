import { batch } from 'kxs/kxobservable';
import type { ShownRecord } from '../../templates/record.ts';
import { Throttle } from '../throttle.ts';
import { pageSize } from './listScrollHelper.ts';
import type { RecordCards } from './recordCards.ts';
import { RenderWindow, type WindowSizes } from './renderWindow.ts';

/** Minimum time between drawing two answers, in milliseconds. */
const drawingPause = 300;

/** Number of cards that are created with the first answer. The next ones follow at once, and fill larger screens. */
const cardsAtFirst = 6;

/** Number of cards that are created at a time while the user is scrolling. More would make slow phones stutter. */
const cardsAtOnce = 2;

/** Pause after each step, in milliseconds, in which phones can draw the new cards. */
const creationInterval = 16;

interface DrawingOwner {
  /** Called in the batch that changes the cards. */
  handleDraw(): void;
  /** Called after drawing. */
  handleDrawn(): void;
  /** Called when the user will soon need more records. */
  loadMore(): void;
  /** Called when the user is about to see the last of all records. */
  handleEnd(): void;
}

/**
 * Draws the cards of a list, only as far as the user has scrolled. To keep phones responsive, draws a few cards at a
 * time, and combines answers that arrive in quick succession.
 */
export class CardDrawing {
  /** All records of the list, sorted. */
  records: readonly ShownRecord[] = [];
  #window: RenderWindow;
  /** True if all records get cards, however far the user has scrolled. */
  #isWhole = false;
  /**
   * True if the user reached the end of the list before the latest answer was drawn. The end is then handled after
   * drawing, since it isn't reported again if no cards were added.
   */
  #isEndReached = false;
  /** True if the cards belong to the current source. */
  #isDrawn = false;
  #growthTimer: ReturnType<typeof setTimeout> | undefined;
  readonly #throttle = new Throttle(() => this.draw(), drawingPause);

  constructor(
    private readonly cards: RecordCards,
    private readonly owner: DrawingOwner,
    private readonly sizes: WindowSizes | undefined,
  ) {
    this.#window = new RenderWindow(0, sizes);
  }

  /** Index of the record at the top of the screen. */
  get topIndex(): number {
    return this.#window.currentTopItemIndex;
  }

  /** Begins with another source. The old cards stay until there are new ones. */
  restart(topIndex: number, isWhole: boolean): void {
    this.cancel();
    this.#window = new RenderWindow(topIndex, this.sizes);
    this.#isWhole = isWhole;
    this.#isEndReached = false;
    this.#isDrawn = false;
  }

  cancel(): void {
    clearTimeout(this.#growthTimer);
    this.#growthTimer = undefined;
    this.#throttle.cancel();
  }

  /** Draws the records, at most once per `drawingPause`. */
  request(): void {
    this.#throttle.request();
  }

  draw(): void {
    const count = this.#isDrawn ? Math.max(pageSize, this.cards.items.peek().length) : this.#countAtFirst();
    this.#isDrawn = this.records.length > 0;
    batch(() => {
      this.cards.show(this.#recordsToDraw().slice(0, count));
      this.owner.handleDraw();
    });
    this.#grow();
    if (this.#isEndReached) this.reachedEnd(this.records.length > 0);
    this.owner.handleDrawn();
  }

  /** Makes the list at most one step longer, however far the user has scrolled. `offset` is in pixels. */
  scrolledTo(offset: number): void {
    if (this.#window.isStepDue(offset)) this.#step();
  }

  reachedEnd(isShown: boolean): void {
    this.#isEndReached = this.#throttle.isDue;
    if (!isShown || this.#isEndReached || this.#growthTimer) return;
    if (this.cards.items.peek().length < this.records.length) this.#step();
    else this.owner.handleEnd();
  }

  #step(): void {
    const isPageDue = this.#window.step();
    // Browsers report scrolling while they prepare a frame. Creating cards right now would delay this frame.
    this.#growthTimer ??= setTimeout(() => this.#grow());
    if (isPageDue) this.owner.loadMore();
  }

  #grow(): void {
    clearTimeout(this.#growthTimer);
    this.#growthTimer = undefined;
    // `records` may no longer match the existing cards. The next call of `draw` will update them.
    if (this.#throttle.isDue) return;
    const records = this.#recordsToDraw().slice(this.cards.items.peek().length);
    if (records.length > 0) this.cards.add(records.slice(0, cardsAtOnce));
    if (records.length > cardsAtOnce) this.#growthTimer = setTimeout(() => this.#grow(), creationInterval);
  }

  /** Undefined for users who return to a scrolled list, since they need all cards down to their position. */
  #countAtFirst(): number | undefined {
    return this.topIndex > 0 || this.#isWhole ? undefined : cardsAtFirst;
  }

  #recordsToDraw(): readonly ShownRecord[] {
    return this.#isWhole ? this.records : this.#window.cut(this.records);
  }
}
