/*
 * Lets the application accept outside data that is dragged onto column headers. Entering and
 * hovering ask its callbacks, and `preventDefault` tells the browser that a drop is possible.
 * Hovering also stores the accepted place, which leaving or dropping reports to the application
 * and then forgets.
 */
import { callApplication, isDropAccepted } from '../../../collections/dnd/callbacks.ts';
import type { TableHost } from '../../host.ts';
import { type ColumnPlace, findColumnPlace } from './columnPlace.ts';

/** Accepts data from elsewhere that's dropped on a header. */
export class ColumnDrop {
  /**
   * Undefined unless the last `over` was accepted, in which case `leave` and `drop` report
   * nothing.
   */
  #dropPlace: ColumnPlace | undefined;

  constructor(private readonly host: TableHost) {}

  enter(event: DragEvent): void {
    const { dragEnter, dataTypes } = this.#options ?? {};
    const place = findColumnPlace(this.host, event);
    if (place && isDropAccepted(dragEnter, dataTypes, event, { columnIndex: place.column }, false))
      event.preventDefault();
  }

  over(event: DragEvent): void {
    const { dragOver, dataTypes } = this.#options ?? {};
    const place = findColumnPlace(this.host, event);
    if (!place || !isDropAccepted(dragOver, dataTypes, event, { columnIndex: place.column }, false)) {
      this.clear();
      return;
    }
    event.preventDefault();
    this.#dropPlace = place;
    this.host.parts.layout.showColumnDrop(place.column, place.side);
  }

  leave(event: DragEvent): void {
    // Has to come before `clear`, which discards the column to report.
    if (this.#dropPlace)
      callApplication(this.#options?.dragLeave, event, { columnIndex: this.#dropPlace.column }, false);
    this.clear();
  }

  drop(event: DragEvent): void {
    const place = this.#dropPlace;
    if (!place) return;
    this.clear();
    callApplication(this.#options?.drop, event, { columnIndex: place.column }, false);
    event.preventDefault();
  }

  clear(): void {
    if (this.#dropPlace) this.host.parts.layout.hideColumnDrop();
    this.#dropPlace = undefined;
  }

  /**
   * Read anew for each event, so changed options apply even during a drag.
   */
  get #options() {
    return this.host.read('dnd')?.drop?.columns;
  }
}
