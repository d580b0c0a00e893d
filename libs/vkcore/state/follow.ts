import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { State } from './rootReducer.ts';
import { store } from './store.ts';

/**
 * Calls the listener each time that the selected part of the state has changed. Returns a function that ends it.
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
      // The code that dispatched can do nothing about a fault in a screen.
      VKCoreLogger.getLogger().error('A change of the state could not be shown: ', error);
    }
  });
}
