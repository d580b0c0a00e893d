/*
 * Shows an arrow and a line at the coordinates that placeMarker computes, reusing the same two
 * elements for every call.
 */
import type { DropPosition } from '../dnd/dropPosition.ts';
import { type MarkedNode, placeMarker } from './markerPlace.ts';
import './treeDnd.css';

/** Marks the place where dragged nodes would land. It's in the document only while it's visible. */
export class DropMarker {
  readonly #arrow = document.createElement('div');
  readonly #line = document.createElement('div');

  constructor() {
    const icon = document.createElement('span');
    icon.className = 'kx-tree-drop-ptr kx-component-icon';
    icon.textContent = '\u00a0';
    this.#arrow.className = 'kx-tree-drop-marker';
    this.#arrow.append(icon);
    this.#line.className = 'kx-tree-drop-marker-line';
  }

  show(position: DropPosition, node: MarkedNode, isRtl: boolean): void {
    // Both must be in the document before the line is measured, as offsetWidth is 0 for a detached
    // element.
    document.body.append(this.#arrow, this.#line);
    this.#arrow.dir = isRtl ? 'rtl' : 'ltr';
    const { arrow, line } = placeMarker(position, node, this.#line.offsetWidth, isRtl);
    moveTo(this.#arrow, arrow);
    if (line) moveTo(this.#line, line);
    else this.#line.remove();
  }

  /**
   * Can be called at any time, even before show(), because removing a detached element does
   * nothing.
   */
  hide(): void {
    this.#arrow.remove();
    this.#line.remove();
  }
}

function moveTo({ style }: HTMLElement, { left, top }: { readonly left: number; readonly top: number }): void {
  style.left = `${left}px`;
  style.top = `${top}px`;
}
