import { Hook } from '../kernel/hooks.ts';

/**
 * Hides the components inside an element until the element is created. `widget/subtrees.ts` provides the
 * implementation.
 */
export const pendingSubtree = new Hook({
  markPendingSubtreeHidden(_element: Element): void {},
  unmarkPendingSubtreeHidden(_element: Element): void {},
});
