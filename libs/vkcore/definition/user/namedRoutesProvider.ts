/*
 * Fetches the server's named routes and keeps them in the local store, where they can be read
 * without a request. The same check applies to both ways: an unusable answer doesn't replace the
 * stored routes, and an unusable stored value reads as undefined.
 */
import { Constants } from '../../constants/index.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { askServer } from '../serverAnswers.ts';
import type { NamedRoutes } from './userDocuments.ts';

/**
 * A single text is enough to pass, so other values may still have another type. An empty object
 * fails.
 */
function isNamedRoutes(value: unknown): value is NamedRoutes {
  return isObject(value) && Object.values(value).some((address) => typeof address === 'string');
}

/** URLs of named places on the server. */
export class NamedRoutesProvider {
  static getInstance(): NamedRoutesProvider {
    return Runtime.current.get(NamedRoutesProvider);
  }

  async fetchNamedRoutes(): Promise<NamedRoutes | undefined> {
    const routes = await askServer((handler) => handler.get(`${handler.getMobileRestApiUrl()}/namedRoutes`));
    if (!isNamedRoutes(routes)) return undefined;
    WebStoreFactory.getLocalStore().set(Constants.NAMED_ROUTES_KEY, routes);
    return routes;
  }

  getLocalNamedRoutes(): NamedRoutes | undefined {
    const routes = WebStoreFactory.getLocalStore().get(Constants.NAMED_ROUTES_KEY);
    return isNamedRoutes(routes) ? routes : undefined;
  }
}
