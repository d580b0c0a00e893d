/*
 * Turns the effects into functions that animate a single element, and exports them together with
 * those for hero animations and for actions. An effect leaves open what happens to its final
 * styles, and `runAlone` decides that.
 */
import type { EffectOptions } from './animationOptions.ts';
import * as effects from './namedEffects.ts';
import type { Effect } from './play.ts';

export { animateHero, type HeroContext, type HeroOptions } from './hero.ts';
export { type AnimatedComponent, type EffectRequest, startAnimation } from './startAnimation.ts';

/** Returns a function that runs a single effect, and resolves when it has ended. */
function runAlone(effect: Effect) {
  return async (element: HTMLElement, options: EffectOptions = {}): Promise<void> => {
    const ended = await effect(element, options);
    // This can only be settled once the effect has ended. Without "all", the element gets its
    // former styles back.
    if (options.persist === 'all') ended.keep();
    else ended.revert();
  };
}

export const fadeIn = runAlone(effects.fadeIn);
export const fadeOut = runAlone(effects.fadeOut);
export const slideIn = runAlone(effects.slideIn);
export const slideOut = runAlone(effects.slideOut);
export const zoomIn = runAlone(effects.zoomIn);
export const zoomOut = runAlone(effects.zoomOut);
export const expand = runAlone(effects.expand);
export const collapse = runAlone(effects.collapse);
export const flipIn = runAlone(effects.flipIn);
export const flipOut = runAlone(effects.flipOut);
export const ripple = runAlone(effects.ripple);
