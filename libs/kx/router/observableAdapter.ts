/*
 * Mirrors the router's current state into one private observable, from which both public ones are
 * computed. A path that is written goes to the router and comes back through the subscription, so
 * `path` keeps its old value until the router reports the new state.
 */
import { Logger } from '../kernel/logger.ts';
import { computed, observable, type ReadonlyObservable, type WritableObservable } from '../observable/index.ts';
import type { CoreRouter, RouterState } from './coreRouter.ts';

/** Provides a router's state to bindings. Writing to `path` navigates. */
export class ObservableRouterAdapter {
  readonly #state = observable<RouterState | undefined>(undefined);
  readonly state: ReadonlyObservable<RouterState | undefined> = computed({
    read: () => this.#state.value,
    write: () => {
      throw new Error('"state" observable cannot be written to');
    },
  });
  readonly path: WritableObservable<string | undefined> = computed({
    read: () => this.#state.value?.path,
    // Undefined navigates to the empty path. If navigation fails, the stored state is still the
    // old one, so announcing it again is enough to correct a bound input.
    write: (path: string | undefined) => {
      this.router.go({ path: path ?? '' }).catch((error: unknown) => {
        Logger.info('ObservableRouterAdapter: ', error);
        // Resets bound elements to the actual path.
        this.#state.changed();
      });
    },
  });
  readonly #subscription: { unsubscribe(): void };

  constructor(readonly router: CoreRouter) {
    this.#subscription = router.currentState.subscribe(({ state }) => {
      this.#state.value = state;
    });
  }

  destroy(): void {
    this.#subscription.unsubscribe();
  }
}
