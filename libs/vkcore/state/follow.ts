import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { State } from './rootReducer.ts';
import { store } from './store.ts';

/**
 * Calls the listener whenever the selected part of the state has changed. Returns a function that unsubscribes it.
 *
 *     follow(({ list }) => list[key], (entry) => this.show(entry));
 */
export function follow<Selected>(
  select: (state: State) => Selected,
  listener: (selected: Selected) => void,
): () => void {
  let before = select(store.getState());
  return store.subscribe(() => {
    try {
      const selected = select(store.getState());
      if (Object.is(selected, before)) return;
      before = selected;
      listener(selected);
    } catch (error) {
      // Don't throw: the code that dispatched the action can't handle a screen's error.
      VKCoreLogger.getLogger().error('Failed to show a state change: ', error);
    }
  });
}
