import type { Point } from '../plx/geom/point.ts';
import type { PanZoomCanvas } from './panZoomCanvas.ts';

/** The point of the content that stays under the pointer while the user zooms, and the zoom when the gesture began. */
export class ZoomHold {
  readonly heldPoint: Point;
  readonly zoom: number;
  readonly #canvas: PanZoomCanvas;
  readonly #pan: { readonly x: number; readonly y: number };

  constructor(canvas: PanZoomCanvas, heldPoint: Point) {
    this.#canvas = canvas;
    this.heldPoint = heldPoint;
    this.zoom = canvas.getZoom();
    this.#pan = { x: canvas.getPanX(), y: canvas.getPanY() };
  }

  /**
   * Zooms, and keeps the held point under the pointer. Calculates from the start of the gesture, because the
   * corrections made at limits would add up from step to step. If panning is disabled, zooms around the center, so that
   * the user can't lose the content.
   */
  zoomTo(zoom: number, { x, y }: Point): void {
    const canvas = this.#canvas;
    if (!canvas.isPanningEnabled()) {
      canvas.zoomTo(zoom);
      return;
    }
    canvas.zoomTo(zoom, x, y);
    const factor = canvas.getZoom() / this.zoom;
    canvas.panTo(x - (this.heldPoint.x - this.#pan.x) * factor, y - (this.heldPoint.y - this.#pan.y) * factor);
  }
}
