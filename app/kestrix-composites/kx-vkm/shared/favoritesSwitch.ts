import { observable, type ReadonlyObservable } from 'kxs/kxobservable';
import { Runtime, util } from 'vkcore';

/**
 * Whether records get a star. Cards that are rendered together share one request, and start with the previous answer.
 */
export class FavoritesSwitch {
  readonly #isOn = observable(false);
  #isAsking = false;

  static ask(): ReadonlyObservable<boolean> {
    const shared = Runtime.current.get(FavoritesSwitch);
    if (!shared.#isAsking) void shared.#refresh();
    return shared.#isOn;
  }

  async #refresh(): Promise<void> {
    this.#isAsking = true;
    this.#isOn.value = await util.Utility.isFavoritesEnabled();
    this.#isAsking = false;
  }
}
