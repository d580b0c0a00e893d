import { Deferred } from '../deferred.ts';
import type { EffectOptions } from './animationOptions.ts';
import * as namedEffects from './namedEffects.ts';
import { type Effect, together } from './play.ts';
import { timeOfStyles } from './times.ts';

const effects: ReadonlyMap<string, Effect> = new Map(Object.entries(namedEffects));

/** The component that an animation belongs to tells its listeners; one of them may take it over. */
export interface AnimatedComponent {
  /** False when a listener prevented the event's default. */
  _trigger(type: string, event: Event | null, detail: object): boolean;
}

export type EffectRequest = string | (EffectOptions & { readonly effect?: string }) | null | undefined;

/** Runs all effects at once. What one is not told, it takes from those before it. */
async function runEffects(element: HTMLElement, requests: readonly EffectRequest[]): Promise<() => void> {
  let options: EffectOptions = {};
  const started = requests.flatMap((request) => {
    const { effect: name = '', ...given } = typeof request === 'string' ? { effect: request } : (request ?? {});
    const run = effects.get(name);
    if (!run) return [];
    options = { ...options, ...given };
    return [run(element, options)];
  });
  return together(await Promise.all(started)).drop;
}

/** Gives the style sheet its turn, by a class for the action and, one frame later, another one to move to. */
async function runStyles(element: HTMLElement, action: string): Promise<() => void> {
  const name = `kx-animate-${action}`;
  const activeName = `${name}-active`;
  element.classList.add(name);
  await new Promise<void>((resolve) => {
    let frame = 0;
    // The browser draws no frames for pages that nobody sees.
    const limit = setTimeout(() => {
      cancelAnimationFrame(frame);
      resolve();
    }, 1000);
    frame = requestAnimationFrame(() => {
      clearTimeout(limit);
      element.classList.add(activeName);
      const time = timeOfStyles(getComputedStyle(element));
      if (time > 0) setTimeout(resolve, time + 100);
      else resolve();
    });
  });
  return () => element.classList.remove(name, activeName);
}

/**
 * Animates what a component does, such as "open". The application may do so in its place: a listener of "animateStart"
 * that prevents the event animates the element itself and then calls `endCallback`. Without effects (null) nothing
 * happens. Settles when the element has its own look back.
 */
export async function startAnimation(
  element: HTMLElement,
  action: string,
  requests: EffectRequest | readonly EffectRequest[],
  component?: AnimatedComponent | null,
): Promise<true> {
  if (requests === null) return true;
  const { promise: takenOver, resolve: endCallback } = new Deferred<void>();
  const { cssText } = element.style;
  const restoreStyle = () => {
    element.style.cssText = cssText;
  };
  const isOurs = component?._trigger('animateStart', null, { action, element, endCallback }) ?? true;
  const ends = await Promise.all([
    runStyles(element, action),
    isOurs ? runEffects(element, [requests].flat()) : takenOver.then(() => restoreStyle),
  ]);
  for (const end of ends) end();
  component?._trigger('animateEnd', null, { action, element });
  return true;
}
