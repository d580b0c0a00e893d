import type { GridCell } from '../types.ts';

/** Safety factor. Some text is wider than a canvas measures it, for example digits of equal width. */
const tolerance = 1.1;

interface Look {
  /** Width that a cell needs in addition to its text, in pixels. */
  readonly extraWidth: number;
  readonly lineHeight: number;
}

const nothingFits: Look = { extraWidth: Number.POSITIVE_INFINITY, lineHeight: 0 };

/**
 * Determines which texts certainly fit into their cells, since those cells needn't be clipped. Clipping every cell
 * takes browsers longer than everything else they do while a grid scrolls.
 */
export class TextMeasurer {
  readonly #canvas = document.createElement('canvas').getContext('2d');
  #look: Look | undefined;

  /** Called when styles may have changed. */
  forget(): void {
    this.#look = undefined;
  }

  fits(cell: GridCell, width: number, height: number): boolean {
    if (cell.textWidth === Number.POSITIVE_INFINITY) return false;
    const { extraWidth, lineHeight } = this.#readLook(cell.element);
    cell.textWidth ??= (this.#canvas?.measureText(cell.element.textContent).width ?? 0) * tolerance;
    return cell.textWidth + extraWidth <= width && lineHeight <= height;
  }

  /** Reads the styles of the first cell only, since cells without styles from the application all look alike. */
  #readLook(element: HTMLElement): Look {
    this.#look ??= this.#measureLook(getComputedStyle(element));
    return this.#look;
  }

  #measureLook(style: CSSStyleDeclaration): Look {
    const isMeasurable = style.letterSpacing === 'normal' && style.textTransform === 'none';
    if (!this.#canvas || !isMeasurable) return nothingFits;
    this.#canvas.font = style.font;
    const sides = [style.paddingLeft, style.paddingRight, style.borderLeftWidth, style.borderRightWidth];
    return {
      extraWidth: sides.reduce((sum, side) => sum + Number.parseFloat(side), 0),
      lineHeight: Number.parseFloat(style.lineHeight) || 1.5 * Number.parseFloat(style.fontSize),
    };
  }
}
