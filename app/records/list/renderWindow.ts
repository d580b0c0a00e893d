import { getRowsToRender } from './listScrollHelper.ts';

export interface WindowSizes {
  /** Pixels that a card is taken to need, with the gap below it. */
  readonly rowHeight: number;
  readonly rowsPerStep: number;
  /** Fewer than a page has, so that the next one is there before the user is. */
  readonly rowsPerRequest: number;
  /** Of the rows that are there without a step, so many count for the next page too. */
  readonly rowsBefore?: number;
}

const sizesOfLists: WindowSizes = { rowHeight: 130, rowsPerStep: 4, rowsPerRequest: 35 };

/** How far into a list the user has come: which rows are worth a card, and when the next page is due. */
export class RenderWindow {
  #fetchMultiplier: number;

  constructor(
    public currentTopItemIndex = 0,
    private readonly sizes = sizesOfLists,
  ) {
    this.#fetchMultiplier = Math.max(1, Math.ceil(currentTopItemIndex / sizes.rowsPerRequest));
  }

  cut<Row>(rows: readonly Row[]): Row[] {
    return getRowsToRender(rows, this.currentTopItemIndex);
  }

  /** Whether a list that is scrolled by so many pixels needs the next step. */
  isPassedAt(offset: number): boolean {
    const { rowHeight, rowsPerStep } = this.sizes;
    return offset > rowHeight * (this.currentTopItemIndex + rowsPerStep);
  }

  /** Takes some more rows in. True where that makes the next page due, which is once for each page. */
  step(): boolean {
    const { rowsPerStep, rowsPerRequest, rowsBefore = 0 } = this.sizes;
    this.currentTopItemIndex += rowsPerStep;
    const isPageDue = this.currentTopItemIndex + rowsBefore > rowsPerRequest * this.#fetchMultiplier;
    if (isPageDue) this.#fetchMultiplier += 1;
    return isPageDue;
  }
}
