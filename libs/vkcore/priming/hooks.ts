import { Hook } from '../runtime/hook.ts';

/** Stops all priming runs. `TraversalDataProvider` sets it when it's loaded. Before that, there are no runs to stop. */
export const stopRuns = new Hook<() => Promise<void>>(async () => {});
