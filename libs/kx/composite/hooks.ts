import { Hook } from '../kernel/hooks.ts';

/** Hides components inside an element until it's created. Implemented by the folder that knows all components. */
export const pendingSubtree = new Hook({
  markPendingSubtreeHidden(_element: Element): void {},
  unmarkPendingSubtreeHidden(_element: Element): void {},
});
