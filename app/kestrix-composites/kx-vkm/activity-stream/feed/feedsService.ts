import { Runtime, util } from 'vkcore';

/** Finds out whether the server has feeds, and where. Must be called before the first feed is read. */
export class FeedsService {
  #found: Promise<boolean> | undefined;

  static getInstance(): FeedsService {
    return Runtime.current.getOfUser(FeedsService);
  }

  find(): Promise<boolean> {
    this.#found ??= util.Utility.isHalcyneAvailable().then((isFound) => {
      if (!isFound) this.#found = undefined;
      return isFound;
    });
    return this.#found;
  }
}
