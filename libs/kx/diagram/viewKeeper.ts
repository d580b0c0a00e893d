import type { PanZoomCanvas } from '../panzoom/index.ts';
import type { DiagramOptions, PanZoomState } from './diagramOptions.ts';
import { type Content, limitPanning, readViewport, showViewport } from './viewport.ts';

/** Preserves the visible area of a diagram while it's redrawn, even if the user pans or zooms in the meantime. */
export class ViewKeeper {
  /** The visible content. Undefined if there is none, or if it's empty. */
  #content: Content | undefined;
  #storedView: PanZoomState | undefined;
  #isMoved = false;
  #isChangedByUser = false;
  #isMovingContent = false;

  /** Visible area at the start of the current layout. */
  get storedView(): PanZoomState | undefined {
    return this.#storedView;
  }

  /** Whether the user has panned or zoomed since the whole content was shown. */
  get isChangedByUser(): boolean {
    return this.#isChangedByUser;
  }

  /** True while this class moves the content, so that the move isn't taken for the user's. */
  get isMovingContent(): boolean {
    return this.#isMovingContent;
  }

  storeView(canvas: PanZoomCanvas): void {
    if (!this.#content) return;
    this.#storedView = readViewport(canvas, this.#content.offset);
    this.#isMoved = false;
  }

  /** Call this when the user moves the content. */
  markMoved(): void {
    this.#isMoved = true;
    this.#isChangedByUser = true;
  }

  markFitted(): void {
    this.#isMoved = true;
    this.#isChangedByUser = false;
  }

  /** Shows a new picture in the view that its layout has requested. A drag in progress continues. */
  show(canvas: PanZoomCanvas, requestedView: PanZoomState, content: Content, options: DiagramOptions): void {
    const keepsMovedView = this.#content && this.#isMoved && requestedView === this.#storedView;
    const state = keepsMovedView && this.#content ? readViewport(canvas, this.#content.offset) : requestedView;
    const [x, y] = [canvas.getPanX(), canvas.getPanY()];
    this.#isMovingContent = true;
    try {
      showViewport(canvas, state, content, options);
    } finally {
      this.#isMovingContent = false;
    }
    canvas.getEventManager().shiftDrag(canvas.getPanX() - x, canvas.getPanY() - y);
    this.#content = content;
    if (!state.zoom) this.#isChangedByUser = false;
    this.limit(canvas, options, { state });
  }

  /** Call this when a layout has finished. */
  finishLayout(isEmpty: boolean): void {
    this.#storedView = undefined;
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
