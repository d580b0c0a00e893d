/** Duration and distance of one move in a drag. */
export interface DragStep {
  readonly dt: number;
  readonly dx: number;
  readonly dy: number;
}

/**
 * Speed of the content when it was released, in pixels per millisecond, and the time between the animation steps that
 * follow, in milliseconds.
 */
export interface Fling {
  readonly vx: number;
  readonly vy: number;
  readonly interval: number;
}

/** Number of last moves that determine the speed. */
export const COUNTED_STEPS = 5;
/** Number of steps after which released content stops. */
export const LAST_TICK = 24;

/** Returns the speed and the interval for released content. Undefined if the moves took no time. */
export function calculateFling(steps: readonly DragStep[]): Fling | undefined {
  const sum = (key: keyof DragStep) => steps.reduce((total, step) => total + step[key], 0);
  const time = sum('dt');
  if (!(time > 0)) return undefined;
  return { vx: sum('dx') / time, vy: sum('dy') / time, interval: Math.ceil(time / steps.length) };
}

/** Returns the share of the speed that is left at a tick. Ticks start at 1. */
export const remainingSpeedAt = (tick: number): number => (1 - tick / (LAST_TICK + 1)) ** 2;
