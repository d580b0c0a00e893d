import { Runtime, util } from 'vkcore';

/** Whether the server keeps feeds, and where, has to be asked before the first one is read. */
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
