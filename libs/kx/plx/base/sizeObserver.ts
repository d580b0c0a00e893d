import { addResizeListener, removeResizeListener } from '../../kernel/dom/domUtils.ts';
import { Dimension } from '../geom/dimension.ts';

const lengthOf = (text: string) => Number.parseFloat(text) || 0;
/**
 * Returns the total width of padding or borders on two opposite sides. `shorthand` is the value for all sides: it's "0px"
 * for most elements, which saves reading each side.
 */
const sumSides = (shorthand: string, readSides: () => readonly string[]) =>
  shorthand === '0px' ? 0 : readSides().reduce((sum, each) => sum + lengthOf(each), 0);

/**
 * Returns width and height without padding and borders. Also works for a hidden element if its style sets a fixed size.
 */
function contentSizeOf(element: Element): Dimension {
  const style = getComputedStyle(element);
  const { width, height, boxSizing } = style;
  if (boxSizing !== 'border-box') return new Dimension(lengthOf(width), lengthOf(height));
  const { padding, borderWidth } = style;
  const horizontalEdges =
    sumSides(padding, () => [style.paddingLeft, style.paddingRight]) +
    sumSides(borderWidth, () => [style.borderLeftWidth, style.borderRightWidth]);
  const verticalEdges =
    sumSides(padding, () => [style.paddingTop, style.paddingBottom]) +
    sumSides(borderWidth, () => [style.borderTopWidth, style.borderBottomWidth]);
  return new Dimension(Math.max(0, lengthOf(width) - horizontalEdges), Math.max(0, lengthOf(height) - verticalEdges));
}

/**
 * Interval in milliseconds within which resize events cause only one redraw. They are frequent while the user resizes
 * the window.
 */
const INTERVAL = 50;

/**
 * Reports when an element may have changed its size or become visible again, and whether its size differs from the last
 * measured one.
 */
export class SizeObserver {
  readonly #element: HTMLElement;
  readonly #onChange: (isNewSize: boolean) => void;
  #size: Dimension | undefined;
  #isActive = false;

  constructor(element: HTMLElement, onChange: (isNewSize: boolean) => void) {
    this.#element = element;
    this.#onChange = onChange;
  }

  setActive(isActive: boolean): void {
    if (isActive === this.#isActive) return;
    this.#isActive = isActive;
    if (isActive) addResizeListener(this.#element, this.#check, INTERVAL, true);
    else removeResizeListener(this.#element, this.#check);
  }

  measure(): Dimension {
    this.#size = contentSizeOf(this.#element);
    return this.#size;
  }

  readonly #check = (): void => {
    const { w, h } = contentSizeOf(this.#element);
    this.#onChange(this.#size?.w !== w || this.#size.h !== h);
  };
}
