import type { Point } from '../plx/geom/point.ts';
import type { PanZoomCanvas } from './panZoomCanvas.ts';

/** The point of the content that the user has taken hold of, and the zoom at that time. */
export class ZoomHold {
  readonly at: Point;
  readonly zoom: number;
  readonly #canvas: PanZoomCanvas;
  readonly #pan: { readonly x: number; readonly y: number };

  constructor(canvas: PanZoomCanvas, at: Point) {
    this.#canvas = canvas;
    this.at = at;
    this.zoom = canvas.getZoom();
    this.#pan = { x: canvas.getPanX(), y: canvas.getPanY() };
  }

  /**
   * Zooms, and takes the held point to where the pointer is. Counted from the beginning, since steps would add up what the limits
   * take from each. Content that can't be panned is zoomed around the middle, or the user could lose it.
   */
  zoomTo(zoom: number, { x, y }: Point): void {
    const canvas = this.#canvas;
    if (!canvas.isPanningEnabled()) {
      canvas.zoomTo(zoom);
      return;
    }
    canvas.zoomTo(zoom, x, y);
    const factor = canvas.getZoom() / this.zoom;
    canvas.panTo(x - (this.at.x - this.#pan.x) * factor, y - (this.at.y - this.#pan.y) * factor);
  }
}
