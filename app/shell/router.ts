import { type Observable, observable, type ReadonlyObservable } from 'kxs/kxobservable';
import { actions, Hook, log, Runtime, sessionExpired, state } from 'vkcore';
import type { RouterState } from '../vocabulary/index.ts';
import type { PageModule } from './pageModule.ts';
import { type Screen, screenLoader } from './screens.ts';
import type { PlainState, StateParameters } from './stateParameters.ts';

/** Parameters of the states that the user can go back to, by state id. Screens can store more data there. */
export interface RouterLocalStore {
  get<Parameters extends object>(stateId: string): Parameters | undefined;
  set(stateId: string, parameters: object): void;
}

/** Parameters for the constructor of a screen's view model. */
export interface ScreenParameters {
  readonly router: VkRouter;
  readonly localStore: RouterLocalStore;
}

export interface StateParams {
  /**
   * Changes when the screen should show another state. The router only reuses screens that subscribe to this, and
   * creates a new one otherwise.
   */
  readonly stateId: ReadonlyObservable<string>;
}

/** Asks the user to sign in again. */
export interface RouteGuard {
  handleAuthenticationException(): Promise<void>;
}

/** Visit to a screen. Its id is the key for the screen's data in the store and the caches. */
export interface Visit {
  readonly id: string;
  readonly name: RouterState;
  parameters: object;
}

interface ShownScreen {
  readonly name: RouterState;
  readonly stateId: Observable<string>;
}

/** "damaged" means that the browser has received the screen's files, but can't run them. */
export type MissingScreen = 'unbuilt' | 'unloaded' | 'damaged';

/** Tells the user why the requested screen isn't shown. */
export const reportMissingScreen = new Hook<(reason: MissingScreen) => void>(() => {});

/** Returns why a script or a screen didn't load. */
export const reasonOf = (error: unknown): MissingScreen => (error instanceof SyntaxError ? 'damaged' : 'unloaded');

/** States from which users can't go back. */
const roots: readonly RouterState[] = ['home', 'login'];

/** Tracks where the user is and how they got there, and shows the current screen on the page. */
export class VkRouter {
  /** Opens and closes the search and navigation drawer. */
  toggleDrawer: (() => void) | undefined;

  readonly localStore: RouterLocalStore = {
    get: <Parameters extends object>(stateId: string) => this.#visit(stateId)?.parameters as Parameters | undefined,
    set: (stateId, parameters) => {
      const visit = this.#visit(stateId);
      if (visit) visit.parameters = parameters;
    },
  };

  /**
   * Visits from the first screen to the current one. Each step creates a new list, so that a failed step can be undone
   * if nothing else has happened.
   */
  readonly #trail = observable<readonly Visit[]>([]);
  /** Ids of all visits, including released ones: their answers can arrive later. */
  readonly #stateIds: string[] = [];
  #module: Observable<PageModule> | undefined;
  #shownScreen: ShownScreen | undefined;
  #settled = Promise.resolve(true);
  #isSigningIn = false;

  constructor(private readonly runtime: Runtime) {}

  static getInstance(): VkRouter {
    return Runtime.current.get(VkRouter);
  }

  /** Takes control of the page's content, and shows the login. */
  loadModule(module: Observable<PageModule>): Promise<boolean> {
    this.#module = module;
    return this.navigate('login');
  }

  /**
   * Makes the state current immediately, and shows its screen as soon as the screen is loaded. If the screen can't be
   * shown, notifies the user, stays on the previous screen, and returns false.
   */
  navigate(name: PlainState): Promise<boolean>;
  navigate<Name extends RouterState>(name: Name, parameters: StateParameters[Name]): Promise<boolean>;
  navigate(name: RouterState, parameters: object = {}): Promise<boolean> {
    const visit: Visit = { id: `${name}-${this.#stateIds.length + 1}`, name, parameters };
    this.#stateIds.push(visit.id);
    return this.#setTrail(roots.includes(name) ? [visit] : [...this.#trail.peek(), visit]);
  }

  /** Returns to a state that the user has left before, with the data stored under its id. */
  async revisit(visit: Visit): Promise<boolean> {
    if (this.#visit(visit.id)) return false;
    // A visit from an earlier run of the app has an unknown id.
    if (!this.#stateIds.includes(visit.id)) this.#stateIds.push(visit.id);
    return this.#setTrail([...this.#trail.peek(), visit]);
  }

  /** Creates the visible screen again, as if the user had left it and come back. */
  async reopen(): Promise<void> {
    if (this.isLoadingScreen) return;
    this.#module?.peek().viewModel?.leave?.();
    this.#shownScreen = undefined;
    await this.#showCurrent();
  }

  getCurrentVisit(): Visit | undefined {
    return this.#current;
  }

  /** Returns to the previous state, with its id and parameters. False if there is none. */
  async goBack(): Promise<boolean> {
    const trail = this.#trail.peek();
    return trail.length > 1 && this.#setTrail(trail.slice(0, -1));
  }

  /** Whether the user still sees the previous screen, because the current one is loading. */
  get isLoadingScreen(): boolean {
    return this.#shownScreen?.stateId.peek() !== this.#current?.id;
  }

  /** Whether the user still sees a screen that they have left, and can't go back to. */
  get isLeaving(): boolean {
    const shownId = this.#shownScreen?.stateId.peek();
    return shownId !== undefined && !this.#visit(shownId);
  }

  getCurrentStateId(): string {
    return this.#current?.id ?? '';
  }

  getCurrentStateName(): RouterState | undefined {
    return this.#current?.name;
  }

  /** Parameters of the visible screen, or of the one that is being created. */
  getStateParams(): StateParams {
    if (!this.#shownScreen) throw new Error('No screen is shown yet');
    return this.#shownScreen;
  }

  clearStates(): void {
    this.#trail.value = [];
  }

  /**
   * Removes the data of all states that the user can't return to. Call this when a screen has left the page and no
   * longer uses its data.
   */
  releaseDroppedStates(): void {
    const dropped = this.#stateIds.filter((id) => !this.#visit(id) && id !== this.#shownScreen?.stateId.peek());
    state.store.dispatch(actions.releaseReads(dropped));
  }

  /** Number of steps that the user can go back. */
  get depth(): number {
    return Math.max(0, this.#trail.value.length - 1);
  }

  /** Resolves with the outcome of the last step. */
  get settled(): Promise<boolean> {
    return this.#settled;
  }

  /** From now on, asks the user to sign in again when the server no longer accepts their session. */
  initialiseRouteGuard(guard: RouteGuard): void {
    this.runtime.provide(sessionExpired, () => void this.#signInAgain(guard));
  }

  get #current(): Visit | undefined {
    return this.#trail.peek().at(-1);
  }

  #visit(stateId: string): Visit | undefined {
    return this.#trail.peek().find(({ id }) => id === stateId);
  }

  #setTrail(trail: readonly Visit[]): Promise<boolean> {
    const previousTrail = this.#trail.peek();
    this.#trail.value = trail;
    const showing = this.#showCurrent();
    const done = showing.then(async (isShown) => {
      if (!isShown && this.#trail.peek() === trail) {
        this.#trail.value = previousTrail;
        // The previous screen may have been closed for one that couldn't be created.
        if (!this.#shownScreen) await this.#showCurrent();
      }
      return isShown;
    });
    this.#settled = done;
    return done;
  }

  async #showCurrent(): Promise<boolean> {
    const visit = this.#current;
    if (!visit) return false;
    let isLoaded = false;
    try {
      const screen = await screenLoader.current(visit.name);
      isLoaded = true;
      if (!screen) reportMissingScreen.current('unbuilt');
      // If the user has opened another screen in the meantime, they can still come back to this state.
      else if (visit === this.#current) this.#show(visit, screen);
      return screen !== undefined;
    } catch (error) {
      if (this.runtime.ended.aborted) return false;
      log.VKCoreLogger.getLogger().error(`Failed to show the screen "${visit.name}": `, error);
      // A screen with a fault can also throw a `SyntaxError`, for example by parsing a text.
      reportMissingScreen.current(isLoaded ? 'unloaded' : reasonOf(error));
      return false;
    }
  }

  #show({ id, name }: Visit, { view, ViewModel }: Screen): void {
    if (this.#shownScreen?.stateId.peek() === id) return;
    if (this.#shownScreen?.name === name && this.#shownScreen.stateId.isFollowed) {
      this.#shownScreen.stateId.value = id;
      return;
    }
    if (this.#shownScreen) this.#module?.peek().viewModel?.leave?.();
    this.#shownScreen = { name, stateId: observable(id) };
    try {
      const viewModel = new ViewModel({ router: this, localStore: this.localStore });
      if (this.#module) this.#module.value = { view, viewModel, currentViewName: name };
    } catch (error) {
      this.#shownScreen = undefined;
      throw error;
    }
  }

  /** Asks only once, since many requests can fail at the same time. The login reports its own errors. */
  async #signInAgain(guard: RouteGuard): Promise<void> {
    if (this.#isSigningIn || this.getCurrentStateName() === 'login') return;
    this.#isSigningIn = true;
    try {
      await guard.handleAuthenticationException();
    } catch (error) {
      log.VKCoreLogger.getLogger().error('Failed to ask the user to sign in again: ', error);
    } finally {
      this.#isSigningIn = false;
    }
  }
}
