import type { DropPosition } from '../dnd/dropPosition.ts';
import { type MarkedNode, placeMarker } from './markerPlace.ts';
import './treeDnd.css';

/** Marks the place where dragged nodes would land. It's in the document only while it's visible. */
export class DropMarker {
  readonly #pointer = document.createElement('div');
  readonly #line = document.createElement('div');

  constructor() {
    const arrow = document.createElement('span');
    arrow.className = 'kx-tree-drop-ptr kx-component-icon';
    arrow.textContent = '\u00a0';
    this.#pointer.className = 'kx-tree-drop-marker';
    this.#pointer.append(arrow);
    this.#line.className = 'kx-tree-drop-marker-line';
  }

  show(position: DropPosition, node: MarkedNode, isRtl: boolean): void {
    document.body.append(this.#pointer, this.#line);
    this.#pointer.dir = isRtl ? 'rtl' : 'ltr';
    const { pointer, line } = placeMarker(position, node, this.#line.offsetWidth, isRtl);
    moveTo(this.#pointer, pointer);
    if (line) moveTo(this.#line, line);
    else this.#line.remove();
  }

  hide(): void {
    this.#pointer.remove();
    this.#line.remove();
  }
}

function moveTo({ style }: HTMLElement, { left, top }: { readonly left: number; readonly top: number }): void {
  style.left = `${left}px`;
  style.top = `${top}px`;
}
