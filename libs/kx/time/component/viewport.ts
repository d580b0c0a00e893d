/** The whole range, in milliseconds. */
export interface TimeRange {
  readonly start: number;
  readonly end: number;
}

export interface Viewport {
  readonly viewStart: number;
  readonly viewEnd: number;
  /** Length of the whole range, in pixels. */
  readonly contentLength: number;
}

/** Either time can be missing before the first drawing. */
export type PartialViewport = Partial<Pick<Viewport, 'viewStart' | 'viewEnd'>> & Pick<Viewport, 'contentLength'>;

export interface ZoomAnchor {
  readonly time: number;
  /** Position at which the time stays, from the left or top of the canvas. */
  readonly offset: number;
}

/**
 * Returns the complete viewport. Calculates missing times from the content length at which the labels of the axis fit.
 */
export function prepareViewport(
  { start, end }: TimeRange,
  { viewStart, viewEnd, contentLength }: PartialViewport,
  canvasLength: number,
  zoomLevelLength: number,
): Viewport {
  const duration = ((end - start) * canvasLength) / zoomLevelLength;
  if (viewStart === undefined && viewEnd === undefined) {
    return { viewStart: start, viewEnd: Math.min(end, start + duration), contentLength };
  }
  const from = viewStart ?? Math.max(start, (viewEnd ?? end) - duration);
  const to = viewEnd ?? Math.min(end, from + duration);
  const length = to > from ? (canvasLength / (to - from)) * (end - start) : contentLength;
  return { viewStart: from, viewEnd: to, contentLength: length };
}

/** Changes the length of the content. Without an anchor, shows the start of the range. */
export function zoomViewport(
  { start, end }: TimeRange,
  { viewStart, viewEnd, contentLength }: Viewport,
  newLength: number,
  anchor: ZoomAnchor | undefined,
  isMirrored: boolean,
): Viewport {
  const pixels = ((viewEnd - viewStart) / (end - start)) * contentLength;
  const timePerPixel = (end - start) / newLength;
  const duration = pixels * timePerPixel;
  if (!anchor) return { viewStart: start, viewEnd: Math.min(end, start + duration), contentLength: newLength };
  const timeBeforeAnchor = anchor.offset * timePerPixel;
  if (isMirrored) {
    const to = Math.min(end, anchor.time + timeBeforeAnchor);
    const from = Math.max(start, to - duration);
    return { viewStart: from, viewEnd: Math.min(end, from + duration), contentLength: newLength };
  }
  const to = Math.min(end, Math.max(start, anchor.time - timeBeforeAnchor) + duration);
  return { viewStart: Math.max(start, to - duration), viewEnd: to, contentLength: newLength };
}

/** Moves the viewport by pixels, to later times if they're positive. Stops at the ends of the range. */
export function panViewport({ start, end }: TimeRange, viewport: Viewport, pixels: number): Viewport {
  const { viewStart, viewEnd, contentLength } = viewport;
  const duration = viewEnd - viewStart;
  const newStart = viewStart + (pixels * (end - start)) / contentLength;
  const from = Math.max(start, Math.min(end - duration, newStart));
  return { viewStart: from, viewEnd: Math.min(end, from + duration), contentLength };
}
