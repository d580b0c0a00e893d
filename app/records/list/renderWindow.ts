import { getRowsToRender } from './listScrollHelper.ts';

export interface WindowSizes {
  /** Estimated height of a card, including the gap below it, in pixels. */
  readonly rowHeight: number;
  readonly rowsPerStep: number;
  /**
   * Number of rows after which the next page is requested. Less than a page contains, so that the next one arrives
   * before the user gets there.
   */
  readonly rowsPerRequest: number;
  /** Number of rows that are shown before the first step. They also count toward `rowsPerRequest`. */
  readonly rowsBefore?: number;
}

const sizesOfLists: WindowSizes = { rowHeight: 130, rowsPerStep: 4, rowsPerRequest: 35 };

/**
 * Tracks how far the user has scrolled into a list, to decide which rows need cards, and when to fetch the next page.
 */
export class RenderWindow {
  #fetchMultiplier: number;

  constructor(
    public currentTopItemIndex = 0,
    private readonly sizes = sizesOfLists,
  ) {
    this.#fetchMultiplier = Math.max(1, Math.ceil(currentTopItemIndex / sizes.rowsPerRequest));
  }

  /** Returns the rows that need cards. */
  cut<Row>(rows: readonly Row[]): Row[] {
    return getRowsToRender(rows, this.currentTopItemIndex);
  }

  /** Whether the list needs the next step at this scroll offset, in pixels. */
  isStepDue(offset: number): boolean {
    const { rowHeight, rowsPerStep } = this.sizes;
    return offset > rowHeight * (this.currentTopItemIndex + rowsPerStep);
  }

  /** Adds some more rows. Returns true if the next page is due, which happens once for each page. */
  step(): boolean {
    const { rowsPerStep, rowsPerRequest, rowsBefore = 0 } = this.sizes;
    this.currentTopItemIndex += rowsPerStep;
    const isPageDue = this.currentTopItemIndex + rowsBefore > rowsPerRequest * this.#fetchMultiplier;
    if (isPageDue) this.#fetchMultiplier += 1;
    return isPageDue;
  }
}
