/** One move of a drag: how long it took, and how far it led. */
export interface DragStep {
  readonly dt: number;
  readonly dx: number;
  readonly dy: number;
}

/** How fast the content was when it was let go, in pixels per millisecond, and how often it moves on. */
export interface Fling {
  readonly vx: number;
  readonly vy: number;
  readonly interval: number;
}

/** How many of the last moves tell the speed. */
export const COUNTED_STEPS = 5;
export const LAST_TICK = 24;

/** Undefined for moves that took no time, which say nothing about a speed. */
export function flingOf(steps: readonly DragStep[]): Fling | undefined {
  const sum = (key: keyof DragStep) => steps.reduce((total, step) => total + step[key], 0);
  const time = sum('dt');
  if (!(time > 0)) return undefined;
  return { vx: sum('dx') / time, vy: sum('dy') / time, interval: Math.ceil(time / steps.length) };
}

/** The share of the speed that is left at a tick. The first one is number 1. */
export const paceAt = (tick: number): number => (1 - tick / (LAST_TICK + 1)) ** 2;
