import type { GridCell } from '../types.ts';

/** Digits that are all equally wide, for one, take more than a canvas reckons. */
const tolerance = 1.1;

interface Look {
  /** What a cell needs beside its text. */
  readonly around: number;
  readonly lineHeight: number;
}

const nothingFits: Look = { around: Number.POSITIVE_INFINITY, lineHeight: 0 };

/**
 * Tells which texts surely fit into their cells. Browsers take longer to cut off what may reach out of each cell than for all else that
 * they do while a grid is scrolled.
 */
export class TextRoom {
  readonly #canvas = document.createElement('canvas').getContext('2d');
  #look: Look | undefined;

  /** Called when styles may have changed. */
  forget(): void {
    this.#look = undefined;
  }

  isEnough(cell: GridCell, width: number, height: number): boolean {
    if (cell.textWidth === Number.POSITIVE_INFINITY) return false;
    const { around, lineHeight } = this.#readLook(cell.element);
    cell.textWidth ??= (this.#canvas?.measureText(cell.element.textContent).width ?? 0) * tolerance;
    return cell.textWidth + around <= width && lineHeight <= height;
  }

  /** By the first cell, since texts that the page has no look for are all alike. */
  #readLook(element: HTMLElement): Look {
    this.#look ??= this.#measureLook(getComputedStyle(element));
    return this.#look;
  }

  #measureLook(style: CSSStyleDeclaration): Look {
    const isUsual = style.letterSpacing === 'normal' && style.textTransform === 'none';
    if (!this.#canvas || !isUsual) return nothingFits;
    this.#canvas.font = style.font;
    const sides = [style.paddingLeft, style.paddingRight, style.borderLeftWidth, style.borderRightWidth];
    return {
      around: sides.reduce((sum, side) => sum + Number.parseFloat(side), 0),
      lineHeight: Number.parseFloat(style.lineHeight) || 1.5 * Number.parseFloat(style.fontSize),
    };
  }
}
