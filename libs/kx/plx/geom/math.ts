const RADS_PER_DEGREE = Math.PI / 180;

/** Published as `Math`, so callers import the toolkit under a namespace. */
export const ToolkitMath = {
  HALF_PI: Math.PI / 2,
  TWO_PI: Math.PI * 2,
  RADS_PER_DEGREE,
  degreesToRads: (degrees: number): number => degrees * RADS_PER_DEGREE,
  radsToDegrees: (radians: number): number => radians / RADS_PER_DEGREE,
  log10: (x: number): number => Math.log10(x),
  /** Returns the number at a fraction of the distance between two others. */
  interpolateNumber: (from: number, to: number, fraction: number): number => from + (to - from) * fraction,
} as const;
