import type { EffectOptions } from './animationOptions.ts';
import * as effects from './namedEffects.ts';
import type { Effect } from './play.ts';

export { animateHero, type HeroContext, type HeroOptions } from './hero.ts';
export { type AnimatedComponent, type EffectRequest, startAnimation } from './startAnimation.ts';

/** Returns a function that runs a single effect, and resolves when it has ended. */
function alone(effect: Effect) {
  return async (element: HTMLElement, options: EffectOptions = {}): Promise<void> => {
    const ended = await effect(element, options);
    if (options.persist === 'all') ended.keep();
    else ended.revert();
  };
}

export const fadeIn = alone(effects.fadeIn);
export const fadeOut = alone(effects.fadeOut);
export const slideIn = alone(effects.slideIn);
export const slideOut = alone(effects.slideOut);
export const zoomIn = alone(effects.zoomIn);
export const zoomOut = alone(effects.zoomOut);
export const expand = alone(effects.expand);
export const collapse = alone(effects.collapse);
export const flipIn = alone(effects.flipIn);
export const flipOut = alone(effects.flipOut);
export const ripple = alone(effects.ripple);
