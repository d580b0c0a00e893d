import { state } from 'vkcore';
import { debounce } from './debounce.ts';

/** Delay in milliseconds before the listener is called, so that several changes in a row call it only once. */
const pause = 500;

/**
 * Calls the listener when pending changes have been sent, since earlier answers of the server are outdated then.
 * Returns a function that stops listening.
 */
export function followSent(listener: () => void): () => void {
  const notify = debounce(listener, pause);
  const end = state.follow(
    ({ ptq }) => ptq.departures,
    (departures) => {
      // Undefined after a sign-out.
      if (departures !== undefined) notify();
    },
  );
  return () => {
    end();
    notify.cancel();
  };
}
