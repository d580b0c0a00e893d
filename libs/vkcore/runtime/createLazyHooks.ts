import type { Runtime } from './runtime.ts';

/** Creates functions to fill hooks with. They load the module with the real functions on the first call. */
export const createLazyHooks =
  <Fillings>(runtime: Runtime, load: () => Promise<Fillings>) =>
  <Args extends unknown[], Result>(pick: (fillings: Fillings) => (...args: Args) => Promise<Result>) =>
  async (...args: Args): Promise<Result> => {
    const fillings = await load();
    runtime.ended.throwIfAborted();
    return pick(fillings)(...args);
  };
