import type { PanZoomCanvas } from '../panzoom/index.ts';
import type { Rectangle } from '../plx/geom/rectangle.ts';
import type { DiagramOptions, PanZoomState } from './diagramOptions.ts';
import type { LayoutPoint } from './layout/layoutItem.ts';
import { getPanLimits, hasCenter } from './layout/panLimits.ts';

/** Bounds of the drawn content, and its offset from the layout's coordinates. */
export interface Content {
  readonly bounds: Rectangle;
  readonly offset: LayoutPoint;
}

/** Returns the current view in the coordinates of the layout, so that it can be restored after the next layout. */
export function readViewport(canvas: PanZoomCanvas, offset: LayoutPoint): Required<PanZoomState> {
  const { width, height } = canvas.getSize();
  const zoom = canvas.getZoom();
  return {
    zoom,
    centerX: (width / 2 - canvas.getPanX()) / zoom - offset.x,
    centerY: (height / 2 - canvas.getPanY()) / zoom - offset.y,
  };
}

/** The smallest zoom shows the whole content, unless the application allows a smaller one. */
function limitZoom(canvas: PanZoomCanvas, { w, h }: Rectangle, { minZoom, maxZoom = 1 }: DiagramOptions): void {
  const { width, height } = canvas.getSize();
  const padding = 2 * canvas.getZoomToFitPadding();
  const fittingZoom = Math.min((width - padding) / Math.max(w, 1), (height - padding) / Math.max(h, 1));
  canvas.setMaxZoom(maxZoom);
  canvas.setMinZoom(minZoom || Math.min(maxZoom, Math.max(fittingZoom, 0.01)));
}

/** Shows the requested view, even if the user isn't allowed to pan or zoom. Without a zoom, shows the whole content. */
export function showViewport(
  canvas: PanZoomCanvas,
  { zoom: requestedZoom = 0, centerX, centerY }: PanZoomState,
  { bounds, offset }: Content,
  options: DiagramOptions,
): void {
  canvas.setPanningEnabled(true);
  canvas.setZoomingEnabled(true);
  canvas.setZoomToFitEnabled(true);
  canvas.setPanDir('auto');
  limitPanning(canvas, undefined);
  limitZoom(canvas, bounds, options);
  if (requestedZoom && !options.minZoom)
    canvas.setMinZoom(Math.min(canvas.getMinZoom() ?? requestedZoom, requestedZoom));
  if (requestedZoom) canvas.zoomTo(canvas.ConstrainZoom(requestedZoom), 0, 0, undefined, true);
  else canvas.zoomToFit(undefined, bounds);
  const zoom = canvas.getZoom();
  if (hasCenter({ centerX, centerY })) {
    const { width, height } = canvas.getSize();
    canvas.panTo(width / 2 - ((centerX ?? 0) + offset.x) * zoom, height / 2 - ((centerY ?? 0) + offset.y) * zoom);
  } else if (requestedZoom) canvas.center(undefined, bounds);
  allowInput(canvas, options);
}

export function allowInput(canvas: PanZoomCanvas, { panning, zooming, panDirection }: DiagramOptions): void {
  canvas.setPanningEnabled(panning !== 'none');
  canvas.setZoomingEnabled(zooming !== 'none');
  canvas.setZoomToFitEnabled(zooming !== 'none');
  canvas.setPanDir(panDirection ?? 'auto');
}

/** Prevents panning and zooming until there is a picture. */
export const forbidInput = (canvas: PanZoomCanvas): void => allowInput(canvas, { panning: 'none', zooming: 'none' });

export function limitPanning(
  canvas: PanZoomCanvas,
  content: Content | undefined,
  {
    panning,
    state,
    zoom = canvas.getZoom(),
  }: { panning?: string | undefined; state?: PanZoomState | undefined; zoom?: number | undefined } = {},
): void {
  const { width, height } = canvas.getSize();
  const minZoom = canvas.getMinZoom() ?? zoom;
  const limits =
    content && getPanLimits({ ...content, width, height, zoom, minZoom, isFixed: panning === 'fixed', state });
  canvas.setMinPanX(limits?.minX);
  canvas.setMaxPanX(limits?.maxX);
  canvas.setMinPanY(limits?.minY);
  canvas.setMaxPanY(limits?.maxY);
}
