import { observable } from 'kxs/kxobservable';
import { Runtime, state, util } from 'vkcore';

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

/** Time in the background after which what a screen shows may be outdated, in milliseconds. */
const longAbsence = 60_000;

/**
 * Calls the listener when the app is online again, when the user has signed in again, or when they return to the app
 * after a while. What the screen shows may be outdated by then. Returns a function that stops listening.
 */
export function followReconnection(listener: () => unknown): () => void {
  let wasOnline = util.Utility.isOnline();
  let leftAt = Date.now();
  const stopFollowingNetwork = followNetwork((hasSignedInAgain) => {
    const isOnline = util.Utility.isOnline();
    const isChanged = isOnline !== wasOnline || hasSignedInAgain;
    wasOnline = isOnline;
    if (isOnline && isChanged) listener();
  });
  const stopFollowingLife = Runtime.current.platform.appLife.on('activeChange', ({ active }) => {
    if (!active) leftAt = Date.now();
    else if (Date.now() - leftAt > longAbsence && util.Utility.isOnline()) listener();
  });
  return () => {
    stopFollowingNetwork();
    stopFollowingLife();
  };
}

/** Makes screens repeat the requests that the server rejected before the user signed in again. */
export function refetchAfterSignIn(): void {
  Runtime.current.get(Renewals).count.value++;
}
