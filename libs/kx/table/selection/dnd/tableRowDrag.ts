/*
 * Takes the selected rows of a table through a drag, from the data and image given to the browser
 * to the marks on the dragged rows. A start records the keys and a detail object, and the calls to
 * the application during the drag and at its end pass on that same object. The recorded keys also
 * tell whether a drag is under way, so clearing them is what finishes it. An end has to follow
 * each successful start, or the marks and the image stay in the page.
 */
import { callApplication } from '../../../collections/dnd/callbacks.ts';
import { writeRows } from '../../../collections/dnd/dragData.ts';
import { tableClass } from '../../classes.ts';
import type { TableHost } from '../../host.ts';
import type { TableRow } from '../../rows.ts';
import type { RowDragDetail, RowDragOptions } from '../../tableOptions.ts';
import { makeRowsImage } from './dragImage.ts';

/** The selected rows while the user drags them. */
export class RowDrag {
  #keys: readonly unknown[] = [];
  #detail: RowDragDetail = { rows: [] };
  #image: HTMLElement | undefined;

  constructor(private readonly host: TableHost) {}

  get isPossible(): boolean {
    return Boolean(this.#dragOption);
  }

  get isUnderWay(): boolean {
    return this.#keys.length > 0;
  }

  /** Returns false if there is nothing to drag, or the application prevents it. */
  start(event: DragEvent): boolean {
    const { dataTransfer } = event;
    const { rows, parts } = this.host;
    const dragged = rows.all.filter(({ key }) => parts.selection.isRowSelected(key));
    if (!dataTransfer || dragged.length === 0) return false;
    // From here on `isUnderWay` is true, so the refusal below has to clear the keys again through
    // `#removeDragMarks`.
    this.#keys = dragged.map(({ key }) => key);
    this.#detail = { rows: dragged.map(({ key, data, index }) => ({ key, data, index })) };
    writeRows(dataTransfer, this.#options?.dataTypes, this.#detail.rows);
    this.#showImage(dataTransfer, event, dragged);
    if (callApplication(this.#options?.dragStart, event, this.#detail, false)) {
      event.preventDefault();
      this.#removeDragMarks();
      return false;
    }
    // The marks come after the image has been made from these elements and after the application
    // has had its chance to refuse.
    this.host.frame.body.classList.add(tableClass.dragSource);
    for (const { element } of dragged) element.classList.add(tableClass.dragged);
    return true;
  }

  notify(event: DragEvent): void {
    callApplication(this.#options?.drag, event, this.#detail, false);
  }

  /** Hides the dragged rows, because a gap shows where they would be inserted. */
  hide(): void {
    for (const { element } of this.#rows) element.classList.add(tableClass.collapsedRow);
  }

  end(event: DragEvent): void {
    // Clears the keys but not `#detail`, which the application still gets in the next call.
    this.#removeDragMarks();
    callApplication(this.#options?.dragEnd, event, this.#detail, false);
  }

  get #dragOption() {
    return this.host.read('dnd')?.drag;
  }

  get #options(): RowDragOptions | null | undefined {
    const drag = this.#dragOption;
    // `typeof null` is also 'object', hence the `?.`. Any other truthy value makes rows draggable
    // without options.
    return typeof drag === 'object' ? drag?.rows : undefined;
  }

  /** Finds the rows by key, because they may have been rendered again since the drag started. */
  get #rows(): readonly TableRow[] {
    // A key whose row is gone yields an empty array, which `flatMap` drops.
    return this.#keys.flatMap((key) => this.host.rows.get(key) ?? []);
  }

  #showImage(dataTransfer: DataTransfer, { clientX, clientY }: DragEvent, dragged: readonly TableRow[]): void {
    const elements = dragged.map(({ element }) => element);
    const { image, corner } = makeRowsImage(this.host, elements);
    this.#image = image;
    // The offset keeps the image where the rows were under the pointer. With the corner at 100, a
    // pointer at 130 gives 30, and one at 90 gives 0 instead of -10.
    dataTransfer.setDragImage(image, Math.max(0, clientX - corner.left), Math.max(0, clientY - corner.top));
  }

  #removeDragMarks(): void {
    for (const { element } of this.#rows) element.classList.remove(tableClass.dragged, tableClass.collapsedRow);
    this.host.frame.body.classList.remove(tableClass.dragSource);
    this.#image?.remove();
    this.#image = undefined;
    // Has to come after the loop above, which finds the rows through these keys.
    this.#keys = [];
  }
}
