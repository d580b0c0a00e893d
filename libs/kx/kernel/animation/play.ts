import type { EffectOptions } from './animationOptions.ts';
import { isMotionReduced } from './motion.ts';
import { toMilliseconds } from './times.ts';

/** An effect that has ended, while the element still looks the way it left it. */
export interface EndedEffect {
  /** Leaves the element so. */
  keep(): void;
  /** Gives the element its own look back. */
  drop(): void;
}

export type Effect = (element: HTMLElement, options: EffectOptions) => Promise<EndedEffect>;

/** An effect that moves as things do in this app that come, unless it is told otherwise. */
export function entering(effect: Effect): Effect {
  const defaults = { duration: '200ms', timingFunction: 'cubic-bezier(0.2, 0.8, 0.2, 1)' };
  return (element, options) => effect(element, { ...defaults, ...options });
}

/** The same for things that go. */
export function leaving(effect: Effect): Effect {
  return (element, options) => effect(element, { duration: '160ms', timingFunction: 'ease-in', ...options });
}

/** The first and the last value of properties, by their names in scripts. */
export type Frames = Readonly<Record<string, readonly [first: string, last: string]>>;

export function together(ended: readonly EndedEffect[]): EndedEffect {
  return {
    keep() {
      for (const effect of ended) effect.keep();
    },
    drop() {
      for (const effect of ended) effect.drop();
    },
  };
}

function timingOf({ duration = '', delay = '', timingFunction = '' }: EffectOptions): KeyframeAnimationOptions {
  const isStill = isMotionReduced();
  return {
    duration: isStill ? 0 : toMilliseconds(duration),
    delay: isStill ? 0 : toMilliseconds(delay),
    easing: CSS.supports('transition-timing-function', timingFunction) ? timingFunction : 'ease',
    fill: 'both',
  };
}

/** Moves an element; where the user wants no motion, it is at its end at once. */
export async function play(
  element: HTMLElement,
  { transform, ...others }: Frames,
  options: EffectOptions,
): Promise<EndedEffect> {
  const timing = timingOf(options);
  const animations: Animation[] = [];
  // Upon the transform that the element has already, be it from the style sheet or from another effect.
  if (transform) animations.push(element.animate({ transform: [...transform] }, { ...timing, composite: 'add' }));
  const rest = Object.entries(others).map(([name, values]) => [name, [...values]] as const);
  if (rest.length > 0) animations.push(element.animate(Object.fromEntries(rest), timing));

  // The browser may stop its clock for pages that nobody sees.
  const finish = () => {
    for (const animation of animations) animation.finish();
  };
  const limit = setTimeout(finish, Number(timing.duration) + (timing.delay ?? 0) + 100);
  await Promise.allSettled(animations.map(({ finished }) => finished));
  clearTimeout(limit);
  const drop = () => {
    for (const animation of animations) animation.cancel();
  };
  return {
    keep() {
      // Only what is displayed has styles to write down.
      if (element.checkVisibility()) for (const animation of animations) animation.commitStyles();
      drop();
    },
    drop,
  };
}
