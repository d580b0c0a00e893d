import { getCSSLengthAsFloat } from '../../kernel/dom/cssLength.ts';
import { measureElement } from '../../popup/position/measure.ts';
import type { Box } from './resizeBox.ts';

/** An element that the user drags. Its position and size are measured only when the drag starts. */
export class DraggedBox {
  readonly start: Box;
  /** The whole page. The element can't leave it. */
  readonly area: Box;
  /** Difference between the `left` and `top` styles of the element and its position on the page. */
  readonly #styleOffset: { readonly left: number; readonly top: number };
  #box: Box;

  constructor(
    private readonly element: HTMLElement,
    private readonly pressEvent: PointerEvent,
  ) {
    this.start = measureElement(element);
    this.#box = this.start;
    const { left, top } = getComputedStyle(element);
    this.#styleOffset = {
      left: getCSSLengthAsFloat(left) - this.start.left,
      top: getCSSLengthAsFloat(top) - this.start.top,
    };
    const { scrollWidth: width, scrollHeight: height } = document.documentElement;
    this.area = { left: 0, top: 0, width, height };
  }

  distanceTo({ clientX, clientY }: PointerEvent): { readonly x: number; readonly y: number } {
    return { x: clientX - this.pressEvent.clientX, y: clientY - this.pressEvent.clientY };
  }

  moveTo(box: Box): void {
    this.#box = box;
    const { style } = this.element;
    style.left = `${this.#styleOffset.left + box.left}px`;
    style.top = `${this.#styleOffset.top + box.top}px`;
  }

  resizeTo(box: Box): void {
    this.moveTo(box);
    this.element.style.width = `${box.width}px`;
    this.element.style.height = `${box.height}px`;
  }

  /** Returns the element's position as style values (`position`) and relative to the page (`offset`). */
  get places() {
    const { left, top } = this.#box;
    return {
      position: { left: this.#styleOffset.left + left, top: this.#styleOffset.top + top },
      offset: { left, top },
    };
  }

  get size() {
    const { width, height } = this.#box;
    return { width, height };
  }
}
