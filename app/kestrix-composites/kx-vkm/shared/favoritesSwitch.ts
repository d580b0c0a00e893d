import { observable, type ReadonlyObservable } from 'kxs/kxobservable';
import { Runtime, util } from 'vkcore';

/**
 * Whether the app offers favorites, so that cards show a star. Cards that are rendered together share one request, and
 * use the previous answer until it's done.
 */
export class FavoritesSwitch {
  readonly #isOn = observable(false);
  #isLoading = false;

  static load(): ReadonlyObservable<boolean> {
    const shared = Runtime.current.get(FavoritesSwitch);
    if (!shared.#isLoading) void shared.#refresh();
    return shared.#isOn;
  }

  async #refresh(): Promise<void> {
    this.#isLoading = true;
    this.#isOn.value = await util.Utility.isFavoritesEnabled();
    this.#isLoading = false;
  }
}
