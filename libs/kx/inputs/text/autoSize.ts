import { addResizeListener, removeResizeListener } from '../../kernel/dom/resize/resizeListeners.ts';

/** Resizes a text area to fit its text, up to a maximum number of rows. A negative maximum means no limit. */
export class AutoSize {
  #width = 0;
  /**
   * A new width changes the line breaks. A hidden text area has a width of 0, so showing it also updates its height.
   */
  readonly #updateWidth = (width: number) => {
    if (width === this.#width) return;
    this.#width = width;
    this.update();
  };

  constructor(
    private readonly area: HTMLTextAreaElement,
    private readonly maxRows: number,
  ) {}

  begin(): void {
    // The delay is necessary because `update` resizes the text area. Within the same frame, the browser would report
    // this as an endless loop.
    addResizeListener(this.area, this.#updateWidth, 20, true);
  }

  end(): void {
    removeResizeListener(this.area, this.#updateWidth);
  }

  update(): void {
    const { area, maxRows } = this;
    const { style } = area;
    // Keeps the height of the page while the text is measured. If the page got shorter, it would scroll.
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
