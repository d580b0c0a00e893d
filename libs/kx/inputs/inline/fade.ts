/*
 * Gives the fade effects of the inline strategies one shared duration and easing curve.
 */
import type { EffectRequest } from '../../kernel/animation/startAnimation.ts';

const timing = { duration: '200ms', timingFunction: 'cubic-bezier(0.4,0,0.2,1)' };

export const fadeIn: EffectRequest = { effect: 'fadeIn', ...timing };
export const fadeOut: EffectRequest = { effect: 'fadeOut', ...timing };
