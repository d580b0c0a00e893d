import { transitionEnd } from '../../kernel/animation/transitionEnd.ts';
import type { Movement } from './movement.ts';
import { TRANSITION_SELECTOR } from './options.ts';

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
  for (const { element, styles } of movements) Object.assign(element.style, styles);
  alongWith?.();
  if (!isAnimated) return;
  await Promise.all(elements.map((element) => transitionEnd(element)));
  for (const { classList } of elements) classList.remove(TRANSITION_SELECTOR);
}
