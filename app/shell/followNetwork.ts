import { Runtime, state } from 'vkcore';

/**
 * Calls the listener whenever the app may have gone offline or come back: the phone says so, or the core, which also works
 * offline where no server answers. Returns a function that ends it.
 */
export function followNetwork(listener: () => void): () => void {
  const ends = [
    state.follow(({ common }) => common.isOffline, listener),
    Runtime.current.platform.network.onChange(listener),
  ];
  return () => {
    for (const end of ends) end();
  };
}
