import { Hook } from '../runtime/hook.ts';

/** Stops all priming runs. Filled by `TraversalDataProvider`: if that was never loaded, there are no runs. */
export const stopRuns = new Hook<() => Promise<void>>(async () => {});
