/** What browsers tell of a turned wheel, each in its own way. */
export interface WheelFacts {
  /** Chrome and Safari: 120 a notch, positive away from the user. */
  readonly wheelDeltaY?: number;
  /** Positive towards the user, in the unit that `deltaMode` names. */
  readonly deltaY?: number;
  readonly deltaMode?: number;
  readonly wheelDelta?: number;
  readonly detail?: number;
}

const PIXELS_PER_LINE = 15;

/** How many lines the wheel has turned away from the user. Undefined for wheels that count in pages. */
export function linesOfWheel({ wheelDeltaY, deltaY, deltaMode, wheelDelta, detail }: WheelFacts): number | undefined {
  if (wheelDeltaY !== undefined) return wheelDeltaY / 40;
  if (deltaY === undefined) return wheelDelta === undefined ? detail : wheelDelta / 40;
  if (deltaMode === 1) return -deltaY;
  return deltaMode ? undefined : -deltaY / PIXELS_PER_LINE;
}
