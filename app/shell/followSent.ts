import { state } from 'vkcore';
import { debounce } from './debounce.ts';

/** Milliseconds without another change. Those that waited are sent one after the other. */
const pause = 500;

/**
 * Calls the listener when changes that waited have been sent, so that what the server said before is out of date. Returns a
 * function that ends it.
 */
export function followSent(listener: () => void): () => void {
  const tell = debounce(listener, pause);
  const end = state.follow(
    ({ ptq }) => ptq.departures,
    (departures) => {
      // A sign-out forgets them.
      if (departures !== undefined) tell();
    },
  );
  return () => {
    end();
    tell.cancel();
  };
}
