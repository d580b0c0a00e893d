/*
 * Translates between the page's address and the states of a tree of routers. `parse` lets a
 * subclass read changes from the address, has them completed with resets and default states, and
 * hands stored data back to the routers. `buildUrlFromStates` goes the other way: it collects the
 * values worth writing, lets the subclass turn them into path and query, and adds the routers'
 * data. The subclasses differ in where they keep a value. `init` has to come first, since `parse`
 * throws without a root router.
 */
import { Logger } from '../../kernel/logger.ts';
import { decodePart } from '../decodePart.ts';
import { type BookmarkData, readBookmark, withBookmark } from './bookmark.ts';
import type { RouterUrlAdapter } from './pageNavigation.ts';
import { idOf } from './paths.ts';
import type { Router } from './router.ts';
import { completeChanges, StateChange } from './stateChange.ts';

abstract class RouterAdapter implements RouterUrlAdapter {
  protected root: Router | undefined;

  init(_baseUrl: string, root: Router): void {
    this.root = root;
  }

  /** Returns the changes that lead to the address, from the root down. */
  protected abstract read(root: Router): Iterable<StateChange>;

  /** Returns path and query for the routers' values, which are sorted from the root down. */
  protected abstract write(values: readonly (readonly [name: string, value: string])[]): [path: string, query: string];

  parse(): readonly StateChange[] {
    Logger.info('Parsing: %s', location.href);
    if (!this.root) throw new Error('The adapter is not initialised');
    const changes = completeChanges(this.root, [...this.read(this.root)]);
    const data = readBookmark(location.search);
    // Runs before the changes are returned, so a router has its data back before the caller acts
    // on them.
    for (const { router } of changes) if (data.has(router.name)) router.restoreData(data.get(router.name));
    return changes;
  }

  buildUrlFromStates(changes: readonly StateChange[]): string {
    const data = new Map<string, unknown>();
    const values: [string, string][] = [];
    // Goes from the deepest router up, because a default can be dropped only while nothing below
    // it is kept. With the defaults "list" and "all", the values "list" and "all" leave nothing to
    // write, whereas "list" and "new" are both written: in a path, "new" alone would be read as
    // the root's value.
    for (const { router, value } of changes.toReversed()) {
      if (value === undefined) continue;
      // Default values at the end can be left out: the routers use them anyway.
      if (values.length > 0 || value !== router.defaultStateId) values.unshift([router.name, value]);
      // Data is also collected for a router whose default value was left out above.
      if (router.retrieve() !== undefined) data.set(router.name, router.retrieve());
    }
    const [path, query] = this.write(values);
    return toAddress(path, query, data);
  }
}

/** Builds an address on this host. A path that starts with two slashes would lead to another host. */
export const toAddress = (path: string, query: string, data: BookmarkData): string =>
  `${path.replace(/^\/+/, '/')}${withBookmark(query, data)}${location.hash}`;

/** Stores each router's value as a part of the path. */
export class RouterPathAdapter extends RouterAdapter {
  #base = '/';

  override init(baseUrl: string, root: Router): void {
    super.init(baseUrl, root);
    // "/app" becomes "//app/" and then "/app/", while "/" stays "/", so the base has one slash at
    // either end.
    this.#base = `/${new URL(baseUrl, location.href).pathname}/`.replace(/\/+/g, '/');
  }

  protected override *read(root: Router): Iterable<StateChange> {
    // The added slash lets "/app" match the base "/app/". A path outside the base leaves an empty
    // first segment, so no change is read and the default states apply.
    const path = `${location.pathname}/`;
    const remainingPath = path.startsWith(this.#base) ? path.slice(this.#base.length) : '';
    let segments: readonly string[] = remainingPath.split('/').map(decodePart);
    let router: Router | undefined = root;
    while (router && segments[0]) {
      const change: StateChange = new StateChange(router, segments[0]);
      // Skips the id and the segments taken as parameters. For a state "detail/{id}",
      // "detail/7/list" gives the value "detail/7" and leaves "list" for the child router.
      segments = segments.slice(1 + change.appendParameters(segments.slice(1)));
      yield change;
      router = router.getChildFor(idOf(change.value ?? ''));
    }
  }

  protected override write(values: readonly (readonly [string, string])[]): [string, string] {
    // Encodes the segments one by one, so the slashes between an id and its parameters stay
    // separators.
    const path = values.flatMap(([, value]) => value.split('/').map(encodeURIComponent)).join('/');
    return [this.#base + path, location.search];
  }
}

/** Stores each router's value as a query parameter with the router's name. */
export class RouterParamAdapter extends RouterAdapter {
  protected override *read(root: Router): Iterable<StateChange> {
    const pairs = location.search.slice(1).split('&');
    const valuesByRouter = new Map(pairs.map((pair) => [pair.split('=', 1)[0], pair.slice(pair.indexOf('=') + 1)]));
    let router: Router | undefined = root;
    while (router) {
      const value: string | undefined = valuesByRouter.get(router.name);
      // Unlike in a path, a missing value doesn't end the walk: the router's default takes its
      // place, so the parameter of a deeper router is still found.
      const [id, ...parameters] = (value === undefined ? router.defaultStateId : decodePart(value))?.split('/') ?? [];
      if (id !== undefined) {
        const change = new StateChange(router, id);
        change.appendParameters(parameters);
        yield change;
      }
      router = router.getChildFor(id === undefined ? undefined : idOf(id));
    }
  }

  protected override write(values: readonly (readonly [string, string])[]): [string, string] {
    // Carries the bookmark over as it stands, already encoded. The rest of the query is rebuilt
    // from the routers' values.
    const [bookmark] = /(?<=[?&])kx_Router=[^&]*/.exec(location.search) ?? [];
    const pairs = values.map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
    return [location.pathname, `?${[...pairs, ...(bookmark ? [bookmark] : [])].join('&')}`];
  }
}
