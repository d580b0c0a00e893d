import { Hook } from '../runtime/hook.ts';

/** Filled by the provider: where that was never loaded, nothing runs. */
export const stopRuns = new Hook<() => Promise<void>>(async () => {});
