import type { PanZoomCanvas } from '../panzoom/index.ts';
import type { DiagramOptions, PanZoomState } from './diagramOptions.ts';
import { type Content, limitPanning, readViewport, showViewport } from './viewport.ts';

/** Keeps on show what the user sees of a diagram while the picture changes, also when they move it meanwhile. */
export class ViewKeeper {
  /** The picture on show; undefined while there is none, or an empty one. */
  #content: Content | undefined;
  #held: PanZoomState | undefined;
  #isMoved = false;
  #isChosen = false;
  #isPlacing = false;

  /** What was on show when the layout that is at work began. */
  get held(): PanZoomState | undefined {
    return this.#held;
  }

  /** Whether the user has moved the content since all of it was shown. */
  get isChosen(): boolean {
    return this.#isChosen;
  }

  /** Whether it is this keeper that moves the content. */
  get isPlacing(): boolean {
    return this.#isPlacing;
  }

  hold(canvas: PanZoomCanvas): void {
    if (!this.#content) return;
    this.#held = readViewport(canvas, this.#content.offset);
    this.#isMoved = false;
  }

  /** To be called when the user moves the content. */
  noteMove(): void {
    this.#isMoved = true;
    this.#isChosen = true;
  }

  noteFit(): void {
    this.#isMoved = true;
    this.#isChosen = false;
  }

  /** Shows a new picture by what its layout has asked for. A drag that is under way goes on over it. */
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

  /** To be called when a picture stands, with whether there is something in it. */
  release(isEmpty: boolean): void {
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
