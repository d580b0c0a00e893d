import { addResizeListener, removeResizeListener } from '../../kernel/dom/resize/resizeListeners.ts';

/** Lets a text area grow with its text, up to a number of rows; below 0, there is no end. */
export class AutoSize {
  #width = 0;
  /** Another width breaks the lines elsewhere; while the area is not shown, it has none. */
  readonly #followWidth = (width: number) => {
    if (width === this.#width) return;
    this.#width = width;
    this.update();
  };

  constructor(
    private readonly area: HTMLTextAreaElement,
    private readonly maxRows: number,
  ) {}

  begin(): void {
    // Called later, since a new size within the same frame would count as a loop.
    addResizeListener(this.area, this.#followWidth, 20, true);
  }

  end(): void {
    removeResizeListener(this.area, this.#followWidth);
  }

  update(): void {
    const { area, maxRows } = this;
    const { style } = area;
    // A page that got shorter while the text is measured would scroll.
    style.marginBlockEnd = style.blockSize;
    style.blockSize = '';
    style.overflowY = '';
    const { scrollHeight, clientHeight } = area;
    style.marginBlockEnd = '';
    if (clientHeight === 0) return;
    const limit = maxRows < 0 ? scrollHeight : (maxRows * clientHeight) / area.rows;
    if (scrollHeight > clientHeight) style.blockSize = `${Math.max(clientHeight, Math.min(scrollHeight, limit))}px`;
    if (scrollHeight <= limit) style.overflowY = 'hidden';
  }
}
