import { Hook } from '../kernel/hooks.ts';

/** Components inside an element that is not created yet are hidden, and are told so by whoever knows all components. */
export const pendingSubtree = new Hook({
  markPendingSubtreeHidden(_element: Element): void {},
  unmarkPendingSubtreeHidden(_element: Element): void {},
});
