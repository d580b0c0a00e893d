import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { restChecked } from '../../log/restResponseCheck.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { requireServer } from './serverGuard.ts';

/** Milliseconds for which an answer is used. The user can change favorites in another tab or on another device. */
const lifetime = 10_000;

/** The user's favorites on the server, for tabs and companies whose records aren't on the device. */
export class ServerFavorites {
  #fetched: Promise<readonly unknown[]> | undefined;
  #time = 0;

  static getInstance(): ServerFavorites {
    return Runtime.current.getOfUser(ServerFavorites);
  }

  /** Call this after the user has changed a favorite. */
  forget(): void {
    this.#fetched = undefined;
  }

  async getUserMarkedFavorites(types: readonly string[]) {
    const favorites = await this.#read();
    return types.flatMap((objectType) => {
      const realType = getRealTypeOfResource(objectType);
      return favorites.flatMap((favorite) =>
        isObject(favorite) && favorite.type === realType ? [{ objectType, primaryKey: favorite.key }] : [],
      );
    });
  }

  #read(): Promise<readonly unknown[]> {
    if (!this.#fetched || Date.now() - this.#time > lifetime) {
      this.#time = Date.now();
      const fetched = fetchFavorites();
      this.#fetched = fetched;
      // The next caller tries again.
      fetched.catch(() => this.#fetched === fetched && this.forget());
    }
    return this.#fetched;
  }
}

async function fetchFavorites(): Promise<readonly unknown[]> {
  requireServer('getFavorites');
  const handler = await getRequestHandler();
  const headers = await handler.getRequestHeaders();
  const url = `${handler.getMobileRestApiUrl()}/favorites`;
  const { data } = await restChecked(() => handler.doFetch(url, 'GET', undefined, headers))();
  return isObject(data) && Array.isArray(data.items) ? data.items : [];
}
