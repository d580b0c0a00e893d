import type { PanZoomCanvas } from '../panzoom/index.ts';
import { Point } from '../plx/geom/point.ts';
import type { Rectangle } from '../plx/geom/rectangle.ts';

/** Maximum zoom, as a multiple of the zoom that shows the whole map. */
export const DEFAULT_MAX_ZOOM_FACTOR = 6;

/**
 * View that a user has chosen: its center in the units of the map, and its zoom as a multiple of the one that shows the
 * whole map.
 */
export interface ChosenView {
  readonly center: Point;
  readonly factor: number;
}

export function readView(canvas: PanZoomCanvas, fittingZoom: number): ChosenView {
  const { width, height } = canvas.getSize();
  const zoom = canvas.getZoom();
  const center = new Point((width / 2 - canvas.getPanX()) / zoom, (height / 2 - canvas.getPanY()) / zoom);
  return { center, factor: zoom / fittingZoom };
}

/** Runs a step that must succeed even if the user isn't allowed to pan or zoom. */
function runUnrestricted(canvas: PanZoomCanvas, step: () => void): void {
  const [isPanningEnabled, isZoomingEnabled] = [canvas.isPanningEnabled(), canvas.isZoomingEnabled()];
  canvas.setPanningEnabled(true);
  canvas.setZoomingEnabled(true);
  try {
    step();
  } finally {
    canvas.setPanningEnabled(isPanningEnabled);
    canvas.setZoomingEnabled(isZoomingEnabled);
  }
}

/** Shows the whole map. Returns the zoom at which it fits, which becomes the minimum zoom. */
export function fitMap(canvas: PanZoomCanvas, bounds: Rectangle): number {
  canvas.setMinZoom(undefined);
  canvas.setMaxZoom(undefined);
  limitPanning(canvas, undefined);
  runUnrestricted(canvas, () => canvas.zoomToFit(undefined, bounds));
  const zoom = canvas.getZoom();
  canvas.setMinZoom(zoom);
  canvas.setMaxZoom(zoom * DEFAULT_MAX_ZOOM_FACTOR);
  limitPanning(canvas, bounds, zoom);
  return zoom;
}

export function showView(canvas: PanZoomCanvas, { center, factor }: ChosenView, fittingZoom: number): void {
  const { width, height } = canvas.getSize();
  runUnrestricted(canvas, () => {
    canvas.zoomTo(fittingZoom * factor, 0, 0, undefined, true);
    const zoom = canvas.getZoom();
    canvas.panTo(width / 2 - center.x * zoom, height / 2 - center.y * zoom);
  });
}

/** A map that is larger than the available space can be moved as far as its edges. A smaller one stays centered. */
function limitsOf(
  start: number,
  extent: number,
  available: number,
  padding: number,
): readonly [min: number, max: number] {
  if (extent <= available - 2 * padding) {
    const middle = available / 2 - (start + extent / 2);
    return [middle, middle];
  }
  return [available - padding - (start + extent), padding - start];
}

/** Keeps the map visible at a zoom that is about to be applied. Without bounds, there is no limit. */
export function limitPanning(canvas: PanZoomCanvas, bounds: Rectangle | undefined, zoom = canvas.getZoom()): void {
  const { width, height } = canvas.getSize();
  const padding = canvas.getZoomToFitPadding();
  const [minX, maxX] = bounds ? limitsOf(bounds.x * zoom, bounds.w * zoom, width, padding) : [];
  const [minY, maxY] = bounds ? limitsOf(bounds.y * zoom, bounds.h * zoom, height, padding) : [];
  canvas.setMinPanX(minX);
  canvas.setMaxPanX(maxX);
  canvas.setMinPanY(minY);
  canvas.setMaxPanY(maxY);
}
