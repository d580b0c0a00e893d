/**
 * Maps the elapsed fraction of the duration to the completed fraction of the change. Both are from 0 to 1, but some
 * curves overshoot.
 */
export type EasingFunction = (progress: number) => number;

const within = (progress: number) => Math.min(1, Math.max(0, progress));

const PolyIn = (progress: number, power: number): number => within(progress) ** power;
const PolyOut = (progress: number, power: number): number => 1 - (1 - within(progress)) ** power;
const PolyInOut = (progress: number, power: number): number =>
  progress < 0.5 ? PolyIn(2 * progress, power) / 2 : (1 + PolyOut(2 * progress - 1, power)) / 2;

/** Moves back a little before it moves forward. */
function backIn(progress: number, overshoot?: number): number {
  const back = overshoot || 1.70158;
  return progress ** 2 * ((back + 1) * progress - back);
}

/** Oscillates with growing amplitude before it moves forward. */
function elasticIn(progress: number, amplitude = 1, period?: number): number {
  if (progress <= 0 || progress >= 1) return progress;
  const height = Math.max(1, amplitude);
  const wave = (2 * Math.PI) / (period || 0.45);
  const left = progress - 1;
  return -height * 2 ** (10 * left) * Math.sin(left * wave - Math.asin(1 / height));
}

export const Easing = {
  linear: (progress: number): number => progress,
  PolyIn,
  PolyOut,
  PolyInOut,
  quadraticIn: (progress: number): number => PolyIn(progress, 2),
  quadraticOut: (progress: number): number => PolyOut(progress, 2),
  quadraticInOut: (progress: number): number => PolyInOut(progress, 2),
  cubicIn: (progress: number): number => PolyIn(progress, 3),
  cubicOut: (progress: number): number => PolyOut(progress, 3),
  cubicInOut: (progress: number): number => PolyInOut(progress, 3),
  backIn,
  backOut: (progress: number, overshoot?: number): number => 1 - backIn(1 - progress, overshoot),
  elasticIn,
  elasticOut: (progress: number, amplitude?: number, period?: number): number =>
    1 - elasticIn(1 - progress, amplitude, period),
} as const;
