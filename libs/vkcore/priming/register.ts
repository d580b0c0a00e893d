/*
 * Connects the priming hooks to a provider that is imported on demand. Starting and reading chosen
 * resources share `load`, which sets the session mark before its first wait and checks it after
 * the last one. Stopping removes the mark, so a load that is still waiting then returns undefined.
 */
import { AppSettingsProvider } from '../definition/appSettingsProvider.ts';
import { startPriming, stopPriming, traverseResources } from '../definition/hooks.ts';
import { getLoadedDefinition } from '../definition/loadedDefinition.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { stopRuns } from './hooks.ts';
import { isSameSession, markSession, unmarkSession } from './sessionMark.ts';

/** Loads priming only if the company uses it. */
export function registerPriming(runtime: Runtime): void {
  const load = async () => {
    if (!getLoadedDefinition()?.settings?.traversal) return undefined;
    markSession();
    // Only an explicit false turns priming off; without offline settings it stays on.
    if ((await AppSettingsProvider.getInstance().getOfflineSettings())?.primingEnabled === false) return undefined;
    const { TraversalDataProvider } = await import('./traversalDataProvider.ts');
    // The user may have signed out in the meantime.
    return runtime.ended.aborted || !isSameSession() ? undefined : runtime.get(TraversalDataProvider);
  };
  runtime.provide(startPriming, async () => (await load())?.start());
  runtime.provide(stopPriming, () => {
    // Comes before the runs are stopped, so that a pending `load` can't start a new one.
    unmarkSession();
    return stopRuns.current();
  });
  runtime.provide(traverseResources, async (resources) => (await load())?.traverseResources(resources));
}
