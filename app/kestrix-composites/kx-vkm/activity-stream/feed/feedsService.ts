import { Runtime, util } from 'vkcore';

/** Finds out whether the server has feeds, and where. Must be called before the first feed is read. */
export class FeedsService {
  #availability: Promise<boolean> | undefined;

  static getInstance(): FeedsService {
    return Runtime.current.getOfUser(FeedsService);
  }

  find(): Promise<boolean> {
    this.#availability ??= util.Utility.isHalcyneAvailable().then((isFound) => {
      if (!isFound) this.#availability = undefined;
      return isFound;
    });
    return this.#availability;
  }
}
