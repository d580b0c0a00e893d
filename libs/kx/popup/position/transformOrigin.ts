import type { EffectRequest } from '../../kernel/animation/startAnimation.ts';
import type { PositionFeedback } from './types.ts';

const origins = new WeakMap<Element, string>();

/** Stores which corner of a popup is next to its target, for animations that grow from there. */
export function captureTransformOriginAnimationEffectsOption(
  popup: Element,
  { horizontal, vertical }: Pick<PositionFeedback, 'horizontal' | 'vertical'>,
): void {
  origins.set(popup, `${horizontal} ${vertical === 'middle' ? 'center' : vertical}`);
}

/** Adds the stored corner to animation effects that don't define their own. */
export function addTransformOriginAnimationEffectsOption(
  popup: Element,
  effects: EffectRequest | readonly EffectRequest[],
): EffectRequest | readonly EffectRequest[] {
  const transformOrigin = origins.get(popup);
  if (!transformOrigin || !effects) return effects;
  const add = (effect: EffectRequest): EffectRequest =>
    effect && { transformOrigin, ...(typeof effect === 'string' ? { effect } : effect) };
  return isList(effects) ? effects.map(add) : add(effects);
}

function isList(effects: EffectRequest | readonly EffectRequest[]): effects is readonly EffectRequest[] {
  return Array.isArray(effects);
}
