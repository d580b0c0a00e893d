import { getRowsToRender } from './listScrollHelper.ts';

/** Pixels that a card is taken to need, with the gap below it. */
const rowHeight = 130;
const rowsPerStep = 4;
/** Fewer than a page has, so that the next one is there before the user is. */
const rowsPerRequest = 35;

/** How far into a list the user has come: which rows are worth a card, and when the next page is due. */
export class RenderWindow {
  #fetchMultiplier: number;

  constructor(public currentTopItemIndex = 0) {
    this.#fetchMultiplier = Math.max(1, Math.ceil(currentTopItemIndex / rowsPerRequest));
  }

  cut<Row>(rows: readonly Row[]): Row[] {
    return getRowsToRender(rows, this.currentTopItemIndex);
  }

  /** Whether a list that is scrolled by so many pixels needs the next step. */
  isPassedAt(offset: number): boolean {
    return offset > rowHeight * (this.currentTopItemIndex + rowsPerStep);
  }

  /** Takes some more rows in. True where that makes the next page due, which is once for each page. */
  step(): boolean {
    this.currentTopItemIndex += rowsPerStep;
    const isPageDue = this.currentTopItemIndex > rowsPerRequest * this.#fetchMultiplier;
    if (isPageDue) this.#fetchMultiplier += 1;
    return isPageDue;
  }
}
