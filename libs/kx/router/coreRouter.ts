import { BehaviorSubject } from '../providers/behaviorSubject.ts';
import { type Route, type RouteParameters, type UrlAdapter, UrlPathAdapter } from './routes.ts';

export interface RouteDefinition {
  readonly path: string;
  /** Path of the route to use instead. */
  readonly redirect?: string | undefined;
  /** Any data that the application needs about the route. */
  readonly detail?: unknown;
  readonly pathParams?: readonly string[] | undefined;
}

export interface RouterState extends RouteDefinition {
  readonly params: RouteParameters;
}

/** Only for the top router. Child routers use their parent's adapter. */
export interface RouterOptions {
  readonly urlAdapter?: UrlAdapter | undefined;
}

export interface StateChangeRequest {
  readonly state: RouterState;
  /** The change waits for the answer. False or a rejection cancels it. */
  accept(answer: unknown): void;
}

export interface StateChangeNotice {
  readonly state: RouterState | undefined;
  /** The navigation isn't complete before `work` is. */
  complete(work: Promise<unknown>): void;
}

type Listener<Event> = (event: Event) => void;

class Signal<Event> {
  #listeners: readonly Listener<Event>[] = [];

  subscribe(listener: Listener<Event>): { unsubscribe(): void } {
    this.#listeners = [...this.#listeners, listener];
    return {
      unsubscribe: () => {
        this.#listeners = this.#listeners.filter((other) => other !== listener);
      },
    };
  }

  send(event: Event): void {
    for (const listener of this.#listeners) listener(event);
  }
}

/** Manages the route of one level of the application, and keeps the address in sync. */
export class CoreRouter {
  readonly beforeStateChange = new Signal<StateChangeRequest>();
  readonly currentState = new BehaviorSubject<StateChangeNotice>({ state: undefined, complete: () => {} });
  readonly #urlAdapter: UrlAdapter;
  #state: RouterState | undefined;
  #child: CoreRouter | undefined;
  /** Latest navigation while it's in progress. Earlier ones no longer count. */
  #navigation: object | undefined;

  constructor(
    readonly routes: readonly RouteDefinition[],
    options: RouterOptions = {},
    readonly parent?: CoreRouter,
  ) {
    this.#urlAdapter = parent ? parent.#urlAdapter : (options.urlAdapter ?? new UrlPathAdapter());
    if (!parent) addEventListener('popstate', this.#handlePopState);
  }

  readonly #handlePopState = (): void => {
    this.sync().catch(() => {
      if (!this.#navigation) this.#writeAddress();
    });
  };

  /**
   * Updates the address to match the current routes. Also called after a failed navigation, because the browser changes
   * the address before the router can refuse a step back.
   */
  #writeAddress(): void {
    if (this.parent) {
      this.parent.#writeAddress();
      return;
    }
    if (!this.#state) return;
    const address = this.#getUrl();
    // A duplicate entry would make users go back twice.
    if (address !== location.pathname + location.search) history.pushState(null, '', address + location.hash);
  }

  get #level(): number {
    return this.parent ? this.parent.#level + 1 : 0;
  }

  getState(): RouterState | undefined {
    return this.#state;
  }

  /** Creates the router for the level below the current route. */
  createChildRouter(routes: readonly RouteDefinition[]): CoreRouter {
    this.#child?.destroy();
    this.#child = new CoreRouter(routes, {}, this);
    return this.#child;
  }

  #resolve({ path, params = {} }: Route, seen: readonly string[] = []): RouterState {
    const route = this.routes.find((candidate) => candidate.path === path);
    if (!route) throw new Error(`There is no route for the path "${path}"`);
    if (route.redirect === undefined) return { ...route, params };
    if (seen.includes(path)) throw new Error(`The route "${path}" redirects back to itself`);
    return this.#resolve({ path: route.redirect, params }, [...seen, path]);
  }

  /** Rejects if the route doesn't exist, a listener refuses the change, or a newer navigation replaces this one. */
  async go(route: Route, { isAddressKept = false } = {}): Promise<RouterState> {
    const state = this.#resolve(route);
    const navigation = {};
    this.#navigation = navigation;
    try {
      await this.#checkCanLeave(state);
    } catch (error) {
      if (this.#navigation === navigation) {
        this.#navigation = undefined;
        this.#writeAddress();
      }
      throw error;
    }
    if (this.#navigation !== navigation) throw new Error('A newer navigation has replaced this one');
    this.#navigation = undefined;
    if (state.path !== this.#state?.path) {
      this.#child?.destroy();
      this.#child = undefined;
    }
    this.#state = state;
    if (!isAddressKept) this.#writeAddress();
    const pendingWork: Promise<unknown>[] = [];
    this.currentState.next({ state, complete: (work) => pendingWork.push(work) });
    await Promise.all(pendingWork);
    return state;
  }

  /** Asks the child routers first. */
  async #checkCanLeave(state: RouterState): Promise<void> {
    const child = this.#child;
    if (child) await child.#checkCanLeave(state);
    const answers: unknown[] = [];
    this.beforeStateChange.send({ state, accept: (answer) => answers.push(answer) });
    if ((await Promise.all(answers)).includes(false)) throw new Error('A listener refused to leave the current route');
  }

  #getUrl(): string {
    if (this.parent) return this.parent.#getUrl();
    const routes: Route[] = [];
    let router: CoreRouter | undefined = this;
    while (router) {
      const state: RouterState | undefined = router.#state;
      if (!state) break;
      routes.push(state);
      router = router.#child;
    }
    return this.#urlAdapter.getUrlForRoutes(routes);
  }

  /** Goes to the route in the address, then syncs the child routers. */
  async sync(): Promise<RouterState> {
    const offset = this.#level;
    const first = this.#urlAdapter.getRoutesForUrl()[offset];
    const pathParams = this.routes.find(({ path }) => path === first?.path)?.pathParams ?? [];
    const route = this.#urlAdapter.getRoutesForUrl({ offset, pathParams })[offset] ?? { path: '' };
    const state = await this.go(route, { isAddressKept: true });
    await this.#child?.sync();
    return state;
  }

  destroy(): void {
    this.#child?.destroy();
    removeEventListener('popstate', this.#handlePopState);
  }
}
