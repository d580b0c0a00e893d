import type { Runtime } from './runtime.ts';

/** Makes functions for hooks that load the module with the real ones when they are first called. */
export const lazyFillings =
  <Fillings>(runtime: Runtime, load: () => Promise<Fillings>) =>
  <Args extends unknown[], Result>(pick: (fillings: Fillings) => (...args: Args) => Promise<Result>) =>
  async (...args: Args): Promise<Result> => {
    const fillings = await load();
    runtime.ended.throwIfAborted();
    return pick(fillings)(...args);
  };
