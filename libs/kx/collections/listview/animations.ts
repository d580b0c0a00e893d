import { type AnimatedComponent, type EffectRequest, startAnimation } from '../../kernel/animation/startAnimation.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import { isElementIntersectingScrollerBounds } from '../common/dataCollectionUtils.ts';
import { ScrollerView } from '../common/scrollerView.ts';

const variableOf = (action: string) => `--kx-private-list-view-global-${action}-animation-default`;

/** Reads several custom properties of the theme at once. Values that contain JSON are parsed. */
export function getComplexCSSVariable<Name extends string>(
  variables: Readonly<Record<Name, string>>,
): Record<Name, unknown>;
export function getComplexCSSVariable(variables: Readonly<Record<string, string>>): Record<string, unknown> {
  const values = ThemeUtils.getCachedCSSVarValues(Object.values(variables));
  return Object.fromEntries(
    Object.keys(variables).map((name, index) => {
      const value = values[index] ?? '';
      return [name, /^[[{]/.test(value) ? JSON.parse(value) : value];
    }),
  );
}

/** Returns the theme's animation for an action, or null. */
export function getAnimationEffect(action: string): EffectRequest {
  const { effect } = getComplexCSSVariable({ effect: variableOf(action) });
  return typeof effect === 'object' && effect !== null ? effect : null;
}

/** Animates an item if it's visible in the scroller. Returns whether it was animated. */
export async function animateItem(
  element: HTMLElement,
  action: string,
  effect: EffectRequest,
  { scroller, trigger }: { readonly scroller: HTMLElement; readonly trigger: AnimatedComponent['_trigger'] },
): Promise<boolean> {
  const request = effect ?? getAnimationEffect(action);
  if (!request || !isElementIntersectingScrollerBounds(element, scroller)) return false;
  // The first visible item doesn't collapse, because those below it stay in place when it's removed.
  const { top, height } = element.getBoundingClientRect();
  if (action === 'remove') {
    if (scroller.scrollTop > 0 && top - height / 2 < new ScrollerView(scroller).top) return false;
    // Otherwise the item couldn't collapse completely.
    Object.assign(element.style, { blockSize: `${height}px`, minBlockSize: '0', paddingBlock: '0' });
  }
  return startAnimation(element, action, request, { _trigger: trigger });
}
