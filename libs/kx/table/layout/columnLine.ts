import type { TableHost } from '../host.ts';

/** Vertical line between two columns, over the whole height of the table. */
export class ColumnLine {
  readonly #element = document.createElement('div');

  constructor(
    private readonly host: TableHost,
    className: string,
  ) {
    this.#element.className = className;
  }

  /** `x` is a window coordinate. */
  show(x: number): void {
    const { root, frame } = this.host;
    const outer = root.getBoundingClientRect();
    const { style } = this.#element;
    style.left = `${x - outer.left}px`;
    style.top = `${frame.headerRow.getBoundingClientRect().top - outer.top}px`;
    style.height = `${Math.min(frame.scroller.clientHeight, frame.table.offsetHeight)}px`;
    root.append(this.#element);
  }

  hide(): void {
    this.#element.remove();
  }
}
