/*
 * Converts between lists of routes, one per level, and addresses. One adapter writes parameters
 * with their names into the path segments, one stores the result of another adapter in a single
 * query parameter, and one writes parameters as plain segments, whose names must then come from
 * the route. What an adapter writes starts from the current `location`, so the parts it isn't
 * responsible for are carried over.
 */
import { decodePart } from './decodePart.ts';

export type RouteParameters = Readonly<Record<string, unknown>>;

export interface Route {
  readonly path: string;
  readonly params?: RouteParameters | undefined;
  /** Names of the parameters that are segments of the path. */
  readonly pathParams?: readonly string[] | undefined;
}

/** Level of the route to read from an address, and the names of the parameters that follow it in the path. */
export interface RouteInfo {
  readonly offset: number;
  readonly pathParams: readonly string[];
}

export interface UrlAdapter {
  getRoutesForUrl(info?: RouteInfo, path?: string): readonly Route[];
  getUrlForRoutes(routes: readonly Route[]): string;
}

/**
 * An empty base stays empty, so that nothing is cut off when reading and no slash is put in front
 * when writing.
 */
const withSlash = (base: string) => (base === '' || base.endsWith('/') ? base : `${base}/`);

const hasValue = (value: unknown) => value !== undefined && value !== null;

/** Reads and writes addresses such as "/app/list;filter=new/detail;id=7". */
export class UrlPathAdapter implements UrlAdapter {
  readonly #base: string;

  constructor(base: string = location.pathname) {
    this.#base = withSlash(base);
  }

  /**
   * "/app/list;filter=new/detail;id=7" with the base "/app/" gives the route "list" with `filter`
   * "new" and the route "detail" with `id` "7". If nothing follows the base, the result is a
   * single route with an empty path.
   */
  getRoutesForUrl(_info?: RouteInfo, path: string = location.pathname): readonly Route[] {
    return path
      .slice(this.#base.length)
      .split('/')
      .map((segment) => {
        const [name = '', ...pairs] = segment.split(';');
        const params = pairs.filter(Boolean).map((pair) => {
          // Splits at the first "=", so a value may contain more of them. A name without "=" gets
          // an empty string.
          const end = pair.indexOf('=');
          return end < 0 ? [pair, ''] : [pair.slice(0, end), decodePart(pair.slice(end + 1))];
        });
        return { path: decodePart(name), params: Object.fromEntries(params) };
      });
  }

  getUrlForRoutes(routes: readonly Route[]): string {
    const segments = routes.map(({ path, params = {} }) => {
      // Parameters that are null or undefined are left out, while an empty string, 0 and false are
      // written.
      const names = Object.keys(params).filter((name) => hasValue(params[name]));
      // Sorting makes the address independent of the order in which the parameters were set.
      const pairs = names.sort().map((name) => `;${name}=${encodeURIComponent(String(params[name]))}`);
      return path + pairs.join('');
    });
    return this.#base + segments.join('/') + location.search;
  }
}

const LONG_PARAMETER_NAME = '_kxCoreRouter';

const readQuery = () =>
  location.search
    .slice(1)
    .split('&')
    .filter(Boolean)
    .map((pair) => {
      // An undefined value marks a pair without "=", so that "a" and "a=" are both written back as
      // they were.
      const end = pair.indexOf('=');
      return end < 0 ? { name: pair, value: undefined } : { name: pair.slice(0, end), value: pair.slice(end + 1) };
    });

/**
 * Reads and writes addresses such as "/app/?view=small&kxr=list%2Fdetail%3Bid%3D7". Leaves other query parameters
 * unchanged.
 */
export class UrlParamAdapter implements UrlAdapter {
  /** Stored addresses may contain the longer name, which is then kept. */
  readonly #name = readQuery().some(({ name }) => name === LONG_PARAMETER_NAME) ? LONG_PARAMETER_NAME : 'kxr';

  /**
   * The default adapter has an empty base because the query parameter holds just the routes, such
   * as "list/detail;id=7".
   */
  constructor(readonly pathAdapter: UrlAdapter = new UrlPathAdapter('')) {}

  getRoutesForUrl(info?: RouteInfo): readonly Route[] {
    const { value = '' } = readQuery().find(({ name }) => name === this.#name) ?? {};
    return this.pathAdapter.getRoutesForUrl(info, decodePart(value));
  }

  getUrlForRoutes(routes: readonly Route[]): string {
    // The path adapter may append the page's query, which must not end up inside the parameter.
    const [path = ''] = this.pathAdapter.getUrlForRoutes(routes).split('?');
    const routeParameter = { name: this.#name, value: encodeURIComponent(path) };
    const pairs = readQuery();
    // An existing parameter is replaced where it stands, which keeps the order of the query.
    // Otherwise it goes to the end.
    const position = pairs.findIndex(({ name }) => name === this.#name);
    const all = position < 0 ? [...pairs, routeParameter] : pairs.with(position, routeParameter);
    const query = all.map(({ name, value }) => (value === undefined ? name : `${name}=${value}`)).join('&');
    return `${location.pathname}?${query}`;
  }
}

/** Reads and writes addresses such as "/list/detail/7". The route defines which segments are parameters. */
export class UrlPathParamAdapter implements UrlAdapter {
  readonly #base: string;

  constructor(base: string = location.pathname) {
    this.#base = withSlash(base);
  }

  getRoutesForUrl(info?: RouteInfo, path?: string): readonly Route[] {
    const segments = (path || location.pathname).slice(this.#base.length).split('/').map(decodePart);
    const routes: Route[] = segments.map((segment) => ({ path: segment, params: {} }));
    // Without `info`, the segments can't be told apart and are returned as routes. For
    // "/list/detail/7" with the base "/", offset 1 and the name "id", the second route becomes
    // "detail" with `id` "7". The segment "7" also stays in the result as a route of its own.
    const route = info && routes[info.offset];
    if (!route) return routes;
    const params = info.pathParams.flatMap((name, index) => {
      const value = segments[info.offset + 1 + index];
      // A parameter without a segment is left out instead of being set to undefined.
      return value === undefined ? [] : [[name, value]];
    });
    return routes.with(info.offset, { path: route.path, params: Object.fromEntries(params) });
  }

  /**
   * Writes just the parameters named in `pathParams`, in that order: "detail" with `id` 7 gives
   * "detail/7".
   */
  getUrlForRoutes(routes: readonly Route[]): string {
    const parts = routes.flatMap(({ path, params = {}, pathParams = [] }) => [
      path,
      ...pathParams.map((name) => params[name]).filter(hasValue),
    ]);
    return this.#base + parts.map((part) => encodeURIComponent(String(part))).join('/') + location.search;
  }
}
