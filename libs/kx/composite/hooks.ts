import { Hook } from '../kernel/hooks.ts';

/** Hides components inside an element until it's created. `widget/subtrees.ts` provides the implementation. */
export const pendingSubtree = new Hook({
  markPendingSubtreeHidden(_element: Element): void {},
  unmarkPendingSubtreeHidden(_element: Element): void {},
});
