import type { EffectOptions } from './animationOptions.ts';
import { isMotionReduced } from './motion.ts';
import { toMilliseconds } from './times.ts';

/** An effect that has ended. The element still has the final styles of the effect. */
export interface EndedEffect {
  /** Keeps these styles on the element. */
  keep(): void;
  /** Restores the element's own styles. */
  revert(): void;
}

export type Effect = (element: HTMLElement, options: EffectOptions) => Promise<EndedEffect>;

/** Adds the application's default timing for elements that appear. */
export function withEnterTiming(effect: Effect): Effect {
  const defaults = { duration: '200ms', timingFunction: 'cubic-bezier(0.2, 0.8, 0.2, 1)' };
  return (element, options) => effect(element, { ...defaults, ...options });
}

/** Adds the application's default timing for elements that disappear. */
export function withLeaveTiming(effect: Effect): Effect {
  return (element, options) => effect(element, { duration: '160ms', timingFunction: 'ease-in', ...options });
}

/** First and last values of CSS properties, by their camel-case names. */
export type Frames = Readonly<Record<string, readonly [first: string, last: string]>>;

export function combineEffects(ended: readonly EndedEffect[]): EndedEffect {
  return {
    keep() {
      for (const effect of ended) effect.keep();
    },
    revert() {
      for (const effect of ended) effect.revert();
    },
  };
}

function timingOf({ duration = '', delay = '', timingFunction = '' }: EffectOptions): KeyframeAnimationOptions {
  const isReduced = isMotionReduced();
  return {
    duration: isReduced ? 0 : toMilliseconds(duration),
    delay: isReduced ? 0 : toMilliseconds(delay),
    easing: CSS.supports('transition-timing-function', timingFunction) ? timingFunction : 'ease',
    fill: 'both',
  };
}

/** Animates an element. If the user prefers reduced motion, shows the end immediately. */
export async function play(
  element: HTMLElement,
  { transform, ...otherFrames }: Frames,
  options: EffectOptions,
): Promise<EndedEffect> {
  const timing = timingOf(options);
  const animations: Animation[] = [];
  // Adds to the element's current transform, which can come from the style sheet or from another effect.
  if (transform) animations.push(element.animate({ transform: [...transform] }, { ...timing, composite: 'add' }));
  const otherKeyframes = Object.entries(otherFrames).map(([name, values]) => [name, [...values]] as const);
  if (otherKeyframes.length > 0) animations.push(element.animate(Object.fromEntries(otherKeyframes), timing));

  // Ends the animations when their time is over, because browsers can pause them in hidden pages.
  const finish = () => {
    for (const animation of animations) animation.finish();
  };
  const timeout = setTimeout(finish, Number(timing.duration) + (timing.delay ?? 0) + 100);
  await Promise.allSettled(animations.map(({ finished }) => finished));
  clearTimeout(timeout);
  const revert = () => {
    for (const animation of animations) animation.cancel();
  };
  return {
    keep() {
      // `commitStyles` throws if the element isn't rendered.
      if (element.checkVisibility()) for (const animation of animations) animation.commitStyles();
      revert();
    },
    revert: revert,
  };
}
