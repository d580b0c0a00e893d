import { timeOfStyles } from '../../kernel/animation/times.ts';
import type { Movement } from './movement.ts';
import { TRANSITION_SELECTOR } from './options.ts';

function transitionEnd(element: HTMLElement): Promise<void> {
  return new Promise((resolve) => {
    const ended = new AbortController();
    const finish = () => {
      clearTimeout(timer);
      ended.abort();
      resolve();
    };
    // Browsers say nothing of transitions that they leave out or break off.
    const timer = setTimeout(finish, timeOfStyles(getComputedStyle(element)) + 100);
    element.addEventListener('transitionend', ({ target }) => target === element && finish(), { signal: ended.signal });
  });
}

/** Lets elements glide to their new places, or puts them there. */
export async function slide(
  movements: readonly Movement[],
  isAnimated: boolean,
  alongWith?: () => void,
): Promise<void> {
  const elements = movements.map(({ element }) => element);
  if (isAnimated) {
    for (const element of elements) {
      // The browser has to know where it starts from.
      element.getBoundingClientRect();
      element.classList.add(TRANSITION_SELECTOR);
    }
  }
  for (const { element, transform } of movements) element.style.transform = transform;
  alongWith?.();
  if (!isAnimated) return;
  await Promise.all(elements.map(transitionEnd));
  for (const { classList } of elements) classList.remove(TRANSITION_SELECTOR);
}
