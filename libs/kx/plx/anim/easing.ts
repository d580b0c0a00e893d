/**
 * Maps the elapsed fraction of the duration to the completed fraction of the change. Both are from 0 to 1, but some
 * curves overshoot.
 */
export type EasingFunction = (progress: number) => number;

const clamp = (progress: number) => Math.min(1, Math.max(0, progress));

const PolyIn = (progress: number, power: number): number => clamp(progress) ** power;
const PolyOut = (progress: number, power: number): number => 1 - (1 - clamp(progress)) ** power;
const PolyInOut = (progress: number, power: number): number =>
  progress < 0.5 ? PolyIn(2 * progress, power) / 2 : (1 + PolyOut(2 * progress - 1, power)) / 2;

/** Moves back a little before it moves forward. */
function backIn(progress: number, overshoot?: number): number {
  // By default, the curve overshoots by 10 %.
  const pullBack = overshoot || 1.70158;
  return progress ** 2 * ((pullBack + 1) * progress - pullBack);
}

/** Oscillates with growing amplitude before it moves forward. */
function elasticIn(progress: number, amplitude = 1, period?: number): number {
  if (progress <= 0 || progress >= 1) return progress;
  const scaledAmplitude = Math.max(1, amplitude);
  const angularFrequency = (2 * Math.PI) / (period || 0.45);
  const progressFromEnd = progress - 1;
  return (
    -scaledAmplitude *
    2 ** (10 * progressFromEnd) *
    Math.sin(progressFromEnd * angularFrequency - Math.asin(1 / scaledAmplitude))
  );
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
