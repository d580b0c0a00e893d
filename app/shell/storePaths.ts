import { log, state } from 'vkcore';

export type State = ReturnType<typeof state.store.getState>;

/** With dots between the keys, or as a list, where a key may hold a dot itself. */
export type StorePath = string | readonly string[];

function valueAt(root: unknown, keys: readonly string[]): unknown {
  let value = root;
  for (const key of keys) {
    if (typeof value !== 'object' || value === null) return undefined;
    value = Reflect.get(value, key);
  }
  return value;
}

/** Calls the listener with the whole state after each change at the path. Gives what ends that. */
export function subscribeToPath(path: StorePath, listener: (state: State) => void): () => void {
  const keys = typeof path === 'string' ? path.split('.') : path;
  let before = valueAt(state.store.getState(), keys);
  return state.store.subscribe(() => {
    const current = state.store.getState();
    const value = valueAt(current, keys);
    if (value === before) return;
    before = value;
    try {
      listener(current);
    } catch (error) {
      // Whoever dispatched can do nothing about a fault in a screen.
      log.VKCoreLogger.getLogger().error(`A change at ${keys.join('.')} could not be shown: `, error);
    }
  });
}
