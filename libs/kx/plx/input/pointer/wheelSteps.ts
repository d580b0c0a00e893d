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

/** One step of the wheel scrolls three lines, and its `wheelDeltaY` is 120. */
const WHEEL_DELTA_PER_LINE = 40;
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
  if (wheelDeltaY !== undefined) return wheelDeltaY / WHEEL_DELTA_PER_LINE;
  if (deltaY === undefined) return wheelDelta === undefined ? detail : wheelDelta / WHEEL_DELTA_PER_LINE;
  if (deltaMode === 1) return -deltaY;
  return deltaMode ? undefined : -deltaY / PIXELS_PER_LINE;
}
