import type { Runtime } from './runtime.ts';

/**
 * Creates functions to use as the values of hooks. The first call loads the module that contains the real functions.
 */
export const createLazyHooks =
  <Functions>(runtime: Runtime, load: () => Promise<Functions>) =>
  <Args extends unknown[], Result>(pick: (functions: Functions) => (...args: Args) => Promise<Result>) =>
  async (...args: Args): Promise<Result> => {
    const functions = await load();
    runtime.ended.throwIfAborted();
    return pick(functions)(...args);
  };
