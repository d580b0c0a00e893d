/*
 * Moves a copy of one element to the place and size of another while both originals are hidden.
 * `animateHero` waits for the target, measures both boxes and puts the copy into a layer above the
 * page. It then hides the originals, animates the copy and shows the originals again. The steps
 * share one context, and each can be replaced through the options.
 */
import { TimerUtils } from '../timer.ts';
import { play } from './play.ts';

/** Describes an animation from one element to another. Each step of the animation receives it. */
export interface HeroContext {
  readonly fromElement: HTMLElement;
  readonly toElement: HTMLElement;
  /** The copy that moves. */
  readonly clonedElement: HTMLElement;
  readonly translateX: number;
  readonly translateY: number;
  readonly scaleX: number;
  readonly scaleY: number;
  /** Time until the target was found, in milliseconds. */
  readonly toElementElapsedTime: number;
  readonly delay: string;
  readonly duration: string;
  readonly timingFunction: string;
}

/**
 * Only the animation is awaited. The other steps must have done their work when they return.
 */
interface HeroSteps {
  createClonedElement(context: Omit<HeroContext, 'clonedElement'>): HTMLElement;
  hideFromAndToElements(context: HeroContext): void;
  animateClonedElement(context: HeroContext): Promise<unknown>;
  showToElement(context: HeroContext): void;
}

export interface HeroOptions extends Partial<HeroSteps> {
  /** Selector of the target, which may enter the page up to `toElementWaitTime` milliseconds later. */
  readonly toElementSelector: string;
  readonly toElementWaitTime?: number;
  readonly delay?: string;
  readonly duration?: string;
  readonly timingFunction?: string;
}

const defaults = {
  toElementWaitTime: 5000,
  delay: '0s',
  duration: '400ms',
  timingFunction: 'ease',
  createClonedElement({ fromElement }) {
    const copy = document.importNode(fromElement, true);
    // The copy is in the page together with the original, so ids that stayed would occur twice.
    for (const element of [copy, ...copy.querySelectorAll('[id]')]) element.removeAttribute('id');
    return copy;
  },
  hideFromAndToElements({ fromElement, toElement }) {
    // Elements hidden this way keep their space, so the page doesn't shift under the moving copy.
    fromElement.style.visibility = 'hidden';
    toElement.style.visibility = 'hidden';
  },
  animateClonedElement({ clonedElement, translateX, translateY, scaleX, scaleY, ...timing }) {
    const end = `translate(${translateX}px, ${translateY}px) scale(${scaleX.toFixed(2)}, ${scaleY.toFixed(2)})`;
    // The translation is measured between the left top corners, so scaling must start there too.
    // Scaling from 50 to 100 px around the center would put the left edge 25 px too far left.
    const frames = {
      transform: ['translate(0, 0) scale(1, 1)', end],
      transformOrigin: ['left top', 'left top'],
    } as const;
    return play(clonedElement, frames, timing);
  },
  showToElement({ fromElement, toElement }) {
    fromElement.style.visibility = '';
    toElement.style.visibility = '';
  },
} as const satisfies Omit<Required<HeroOptions>, 'toElementSelector'>;

async function findTarget(selector: string, waitTime: number) {
  // Counts waits of 100 ms, not the clock. With a limit of 250, the last search is at 200. Even a
  // limit of 0 allows one search.
  for (let elapsed = 0; ; elapsed += 100) {
    const element = document.querySelector<HTMLElement>(selector);
    if (element) return { element, elapsed };
    if (elapsed + 100 > waitTime) {
      throw new Error('toElement not found in DOM after toElementWaitTime has expired');
    }
    await TimerUtils.getTimer(100).getPromise();
  }
}

/** Shows the copy above the whole page, in the place of the original. Returns a function that removes it. */
function showCopy(copy: HTMLElement, originalBox: DOMRect): () => void {
  const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = document.body;
  const viewport = document.createElement('div');
  viewport.className = 'kx-animation-host-viewport';
  Object.assign(viewport.style, {
    position: 'absolute',
    left: `${offsetLeft}px`,
    top: `${offsetTop}px`,
    width: `${offsetWidth}px`,
    height: `${offsetHeight}px`,
    zIndex: '2000',
    pointerEvents: 'none',
  });
  const host = document.createElement('div');
  host.className = 'kx-animation-host';
  viewport.append(host);
  document.body.append(viewport);
  // The original's box is relative to the visible area, so the host's position is subtracted. With
  // the original at 110 and the host at 8, `left` becomes 102.
  const { left, top } = host.getBoundingClientRect();
  Object.assign(copy.style, {
    position: 'absolute',
    boxSizing: 'border-box',
    margin: '0',
    left: `${originalBox.left - left}px`,
    top: `${originalBox.top - top}px`,
    width: `${originalBox.width}px`,
    height: `${originalBox.height}px`,
  });
  host.append(copy);
  return () => viewport.remove();
}

/**
 * Moves a copy of an element onto another element, for example from an image in a list to the same image on a detail
 * page.
 */
export async function animateHero(fromElement: HTMLElement | null, options: HeroOptions): Promise<void> {
  if (!fromElement) throw new Error('No element specified');
  if (!options.toElementSelector) throw new Error('No options.toElementSelector specified');
  const { delay, duration, timingFunction, ...settings } = { ...defaults, ...options };
  const { element: toElement, elapsed } = await findTarget(settings.toElementSelector, settings.toElementWaitTime);
  // Both boxes are measured after the wait, because the layout can change until the target is
  // there.
  const from = fromElement.getBoundingClientRect();
  const to = toElement.getBoundingClientRect();
  const movement = {
    fromElement,
    toElement,
    translateX: to.left - from.left,
    translateY: to.top - from.top,
    scaleX: to.width / from.width,
    scaleY: to.height / from.height,
    toElementElapsedTime: elapsed,
    delay,
    duration,
    timingFunction,
  };
  // The copy must be made before the originals are hidden, or it would take over their inline
  // `visibility: hidden`.
  const context = { ...movement, clonedElement: settings.createClonedElement(movement) };
  const removeCopy = showCopy(context.clonedElement, from);
  try {
    settings.hideFromAndToElements(context);
    await settings.animateClonedElement(context);
  } finally {
    // Runs after a failed animation too, so the originals don't stay hidden. The error still
    // reaches the caller.
    settings.showToElement(context);
    removeCopy();
  }
}
