import { Deferred } from '../deferred.ts';
import type { EffectOptions } from './animationOptions.ts';
import * as namedEffects from './namedEffects.ts';
import { combineEffects, type Effect } from './play.ts';
import { timeOfStyles } from './times.ts';

const effects: ReadonlyMap<string, Effect> = new Map(Object.entries(namedEffects));

/** Component that an animation belongs to. It notifies its listeners, and one of them can take over the animation. */
export interface AnimatedComponent {
  /** Returns false if a listener prevented the event's default. */
  _trigger(type: string, event: Event | null, detail: object): boolean;
}

export type EffectRequest = string | (EffectOptions & { readonly effect?: string }) | null | undefined;

/** Runs all effects at the same time. Each one inherits missing options from the effects before it. */
async function runEffects(element: HTMLElement, requests: readonly EffectRequest[]): Promise<() => void> {
  let options: EffectOptions = {};
  const started = requests.flatMap((request) => {
    const { effect: name = '', ...ownOptions } = typeof request === 'string' ? { effect: request } : (request ?? {});
    const run = effects.get(name);
    if (!run) return [];
    options = { ...options, ...ownOptions };
    return [run(element, options)];
  });
  return combineEffects(await Promise.all(started)).revert;
}

/**
 * Runs transitions and animations from the style sheet: adds a class for the action, then an "active" class one frame
 * later.
 */
async function runStyles(element: HTMLElement, action: string): Promise<() => void> {
  const name = `kx-animate-${action}`;
  const activeName = `${name}-active`;
  element.classList.add(name);
  await new Promise<void>((resolve) => {
    let frame = 0;
    // Browsers render no frames for hidden pages.
    const timeout = setTimeout(() => {
      cancelAnimationFrame(frame);
      resolve();
    }, 1000);
    frame = requestAnimationFrame(() => {
      clearTimeout(timeout);
      element.classList.add(activeName);
      const time = timeOfStyles(getComputedStyle(element));
      if (time > 0) setTimeout(resolve, time + 100);
      else resolve();
    });
  });
  return () => element.classList.remove(name, activeName);
}

/**
 * Animates an action of a component, such as "open". A listener can take over by preventing the default of
 * "animateStart". The listener then animates the element itself and calls `endCallback`. Does nothing if `requests` is
 * null. Resolves when the element's own styles are restored.
 */
export async function startAnimation(
  element: HTMLElement,
  action: string,
  requests: EffectRequest | readonly EffectRequest[],
  component?: AnimatedComponent | null,
): Promise<true> {
  if (requests === null) return true;
  const { promise: endedByListener, resolve: endCallback } = new Deferred<void>();
  const { cssText } = element.style;
  const restoreStyle = () => {
    element.style.cssText = cssText;
  };
  const shouldRunEffects = component?._trigger('animateStart', null, { action, element, endCallback }) ?? true;
  const restoreFunctions = await Promise.all([
    runStyles(element, action),
    shouldRunEffects ? runEffects(element, [requests].flat()) : endedByListener.then(() => restoreStyle),
  ]);
  for (const restore of restoreFunctions) restore();
  component?._trigger('animateEnd', null, { action, element });
  return true;
}
