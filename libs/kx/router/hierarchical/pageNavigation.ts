import { Logger } from '../../kernel/logger.ts';
import { escapeSegment } from './paths.ts';
import type { Router } from './router.ts';
import type { RouterState } from './routerState.ts';
import { completeChanges, StateChange } from './stateChange.ts';
import { transitionedToState } from './transitionedToState.ts';

export interface TransitionResult {
  readonly hasChanged: boolean;
  readonly router?: Router;
  readonly oldState?: RouterState | undefined;
  readonly newState?: RouterState | undefined;
}

/** Translates between the states of the routers and the address of the page. */
export interface RouterUrlAdapter {
  /** Called once, before the first navigation. */
  init(baseUrl: string, root: Router): void;
  /**
   * Returns the changes that lead to the address, including default states. Also restores the routers' bookmarked data.
   */
  parse(): readonly StateChange[];
  buildUrlFromStates(changes: readonly StateChange[]): string;
}

export interface TransitionRequest {
  /**
   * Router that was asked to navigate or, if the user went back or forward in the browser, the child router of the
   * root's current state. Undefined if that state has no child router.
   */
  readonly router: Router | undefined;
  readonly path?: string | undefined;
  readonly origin: 'go' | 'sync' | 'popState';
  /** "skip" leaves the browser history unchanged, "replace" replaces the current entry, and anything else adds one. */
  readonly historyUpdate?: string | undefined;
  /** True for a path that had to wait until one of its routers was created. Later requests don't cancel it. */
  readonly isDeferred?: boolean;
  isCancelled?: boolean;
}

const unchanged: TransitionResult = { hasChanged: false };

/** Runs the navigations of all routers one after another, and keeps the page's address and title in sync. */
export class PageNavigation {
  baseUrl = '/';
  urlAdapter: RouterUrlAdapter | undefined;
  #isInitialised = false;
  #title: string | undefined;
  #queue: TransitionRequest[] = [];
  #lastNavigation: Promise<TransitionResult> = Promise.resolve(unchanged);
  /** Path that leads to a router that doesn't exist yet. The next `sync` continues with it. */
  #deferredPath: string | undefined;
  #isUpdating = false;

  constructor(
    private readonly root: Router,
    private readonly createAdapter: () => RouterUrlAdapter,
  ) {}

  get isInitialised(): boolean {
    return this.#isInitialised;
  }

  initialise(): RouterUrlAdapter {
    this.urlAdapter ??= this.createAdapter();
    if (this.#isInitialised) return this.urlAdapter;
    this.#isInitialised = true;
    this.urlAdapter.init(this.baseUrl, this.root);
    this.#title = document.title;
    addEventListener('popstate', this.#handlePopState);
    Logger.info('Initializing rootInstance.');
    Logger.info('Base URL is %s', this.baseUrl);
    Logger.info('Current URL is %s', location.href);
    return this.urlAdapter;
  }

  reset(): void {
    removeEventListener('popstate', this.#handlePopState);
    if (this.#title !== undefined) document.title = this.#title;
    this.#isInitialised = false;
    this.#title = undefined;
    this.#deferredPath = undefined;
    this.baseUrl = '/';
    this.urlAdapter = undefined;
    transitionedToState.removeAll();
  }

  readonly #handlePopState = (): void => {
    Logger.info('Handling popState event with URL: %s', location.href);
    const id = this.root.getCurrentId();
    const router = id === undefined ? undefined : this.root.findChild(id);
    // The queue has already logged the error.
    this.add({ router, origin: 'popState' }).catch(() => {});
  };

  sync(): Promise<TransitionResult> {
    this.initialise();
    Logger.info('Entering sync with URL: %s', location.href);
    const path = this.#deferredPath;
    if (path !== undefined) {
      this.#deferredPath = undefined;
      return this.add({ router: this.root, path, origin: 'sync', historyUpdate: 'replace', isDeferred: true });
    }
    if (!this.#isUpdating) return this.add({ router: this.root, origin: 'sync' });
    Logger.info('Sync called while updating, waiting for updates to end.');
    return new Promise((resolve) => {
      transitionedToState.addOnce((result) => {
        Logger.info('Sync updates done.');
        resolve(result);
      });
    });
  }

  /** Queues a request. Cancels the previous request, even if that one is already running, unless it's deferred. */
  add(request: TransitionRequest): Promise<TransitionResult> {
    const previous = this.#queue.at(-1);
    this.#queue.push(request);
    log('Queuing  ', request);
    if (!previous) {
      this.#lastNavigation = this.#process(request);
      return this.#lastNavigation;
    }
    if (!previous.isDeferred) {
      previous.isCancelled = true;
      log('Cancelling', previous);
    }
    this.#lastNavigation = this.#lastNavigation.then(() => this.#process(request));
    return this.#lastNavigation;
  }

  async #process(request: TransitionRequest): Promise<TransitionResult> {
    let result = unchanged;
    try {
      log(request.isCancelled ? 'Cancelled' : 'Executing', request);
      if (!request.isCancelled) result = await this.#execute(request);
      this.#queue.shift();
      log('Done with', request);
      if (result.hasChanged) this.#updateTitle();
      return result;
    } catch (error) {
      this.#queue = [];
      Logger.error('Error when executing transition: %o', error);
      throw error;
    } finally {
      transitionedToState.dispatch(result);
    }
  }

  async #execute(request: TransitionRequest): Promise<TransitionResult> {
    if (request.origin === 'popState') {
      if (await this.#canExit(request.router, request)) return this.#goToAddress(request);
      // The browser has already changed the address, so it has to be restored.
      const currentStates = this.root.currentChain.map((router) => new StateChange(router, router.getStateValue()));
      if (!request.isCancelled && this.#isInitialised) this.#updateHistory('push', currentStates);
      return unchanged;
    }
    if (request.origin === 'sync' && !request.isDeferred) return this.#goToAddress(request);
    return this.#goToPath(request.router ?? this.root, request);
  }

  async #goToAddress(request: TransitionRequest): Promise<TransitionResult> {
    // The router may have been disposed since the user went back.
    const changes = this.#isInitialised ? this.initialise().parse() : [];
    return this.#enter(
      changes.filter(({ isDifferent }) => isDifferent),
      request,
    );
  }

  async #goToPath(router: Router, request: TransitionRequest): Promise<TransitionResult> {
    const path = request.path ?? router.defaultStateId;
    if (path === undefined) {
      Logger.info('Undefined state id with no default id on router %s', router.fullName);
      return unchanged;
    }
    if (typeof path !== 'string') throw new Error('Invalid object type for state id.');
    // Users who go elsewhere no longer want the deferred path.
    this.#deferredPath = undefined;
    const changes = completeChanges(this.root, this.#findChanges(router, toAbsolute(router, path)));
    const different = changes.filter(({ isDifferent }) => isDifferent);
    if (different.length === 0 && request.historyUpdate !== 'replace') return unchanged;
    Logger.info('Deferred mode or new state is different.');
    if (!(await this.#canExit(router, request))) return unchanged;
    const result = await this.#enter(different, request);
    if (result.hasChanged) this.#updateHistory(request.historyUpdate, changes);
    return result;
  }

  /** Matches the segments of a path with routers: first those down to the given router, then those below it. */
  #findChanges(router: Router, destination: string): readonly StateChange[] {
    Logger.info('Destination path: %s', destination);
    let segments: readonly string[] = destination.split('/').slice(1);
    const changes: StateChange[] = [];
    const addChange = (next: Router) => {
      const change = new StateChange(next, segments[0]);
      if (!change.state) {
        throw new Error(
          `Invalid path "${destination}". State id "${segments[0]}" does not exist on router "${next.name}".`,
        );
      }
      segments = segments.slice(1 + change.appendParameters(segments.slice(1)));
      changes.push(change);
    };
    for (const next of router.lineage) if (segments.length > 0) addChange(next);
    while (segments.length > 0) {
      const last = changes.at(-1);
      const next = last?.router.childRouters.find(
        (child) =>
          (child.parentState === undefined || child.parentState === last.state?.id) &&
          new StateChange(child, segments[0]).state,
      );
      if (!next) {
        // The missing router is created when its parent's state is shown. `sync` then continues with this path.
        this.#deferredPath = destination;
        break;
      }
      addChange(next);
    }
    return changes;
  }

  /** Asks the routers below first. */
  async #canExit(router: Router | undefined, request: TransitionRequest): Promise<boolean> {
    Logger.info('Start _canExit.');
    const canRouterExit = async (current: Router): Promise<boolean> => {
      for (const child of current.childRouters) if (!(await canRouterExit(child))) return false;
      const state = current.currentState.peek();
      const { viewModel } = state ?? {};
      const answer = await (viewModel?.canExit ? viewModel.canExit() : state?.canExit?.());
      if (answer === false) Logger.info('%s is false for state: %s', 'canExit', state?.id);
      return answer !== false;
    };
    return !request.isCancelled && (!router || (await canRouterExit(router))) && !request.isCancelled;
  }

  async #enter(changes: readonly StateChange[], request: TransitionRequest): Promise<TransitionResult> {
    Logger.info('Start _canEnter.');
    for (const { state } of changes) {
      if (request.isCancelled) return unchanged;
      if ((await state?.canEnter?.()) !== false) continue;
      Logger.info('%s is false for state: %s', 'canEnter', state?.id);
      return unchanged;
    }
    if (request.isCancelled) return unchanged;
    Logger.info('Potential changes are: ');
    for (const { router, value } of changes) Logger.info('   { router: %s, value: %s }', router.fullName, value);
    return this.#updateAll(changes, request);
  }

  async #updateAll(changes: readonly StateChange[], request: TransitionRequest): Promise<TransitionResult> {
    Logger.info('Entering _updateAll.');
    const last = changes.at(-1);
    const oldState = last?.router.currentState.peek();
    this.#isUpdating = true;
    try {
      for (const change of changes) if (!request.isCancelled) await update(change, request.origin === 'popState');
    } finally {
      this.#isUpdating = false;
    }
    const hasChanged = last !== undefined && !request.isCancelled;
    Logger.info('_updateAll returns %s.', hasChanged);
    return hasChanged ? { hasChanged, router: last.router, oldState, newState: last.state } : unchanged;
  }

  #updateHistory(historyUpdate: string | undefined, changes: readonly StateChange[]): void {
    if (historyUpdate === 'skip') {
      Logger.info('Skip history update.');
      return;
    }
    const url = this.initialise().buildUrlFromStates(changes);
    const isReplaced = historyUpdate === 'replace';
    Logger.info('%s URL to %s', isReplaced ? 'Replacing' : 'Pushing', url);
    if (isReplaced) history.replaceState(null, '', url);
    else history.pushState(null, '', url);
  }

  /**
   * Sets the document's title to that of the innermost state with a title. If no state has one, appends the states'
   * labels to the original title.
   */
  #updateTitle(): void {
    const states = this.root.currentChain.flatMap((router) => router.currentState.peek() ?? []);
    const title = states.findLast((state) => state.title !== undefined && state.title !== null)?.title;
    const labels = states.flatMap(({ label }) => (label === undefined || label === null ? [] : [String(label)]));
    const innermostTitle = typeof title === 'function' ? title() : title;
    const text =
      innermostTitle === undefined
        ? [this.#title, labels.join(' | ')].filter(Boolean).join(' | ')
        : String(innermostTitle);
    if (document.title !== text) document.title = text;
  }
}

async function update({ router, value, state }: StateChange, isBackOrForward: boolean): Promise<void> {
  Logger.info('Updating state of %s to %s.', router.fullName, value);
  await router.currentState.peek()?.exit?.();
  router.setState(value, state, isBackOrForward);
  await state?.enter?.();
}

function toAbsolute(router: Router, path: string): string {
  if (path.startsWith('/')) return path;
  const values = router.lineage.slice(0, -1).map((ancestor) => ancestor.getStateValue());
  if (values.includes(undefined)) {
    throw new Error(`Invalid path "${path}". The parent router does not have a current state.`);
  }
  return ['', ...values, path].join('/');
}

/** Joins a list of segments to a path. */
export const toPath = (path: string | readonly string[] | undefined): string | undefined =>
  typeof path === 'object' ? path.map(escapeSegment).join('/') : path;

function log(verb: string, { origin, router, path, isDeferred }: TransitionRequest): void {
  const details = [path === undefined ? '' : `path=${path}`, isDeferred ? 'deferredHandling=true' : ''];
  Logger.info('>> %s: origin=%s router=%s %s %s', verb, origin, router?.fullName ?? 'null', ...details);
}
