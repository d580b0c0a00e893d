import type { TableHost } from '../host.ts';

/** A line over the whole height of a table, between two of its columns. */
export class ColumnLine {
  readonly #element = document.createElement('div');

  constructor(
    private readonly host: TableHost,
    className: string,
  ) {
    this.#element.className = className;
  }

  /** `x` is a place in the window. */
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
