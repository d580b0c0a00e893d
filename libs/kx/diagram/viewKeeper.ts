import type { PanZoomCanvas } from '../panzoom/index.ts';
import type { DiagramOptions, PanZoomState } from './diagramOptions.ts';
import { type Content, limitPanning, readViewport, showViewport } from './viewport.ts';

/** Keeps the visible area of a diagram while its picture changes, even if the user moves it in the meantime. */
export class ViewKeeper {
  /** The visible content. Undefined if there is none, or if it's empty. */
  #content: Content | undefined;
  #held: PanZoomState | undefined;
  #isMoved = false;
  #isChosen = false;
  #isPlacing = false;

  /** View at the start of the current layout. */
  get storedView(): PanZoomState | undefined {
    return this.#held;
  }

  /** Whether the user has panned or zoomed since the whole content was shown. */
  get isChosen(): boolean {
    return this.#isChosen;
  }

  /** Whether this object is moving the content, not the user. */
  get isPlacing(): boolean {
    return this.#isPlacing;
  }

  storeView(canvas: PanZoomCanvas): void {
    if (!this.#content) return;
    this.#held = readViewport(canvas, this.#content.offset);
    this.#isMoved = false;
  }

  /** Call this when the user moves the content. */
  markMoved(): void {
    this.#isMoved = true;
    this.#isChosen = true;
  }

  markFitted(): void {
    this.#isMoved = true;
    this.#isChosen = false;
  }

  /** Shows a new picture with the view that its layout has requested. A drag in progress continues. */
  show(canvas: PanZoomCanvas, wanted: PanZoomState, content: Content, options: DiagramOptions): void {
    const isKept = this.#content && this.#isMoved && wanted === this.#held;
    const state = isKept && this.#content ? readViewport(canvas, this.#content.offset) : wanted;
    const [x, y] = [canvas.getPanX(), canvas.getPanY()];
    this.#isPlacing = true;
    try {
      showViewport(canvas, state, content, options);
    } finally {
      this.#isPlacing = false;
    }
    canvas.getEventManager().shiftDrag(canvas.getPanX() - x, canvas.getPanY() - y);
    this.#content = content;
    if (!state.zoom) this.#isChosen = false;
    this.limit(canvas, options, { state });
  }

  /** Call this when a picture is complete. */
  finishLayout(isEmpty: boolean): void {
    this.#held = undefined;
    if (isEmpty) this.#content = undefined;
  }

  limit(
    canvas: PanZoomCanvas,
    { panning }: DiagramOptions,
    settings: { readonly zoom?: number | undefined; readonly state?: PanZoomState },
  ): void {
    if (this.#content && panning !== 'none') limitPanning(canvas, this.#content, { panning, ...settings });
  }
}
