/** Properties of a wheel event. Browsers provide different ones. */
export interface WheelProperties {
  /** In Chrome and Safari: 120 for each step, positive when the user turns the wheel away from them. */
  readonly wheelDeltaY?: number;
  /** Positive when the user turns the wheel toward them, in the unit of `deltaMode`. */
  readonly deltaY?: number;
  readonly deltaMode?: number;
  readonly wheelDelta?: number;
  readonly detail?: number;
}

const PIXELS_PER_LINE = 15;

/**
 * Returns the number of lines by which the user has turned the wheel away from them. Undefined for wheels that count in
 * pages.
 */
export function linesOfWheel({
  wheelDeltaY,
  deltaY,
  deltaMode,
  wheelDelta,
  detail,
}: WheelProperties): number | undefined {
  if (wheelDeltaY !== undefined) return wheelDeltaY / 40;
  if (deltaY === undefined) return wheelDelta === undefined ? detail : wheelDelta / 40;
  if (deltaMode === 1) return -deltaY;
  return deltaMode ? undefined : -deltaY / PIXELS_PER_LINE;
}
