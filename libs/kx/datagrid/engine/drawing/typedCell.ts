import { findUsedControl, isTypingIn, whenLeft } from '../../../kernel/dom/isFormFieldTarget.ts';
import { equals } from '../../../kernel/keyUtils.ts';
import type { GridCell } from '../types.ts';

const boxOf = ({ insetBlockStart, insetInlineStart, blockSize, inlineSize }: CSSStyleDeclaration) => ({
  insetBlockStart,
  insetInlineStart,
  blockSize,
  inlineSize,
});

/**
 * Whether the user is in a popup that was opened from the cell itself, such as its context menu. The popup needs the
 * cell's element, but not its content.
 */
export const isLauncher = (element: Element): boolean => findUsedControl(element) === element;

/**
 * Keeps the field in which the user is typing while its cell changes, moves or is fetched again. The cell shows its new
 * content when the focus leaves it.
 */
export class TypedCell {
  /** Removed cell whose element stays in the document, because the cell may be drawn again. */
  #removed: GridCell | undefined;
  /** Position and size of that cell if it has none of its own. */
  #place: ReturnType<typeof boxOf> | undefined;
  /** Element with outdated content. It's only redrawn when the user has stopped typing in it. */
  #outdated: HTMLElement | undefined;

  constructor(private readonly redraw: (element: HTMLElement) => void) {}

  get isTyping(): boolean {
    const { activeElement } = document;
    // When the edit has ended, the cell itself gets the focus.
    return activeElement !== this.#outdated && this.#outdated?.contains(activeElement) === true;
  }

  get removed(): GridCell | undefined {
    return this.#removed;
  }

  /** Element of the removed cell. */
  get element(): HTMLElement | undefined {
    return this.#removed?.element;
  }

  /** Keeps the element of a removed cell if the user is typing in it, or about to. Otherwise returns false. */
  keep(cell: GridCell, { isOpening = false } = {}): boolean {
    if (!isOpening && !isTypingIn(cell.element)) return false;
    this.#removed = cell;
    cell.element.dataset.rowName ??= '';
    this.redrawLater(cell);
    return true;
  }

  /** Keeps a cell whose row has left the page, in which the user is about to type. `place` is the cell in its place. */
  adopt(cell: GridCell, place: HTMLElement | undefined): void {
    this.#removed = cell;
    cell.element.dataset.rowName ??= '';
    this.#place = place && boxOf(place.style);
    this.redrawLater(cell);
  }

  /** Puts the adopted cell in its place again after it was redrawn. */
  placeAdopted(): void {
    if (this.#place) Object.assign(this.element?.style ?? {}, this.#place);
  }

  /** Returns the kept element if it belongs to the cell with these keys. */
  reuse(keys: GridCell['keys']): HTMLElement | undefined {
    return this.#removed && equals(this.#removed.keys, keys) ? this.release() : undefined;
  }

  release(): HTMLElement | undefined {
    const { element } = this;
    delete element?.dataset.rowName;
    this.#place = undefined;
    this.#removed = undefined;
    return element;
  }

  redrawLater({ element }: GridCell): void {
    if (this.#outdated === element) return;
    this.#outdated = element;
    whenLeft(element, () => {
      if (this.#outdated === element) this.#outdated = undefined;
      // Lets the field report its value first.
      queueMicrotask(() => this.redraw(element));
    });
  }
}
