import {
  computed,
  observable,
  type ReadonlyObservable,
  untracked,
  type WritableObservable,
} from '../../observable/index.ts';
import {
  createModuleConfig,
  type ObservedModuleConfig,
  observeModuleConfig,
  type RouterModuleConfig,
} from './moduleConfig.ts';
import { PageNavigation, type RouterUrlAdapter, type TransitionResult, toPath } from './pageNavigation.ts';
import { idOf, segmentsOf } from './paths.ts';
import { RouterState, type RouterStateOptions } from './routerState.ts';
import { transitionedToState } from './transitionedToState.ts';
import { RouterParamAdapter, RouterPathAdapter, toAddress } from './urlAdapters.ts';

interface ConfiguredState extends RouterStateOptions {
  /** True for the default state, which is used if a path contains no state for this router. */
  readonly isDefault?: boolean | undefined;
}

type StateFromId = (id: string) => RouterState | RouterStateOptions | undefined;

const encodeName = (name: string) => encodeURIComponent(name.trim());

/**
 * Manages the states of one part of the page, which shows one of them at a time. Child routers manage parts inside a
 * state. All navigations run one after another, can be refused by the states, and update the page's address.
 */
export class Router {
  static readonly transitionedToState = transitionedToState;
  static readonly urlPathAdapter = RouterPathAdapter;
  static readonly urlParamAdapter = RouterParamAdapter;
  static readonly rootInstance = new Router('root');

  /** Can only be changed before the first navigation. */
  static readonly defaults = {
    get urlAdapter(): RouterUrlAdapter {
      page.urlAdapter ??= new RouterPathAdapter();
      return page.urlAdapter;
    },
    set urlAdapter(adapter: RouterUrlAdapter) {
      assertNotStarted('URL adapter');
      page.urlAdapter = adapter;
    },
    get baseUrl(): string {
      return page.baseUrl;
    },
    set baseUrl(url: string) {
      assertNotStarted('base URL');
      page.baseUrl = url.split(/[?#]/, 1)[0] || '/';
    },
    get rootInstanceName(): string {
      return Router.rootInstance.name;
    },
    set rootInstanceName(name: string) {
      assertNotStarted('the name of the root instance');
      Router.rootInstance.#name = encodeName(name);
    },
  };

  #name: string;
  #parent: Router | undefined;
  #parentState: string | undefined;
  #children: readonly Router[] = [];
  #bookmarkData: unknown;
  readonly #valueText = observable<string | undefined>(undefined);
  #states: readonly RouterState[] | undefined;
  #stateFromId: StateFromId | undefined;
  /**
   * State found by the last lookup. Reused for the same id, because it stores the view model, and a callback may create
   * a new state each time.
   */
  #lastLookup: { readonly id: string; readonly state: RouterState | undefined } | undefined;
  #direction: 'back' | undefined;
  #history: readonly string[] = [];
  #observedConfig: readonly [ReadonlyObservable<ObservedModuleConfig>, end: () => void] | undefined;
  defaultStateId: string | undefined;

  /** Writing to it navigates. */
  readonly stateId: WritableObservable<string | undefined> = computed({
    read: () => this.getCurrentId(),
    write: (path: string | undefined) => void this.go(path),
  });
  readonly currentState: ReadonlyObservable<RouterState | undefined> = computed(() => {
    const id = this.getCurrentId();
    return id === undefined ? undefined : untracked(() => this.#lookUpState(id));
  });
  readonly currentValue: ReadonlyObservable<unknown> = computed(() => this.currentState.value?.value);
  readonly moduleConfig: RouterModuleConfig = createModuleConfig(this);

  constructor(name: string, parent?: Router, parentState?: string) {
    this.#name = name;
    this.#parent = parent;
    this.#parentState = parentState;
  }

  static sync(): Promise<TransitionResult> {
    return page.sync();
  }

  get name(): string {
    return this.#name;
  }

  get parent(): Router | undefined {
    return this.#parent;
  }

  get parentState(): string | undefined {
    return this.#parentState;
  }

  get childRouters(): readonly Router[] {
    return this.#children;
  }

  get states(): readonly RouterState[] | undefined {
    return this.#states;
  }

  /** "back" if the last navigation returned to the router's previous state. */
  get direction(): 'back' | undefined {
    return this.#direction;
  }

  get observableModuleConfig(): ReadonlyObservable<ObservedModuleConfig> {
    this.#observedConfig ??= observeModuleConfig(this);
    return this.#observedConfig[0];
  }

  /** Id of the current state, and its parameters, as path segments. */
  get currentValueText(): ReadonlyObservable<string | undefined> {
    return this.#valueText;
  }

  /** Routers from the root down to this one. */
  get lineage(): readonly Router[] {
    return [...(this.#parent?.lineage ?? []), this];
  }

  get fullName(): string {
    return this.lineage.map(({ name }) => name).join('.');
  }

  /** This router, and those below it that belong to the current states. */
  get currentChain(): readonly Router[] {
    return [this, ...(this.getCurrentChildRouter()?.currentChain ?? [])];
  }

  /** Sets the states: a table by id, or a function that returns the state for an id. */
  configure(states: Readonly<Record<string, ConfiguredState>> | StateFromId): this {
    this.#reset();
    if (typeof states === 'function') {
      this.#stateFromId = states;
      return this;
    }
    this.#states = Object.entries(states).map(([id, options]) => new RouterState(id, options, this));
    const isDefault = Object.values(states).findLastIndex((options) => options.isDefault === true);
    this.defaultStateId = this.#states[isDefault]?.id;
    return this;
  }

  /** Goes to a state of this router, or of the root router if the path starts with "/". */
  async go(
    path?: string | readonly string[],
    { historyUpdate }: { readonly historyUpdate?: string } = {},
  ): Promise<TransitionResult> {
    page.initialise();
    return page.add({ router: this, path: toPath(path), origin: 'go', historyUpdate });
  }

  createChildRouter(name: string, parentStateId = this.getCurrentId()): Router {
    const encoded = encodeName(name);
    if (this.#children.some((child) => child.name === encoded)) {
      throw new Error(`Invalid router name "${encoded}", it already exists.`);
    }
    if (parentStateId !== undefined && this.findChild(parentStateId)) {
      throw new Error(`Cannot create more than one child router for parent state id "${parentStateId}".`);
    }
    const child = new Router(encoded, this, parentStateId);
    this.#children = [...this.#children, child];
    return child;
  }

  getChildRouter(name: string): Router | undefined {
    const trimmed = name.trim();
    return this.#children.find((child) => child.name === trimmed || child.name === encodeURIComponent(trimmed));
  }

  getCurrentChildRouter(): Router | undefined {
    return this.getChildFor(this.getCurrentId() ?? this.defaultStateId);
  }

  /** Returns the child router that belongs to the state. */
  findChild(stateId: string): Router | undefined {
    return this.#children.find((child) => child.#parentState === stateId);
  }

  /** Returns the child router that belongs to the state, or one that belongs to no state. */
  getChildFor(stateId: string | undefined): Router | undefined {
    const bound = stateId === undefined ? undefined : this.findChild(stateId);
    return bound ?? this.#children.findLast((child) => child.#parentState === undefined);
  }

  getState(id: string): RouterState | undefined {
    if (!this.#stateFromId) return this.#states?.find((state) => state.id === id);
    const state = this.#stateFromId(id);
    return !state || state instanceof RouterState ? state : new RouterState(id, state, this);
  }

  #lookUpState(id: string): RouterState | undefined {
    if (this.#lastLookup?.id !== id) this.#lastLookup = { id, state: this.getState(id) };
    return this.#lastLookup.state;
  }

  getCurrentId(): string | undefined {
    const { value } = this.#valueText;
    return value === undefined ? undefined : idOf(value);
  }

  getStateValue(): string | undefined {
    return this.#valueText.peek();
  }

  /**
   * Changes the state immediately, without asking whether it may be left or entered. This is the last step of a
   * navigation.
   */
  setState(value: string | undefined, state: RouterState | undefined, isBackOrForward: boolean): void {
    const [before, next] = [this.#valueText.peek(), value === undefined ? undefined : idOf(value)];
    const index = isBackOrForward && next !== undefined ? this.#history.lastIndexOf(next) : -1;
    if (index >= 0) {
      if (index === this.#history.length - 1) this.#direction = 'back';
      this.#history = this.#history.slice(0, index);
    } else {
      this.#direction = undefined;
      if (before !== undefined) this.#history = [...this.#history, idOf(before)];
    }
    if (next !== undefined && next !== this.#lastLookup?.id) this.#lastLookup = { id: next, state };
    if (value !== undefined) state?.readParameters(segmentsOf(value));
    this.#valueText.value = value;
  }

  /** Stores a small value in the page's address. Opening the address restores it. */
  store(data: unknown): void {
    const before = this.#bookmarkData;
    this.#bookmarkData = data;
    const routers = [...this.lineage, ...this.currentChain.slice(1)];
    const routersWithData = routers.filter((router) => router.#bookmarkData !== undefined);
    const bookmark = new Map(routersWithData.map((router) => [router.name, router.#bookmarkData]));
    try {
      history.replaceState(history.state, '', toAddress(location.pathname, location.search, bookmark));
    } catch (error) {
      // Otherwise, the oversized data would keep later navigations from writing their addresses.
      this.#bookmarkData = before;
      throw error;
    }
  }

  retrieve(): unknown {
    return this.#bookmarkData;
  }

  /** Restores the value that the address contained. */
  restoreData(data: unknown): void {
    this.#bookmarkData = data;
  }

  #reset(): void {
    this.#valueText.value = undefined;
    this.#states = undefined;
    this.#stateFromId = undefined;
    this.#lastLookup = undefined;
    this.#direction = undefined;
    this.#history = [];
    this.defaultStateId = undefined;
  }

  dispose(): void {
    for (const child of this.#children) child.dispose();
    this.#observedConfig?.[1]();
    this.#observedConfig = undefined;
    this.#reset();
    this.#bookmarkData = undefined;
    const parent = this.#parent;
    if (parent) {
      parent.#children = parent.#children.filter((child) => child !== this);
      this.#parentState = undefined;
    } else {
      page.reset();
      this.#name = 'root';
    }
  }
}

const page = new PageNavigation(Router.rootInstance, () => new RouterPathAdapter());

function assertNotStarted(what: string): void {
  if (page.isInitialised) throw new Error(`Incorrect operation. Cannot change ${what} after calling sync() or go().`);
}
