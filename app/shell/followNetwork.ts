import { observable } from 'kxs/kxobservable';
import { Runtime, state } from 'vkcore';

/** Counts how often the user has signed in again after the server rejected all requests. */
class Renewals {
  readonly count = observable(0);
}

/**
 * Calls the listener when the app may have gone offline or online. Both the phone and the core report this, because the
 * core also works offline if no server responds. `hasSignedInAgain` is true if the app was online, but got no answers until
 * the user signed in again. Returns a function that stops listening.
 */
export function followNetwork(listener: (hasSignedInAgain: boolean) => void): () => void {
  const runtime = Runtime.current;
  const unsubscribers = [
    state.follow(
      ({ common }) => common.isOffline,
      () => listener(false),
    ),
    runtime.platform.network.onChange(() => listener(false)),
    runtime.get(Renewals).count.subscribe(() => listener(true)),
  ];
  return () => {
    for (const end of unsubscribers) end();
  };
}

/** Makes screens repeat the requests that the server rejected before the user signed in again. */
export function refetchAfterSignIn(): void {
  Runtime.current.get(Renewals).count.value++;
}
