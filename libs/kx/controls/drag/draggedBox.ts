import { getCSSLengthAsFloat } from '../../kernel/dom/cssLength.ts';
import { measureElement } from '../../popup/position/measure.ts';
import type { Box } from './resizeBox.ts';

/** The box of a positioned element from the press that begins to drag it. It is measured once, and then only written. */
export class DraggedBox {
  readonly start: Box;
  /** What stays inside the page. */
  readonly area: Box;
  readonly #origin: { readonly left: number; readonly top: number };
  #box: Box;

  constructor(
    private readonly element: HTMLElement,
    private readonly pressed: PointerEvent,
  ) {
    this.start = measureElement(element);
    this.#box = this.start;
    const { left, top } = getComputedStyle(element);
    this.#origin = {
      left: getCSSLengthAsFloat(left) - this.start.left,
      top: getCSSLengthAsFloat(top) - this.start.top,
    };
    const { scrollWidth: width, scrollHeight: height } = document.documentElement;
    this.area = { left: 0, top: 0, width, height };
  }

  pullOf({ clientX, clientY }: PointerEvent): { readonly x: number; readonly y: number } {
    return { x: clientX - this.pressed.clientX, y: clientY - this.pressed.clientY };
  }

  moveTo(box: Box): void {
    this.#box = box;
    const { style } = this.element;
    style.left = `${this.#origin.left + box.left}px`;
    style.top = `${this.#origin.top + box.top}px`;
  }

  resizeTo(box: Box): void {
    this.moveTo(box);
    this.element.style.width = `${box.width}px`;
    this.element.style.height = `${box.height}px`;
  }

  /** Where the element lies in the page now, and where its styles say so. */
  get places() {
    const { left, top } = this.#box;
    return {
      position: { left: this.#origin.left + left, top: this.#origin.top + top },
      offset: { left, top },
    };
  }

  get size() {
    const { width, height } = this.#box;
    return { width, height };
  }
}
