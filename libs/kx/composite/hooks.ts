import { Hook } from '../kernel/hooks.ts';

/** Hides components inside an element that is not created yet. Filled by the folder that knows all components. */
export const pendingSubtree = new Hook({
  markPendingSubtreeHidden(_element: Element): void {},
  unmarkPendingSubtreeHidden(_element: Element): void {},
});
