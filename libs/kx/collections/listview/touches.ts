/*
 * Plays the theme's `pointerUp` effect at the point where a finger leaves a row. One listener on
 * the list serves its rows and looks up the touched one at each event, until `signal` aborts.
 */
import { getAnimationEffect } from './animations.ts';
import type { ListHost } from './listHost.ts';

const controls = 'input, select, button, a, textarea, object, [tabindex]:not([tabindex="-1"]), [data-kx-tabindex]';

/** Shows where a finger touched a row, if the theme has an effect for that. */
export function followTouches(host: ListHost, signal: AbortSignal): void {
  const show = ({ target, pointerType, clientX, clientY }: PointerEvent) => {
    const row = host.items.at(target)?.focusElement;
    if (pointerType !== 'touch' || !row || !(target instanceof Element)) return;
    const control = target.closest(controls);
    const effect = getAnimationEffect('pointerUp');
    // The row can match `controls` itself, so only a control nested inside it suppresses the
    // effect.
    if (typeof effect !== 'object' || !effect || (control !== row && row.contains(control))) return;
    const { left, top } = row.getBoundingClientRect();
    // A touch at `clientX` 130 on a row starting at 100 gives `30px`.
    const place = { offsetX: `${clientX - left}px`, offsetY: `${clientY - top}px` };
    void host.animate(row, 'pointerUp', { ...effect, ...place });
  };
  host.list.addEventListener('pointerup', show, { passive: true, signal });
}
