const RADS_PER_DEGREE = Math.PI / 180;

/** Published as `Math`, which is why callers import the toolkit under a namespace. */
export const ToolkitMath = {
  HALF_PI: Math.PI / 2,
  TWO_PI: Math.PI * 2,
  RADS_PER_DEGREE,
  degreesToRads: (degrees: number): number => degrees * RADS_PER_DEGREE,
  radsToDegrees: (radians: number): number => radians / RADS_PER_DEGREE,
  log10: (x: number): number => Math.log10(x),
  /** The number that lies `fraction` of the way between two. */
  interpolateNumber: (from: number, to: number, fraction: number): number => from + (to - from) * fraction,
} as const;
