import { type Observable, observable, type ReadonlyObservable } from 'kxs/kxobservable';
import { actions, Hook, log, Runtime, sessionExpired, state } from 'vkcore';
import type { PlainState, StateParameters } from '../navigation/stateParameters.ts';
import type { RouterState } from '../vocabulary/index.ts';
import type { PageModule } from './pageModule.ts';
import { type Screen, screenLoader } from './screens.ts';

/** The parameters of the states that the user can go back to, by state id. A screen may keep more there. */
export interface RouterLocalStore {
  get<Parameters extends object>(stateId: string): Parameters | undefined;
  set(stateId: string, parameters: object): void;
}

/** What the constructor of a screen's view model gets. */
export interface ScreenParameters {
  readonly router: VkRouter;
  readonly localStore: RouterLocalStore;
}

export interface StateParams {
  /**
   * Changes when the screen is to show another state. The router keeps a screen for that only if it follows this, and
   * makes a new one otherwise.
   */
  readonly stateId: ReadonlyObservable<string>;
}

/** Asks the user to sign in again. */
export interface RouteGuard {
  handleAuthenticationException(): Promise<void>;
}

/** A visit to a screen. The store and the caches keep under its id what belongs to it. */
export interface Visit {
  readonly id: string;
  readonly name: RouterState;
  parameters: object;
}

interface ShownScreen {
  readonly name: RouterState;
  readonly stateId: Observable<string>;
}

export type MissingScreen = 'unbuilt' | 'unloaded';

/** Tells the user why they stay where they are. */
export const reportMissingScreen = new Hook<(reason: MissingScreen) => void>(() => {});

/** From these, nothing leads back. */
const roots: readonly RouterState[] = ['home', 'login'];

/** Knows where the user is and how they came there, and has the page show it. */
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

  /** A new list for each step, so that a step can be taken back if nothing else has happened. */
  readonly #trail = observable<readonly Visit[]>([]);
  /** The ids of all visits, also of those released before: an answer may come after that. */
  readonly #stateIds: string[] = [];
  #module: Observable<PageModule> | undefined;
  #shown: ShownScreen | undefined;
  #settled = Promise.resolve(true);
  #isSigningIn = false;

  constructor(private readonly runtime: Runtime) {}

  static getInstance(): VkRouter {
    return Runtime.current.get(VkRouter);
  }

  /** Takes over what the page shows, beginning with the login. */
  loadModule(module: Observable<PageModule>): Promise<boolean> {
    this.#module = module;
    return this.navigate('login');
  }

  /**
   * The state is the current one at once, and its screen comes when it is loaded. False when there is none: then the user
   * is told, and stays where they were.
   */
  navigate(name: PlainState): Promise<boolean>;
  navigate<Name extends RouterState>(name: Name, parameters: StateParameters[Name]): Promise<boolean>;
  navigate(name: RouterState, parameters: object = {}): Promise<boolean> {
    const visit: Visit = { id: `${name}-${this.#stateIds.length + 1}`, name, parameters };
    this.#stateIds.push(visit.id);
    return this.#follow(roots.includes(name) ? [visit] : [...this.#trail.peek(), visit]);
  }

  /** Goes on to a state that the user has left before. What was kept under its id is its own again. */
  async revisit(visit: Visit): Promise<boolean> {
    if (this.#visit(visit.id)) return false;
    // One of an earlier run of the app is new to this one.
    if (!this.#stateIds.includes(visit.id)) this.#stateIds.push(visit.id);
    return this.#follow([...this.#trail.peek(), visit]);
  }

  getCurrentVisit(): Visit | undefined {
    return this.#current;
  }

  /** To the state before, with its id and parameters. False when there is none. */
  async goBack(): Promise<boolean> {
    const trail = this.#trail.peek();
    return trail.length > 1 && this.#follow(trail.slice(0, -1));
  }

  /** Whether the user still sees the screen before the current state. */
  get isOnTheWay(): boolean {
    return this.#shown?.stateId.peek() !== this.#current?.id;
  }

  /** Whether the user still sees a screen that they have left, and that no way leads back to. */
  get isLeaving(): boolean {
    const shown = this.#shown?.stateId.peek();
    return shown !== undefined && !this.#visit(shown);
  }

  getCurrentStateId(): string {
    return this.#current?.id ?? '';
  }

  getCurrentStateName(): RouterState | undefined {
    return this.#current?.name;
  }

  /** Of the screen that is shown, or of the one that is being made. */
  getStateParams(): StateParams {
    if (!this.#shown) throw new Error('No screen is shown yet');
    return this.#shown;
  }

  clearStates(): void {
    this.#trail.value = [];
  }

  /** Frees the store of the states that no way leads back to. For when a screen has left the page, and follows it no more. */
  releaseDroppedStates(): void {
    const dropped = this.#stateIds.filter((id) => !this.#visit(id) && id !== this.#shown?.stateId.peek());
    state.store.dispatch(actions.releaseReads(dropped));
  }

  /** How often the user can go back. */
  get depth(): number {
    return Math.max(0, this.#trail.value.length - 1);
  }

  /** What came of the last step, once that is known. */
  get settled(): Promise<boolean> {
    return this.#settled;
  }

  /** From now on the user is asked to sign in again when the server no longer accepts them. */
  initialiseRouteGuard(guard: RouteGuard): void {
    this.runtime.fill(sessionExpired, () => void this.#signInAgain(guard));
  }

  get #current(): Visit | undefined {
    return this.#trail.peek().at(-1);
  }

  #visit(stateId: string): Visit | undefined {
    return this.#trail.peek().find(({ id }) => id === stateId);
  }

  #follow(trail: readonly Visit[]): Promise<boolean> {
    const before = this.#trail.peek();
    this.#trail.value = trail;
    const showing = this.#showCurrent();
    const done = showing.then(async (isShown) => {
      if (!isShown && this.#trail.peek() === trail) {
        this.#trail.value = before;
        // The screen before may have ended for one that then could not be made.
        if (!this.#shown) await this.#showCurrent();
      }
      return isShown;
    });
    this.#settled = done;
    return done;
  }

  async #showCurrent(): Promise<boolean> {
    const visit = this.#current;
    if (!visit) return false;
    try {
      const screen = await screenLoader.current(visit.name);
      if (!screen) reportMissingScreen.current('unbuilt');
      // The user may have gone on meanwhile, and can come back to this one.
      else if (visit === this.#current) this.#show(visit, screen);
      return screen !== undefined;
    } catch (error) {
      if (this.runtime.ended.aborted) return false;
      log.VKCoreLogger.getLogger().error(`The screen "${visit.name}" could not be shown: `, error);
      reportMissingScreen.current('unloaded');
      return false;
    }
  }

  #show({ id, name }: Visit, { view, ViewModel }: Screen): void {
    if (this.#shown?.stateId.peek() === id) return;
    if (this.#shown?.name === name && this.#shown.stateId.isFollowed) {
      this.#shown.stateId.value = id;
      return;
    }
    if (this.#shown) this.#module?.peek().viewModel?.leave?.();
    this.#shown = { name, stateId: observable(id) };
    try {
      const viewModel = new ViewModel({ router: this, localStore: this.localStore });
      if (this.#module) this.#module.value = { view, viewModel, currentViewName: name };
    } catch (error) {
      this.#shown = undefined;
      throw error;
    }
  }

  /** Many requests can fail at once. The login itself tells the user when it does. */
  async #signInAgain(guard: RouteGuard): Promise<void> {
    if (this.#isSigningIn || this.getCurrentStateName() === 'login') return;
    this.#isSigningIn = true;
    try {
      await guard.handleAuthenticationException();
    } catch (error) {
      log.VKCoreLogger.getLogger().error('The user could not be asked to sign in again: ', error);
    } finally {
      this.#isSigningIn = false;
    }
  }
}
