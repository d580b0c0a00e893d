import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { RestError } from '../../errors/restError.ts';
import { restChecked } from '../../log/restResponseCheck.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { requireServer } from './serverGuard.ts';

/** Milliseconds for which an answer is used. The user can change favorites in another tab or on another device. */
const lifetime = 10_000;

/** The user's favorites on the server. */
export class ServerFavorites {
  /** Whether an answer has taken too long or failed. Screens then don't wait for the next ones. */
  isSlow = false;
  #fetched: Promise<readonly unknown[]> | undefined;
  #time = 0;
  #hasFailed = false;
  readonly #changed = new Set<string>();

  static getInstance(): ServerFavorites {
    return Runtime.current.getOfUser(ServerFavorites);
  }

  /** Call this when the user changes a favorite, and after the server has received the change. */
  handleChanged(objectType: string, key: unknown): void {
    this.#changed.add(nameRecord(objectType, key));
    this.#fetched = undefined;
  }

  /** Whether this device has changed the favorite since the user signed in, so that an answer may be outdated. */
  wasChanged(objectType: string, key: unknown): boolean {
    return this.#changed.has(nameRecord(objectType, key));
  }

  async getUserMarkedFavorites(types: readonly string[], maximumAge = lifetime) {
    const favorites = await this.#read(maximumAge);
    return types.flatMap((objectType) => {
      const realType = getRealTypeOfResource(objectType);
      return favorites.flatMap((favorite) =>
        isObject(favorite) && favorite.type === realType ? [{ objectType, primaryKey: favorite.key }] : [],
      );
    });
  }

  #read(maximumAge: number): Promise<readonly unknown[]> {
    const age = Date.now() - this.#time;
    if (!this.#fetched || age > maximumAge || (this.#hasFailed && age > lifetime)) {
      this.#time = Date.now();
      this.#hasFailed = false;
      const fetched = fetchFavorites();
      this.#fetched = fetched;
      fetched.catch(() => {
        if (this.#fetched === fetched) this.#hasFailed = true;
      });
    }
    return this.#fetched;
  }
}

const nameRecord = (objectType: string, key: unknown) => `${getRealTypeOfResource(objectType)} ${key}`;

/** Returns an empty list if the company's server has no favorites. */
async function fetchFavorites(): Promise<readonly unknown[]> {
  requireServer('getFavorites');
  const handler = await getRequestHandler();
  const headers = await handler.getRequestHeaders();
  const url = `${handler.getMobileRestApiUrl()}/favorites`;
  const { data } = await restChecked(() => handler.doFetch(url, 'GET', undefined, headers))().catch(
    (error: unknown) => {
      if (error instanceof RestError && error.restResponse?.status === 404) return { data: undefined };
      throw error;
    },
  );
  return isObject(data) && Array.isArray(data.items) ? data.items : [];
}
