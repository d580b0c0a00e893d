import { observable } from 'kxs/kxobservable';
import { Runtime, state } from 'vkcore';

/** How often the server has let the user in again, after it had turned all requests away. */
class Renewals {
  readonly count = observable(0);
}

/**
 * Calls the listener whenever the app may have gone offline or come back: the phone says so, or the core, which also works
 * offline where no server answers. `isLetInAgain` says that it never was offline, but got no answers until the user had signed
 * in once more. Returns a function that ends it.
 */
export function followNetwork(listener: (isLetInAgain: boolean) => void): () => void {
  const runtime = Runtime.current;
  const ends = [
    state.follow(
      ({ common }) => common.isOffline,
      () => listener(false),
    ),
    runtime.platform.network.onChange(() => listener(false)),
    runtime.get(Renewals).count.subscribe(() => listener(true)),
  ];
  return () => {
    for (const end of ends) end();
  };
}

/** What the screens have asked for meanwhile was not answered, so they ask again. */
export function refetchAfterSignIn(): void {
  Runtime.current.get(Renewals).count.value++;
}
