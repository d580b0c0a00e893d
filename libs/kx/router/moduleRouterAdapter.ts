/*
 * Follows a router's current state and publishes the config of the module that belongs to it. A
 * state is turned into a module name, the name into paths for the loader, and the loaded parts
 * into a new value of the observable config. Loading is asynchronous, so the most recent load is
 * remembered and results of older ones are dropped. The view model on display is asked before the
 * router leaves a state, and may take new parameters itself instead of being replaced. The current
 * and previous states are kept for the callback that chooses an animation.
 */
import { Logger } from '../kernel/logger.ts';
import { type ModuleAnimation, ModuleAnimations, type Swap } from '../module/animations.ts';
import type { ModuleConfig } from '../module/config.ts';
import { createConfig, type LoadedConfig, type ModuleLoader } from '../module/elementUtils.ts';
import { observable, type ReadonlyObservable } from '../observable/index.ts';
import type { CoreRouter, RouterState, StateChangeNotice } from './coreRouter.ts';

export interface SwapOfStates {
  readonly node: HTMLElement;
  readonly previousViewModel: object | undefined;
  readonly viewModel: object | undefined;
  readonly previousState: RouterState | undefined;
  readonly state: RouterState | undefined;
}

export interface ModuleRouterOptions {
  readonly viewPath?: string | undefined;
  readonly viewModelPath?: string | undefined;
  /** Property of a route's `detail` that contains the module's name. By default, the path is the name. */
  readonly pathKey?: string | undefined;
  /** Returns the name of an effect, or an animation. */
  readonly animationCallback?: ((swap: SwapOfStates) => string | ModuleAnimation | null | undefined) | undefined;
  readonly require?: ModuleLoader | undefined;
}

interface RoutedViewModel {
  canExit?(): unknown;
  /** Called with new parameters. Without this method, a new view model is created for them. */
  parametersChanged?(params: unknown): void;
}

const emptyConfig: ModuleConfig = { view: [], viewModel: null };

/** Shows the module for the current state of a router: bind `configObservable` to the `config` of a `kx-module`. */
export class ModuleRouterAdapter {
  readonly #config = observable<ModuleConfig>(emptyConfig);
  readonly configObservable: ReadonlyObservable<ModuleConfig> = this.#config;
  readonly animation: ModuleAnimation | undefined;
  #viewModel: (object & RoutedViewModel) | null = null;
  #state: RouterState | undefined;
  #previousState: RouterState | undefined;
  /**
   * Identifies the load whose result may still be shown. Undefined means that no pending result is
   * wanted.
   */
  #latestLoad: Promise<LoadedConfig | null> | undefined;
  readonly #subscriptions: readonly { unsubscribe(): void }[];

  constructor(
    readonly router: CoreRouter,
    readonly options: ModuleRouterOptions = {},
  ) {
    this.animation = options.animationCallback && this.#createAnimation(options.animationCallback);
    // The view model's answer is passed on as it is: undefined if there is no view model or it has
    // no `canExit`, or a promise if it returns one.
    this.#subscriptions = [
      router.beforeStateChange.subscribe(({ accept }) => accept(this.#viewModel?.canExit?.())),
      router.currentState.subscribe((notice) => this.#show(notice)),
    ];
  }

  #nameOf(state: RouterState | undefined): string | undefined {
    const { pathKey } = this.options;
    const { detail } = state ?? {};
    if (pathKey === undefined) return state?.path;
    return typeof detail === 'object' && detail !== null ? Reflect.get(detail, pathKey) : undefined;
  }

  #show({ state, complete }: StateChangeNotice): void {
    const name = this.#nameOf(state);
    // Without a state or a name, the module is cleared. Forgetting the latest load first keeps a
    // pending module from appearing afterwards.
    if (!state || !name) {
      this.#latestLoad = undefined;
      this.#setModule(state, emptyConfig, null);
      return;
    }
    // Compares with the state on display, not with one that is still loading. If the name is the
    // same, the view model stays and the config isn't written, so bound elements have nothing to
    // swap.
    if (name === this.#nameOf(this.#state) && this.#viewModel?.parametersChanged) {
      // Ignores another module that may still be loading.
      this.#latestLoad = undefined;
      this.#viewModel.parametersChanged(state.params);
      this.#state = state;
      return;
    }
    const { viewPath = 'views/', viewModelPath = 'viewModels/', require } = this.options;
    // With the default paths, the name "list" leads to "views/list.html" and "viewModels/list".
    // The parts are joined without a separator, so a custom path has to bring its own trailing
    // slash.
    const loading = createConfig({
      viewPath: `${viewPath}${name}.html`,
      viewModelPath: `${viewModelPath}${name}`,
      params: { parentRouter: this.router, params: state.params, router: this.router, routerState: state },
      require,
    });
    this.#latestLoad = loading;
    // Passes on the original promise, not the one derived below, so a failed load is visible to
    // the receiver as a rejection and not just as a log entry.
    complete(loading);
    loading.then(
      (loaded) => {
        // If "a" is requested and then "b", a late result for "a" no longer matches and is
        // dropped. After a null result or an error, the previous module and its state stay in
        // place.
        if (this.#latestLoad !== loading || !loaded) return;
        const { view, viewModel } = loaded;
        // Each time the module is shown, it needs its own copy of the nodes.
        const copies = { [Symbol.iterator]: () => view.map((node) => node.cloneNode(true))[Symbol.iterator]() };
        this.#setModule(state, { view: copies, viewModel }, viewModel);
      },
      (error: unknown) => Logger.error('Error creating kx-module config : ', error),
    );
  }

  /**
   * The config is written last: a binding that reacts to it at once, and asks the animation below,
   * must already find the new states.
   */
  #setModule(state: RouterState | undefined, config: ModuleConfig, viewModel: (object & RoutedViewModel) | null): void {
    this.#previousState = this.#state;
    this.#state = state;
    this.#viewModel = viewModel;
    this.#config.value = config;
  }

  /**
   * The choice made in `canAnimate` is kept for the two later steps, so `canAnimate` has to be
   * called first in each swap. Without a chosen animation, they do nothing.
   */
  #createAnimation(choose: NonNullable<ModuleRouterOptions['animationCallback']>): ModuleAnimation {
    let animation: ModuleAnimation | undefined;
    return {
      canAnimate: (swap: Swap) => {
        const { node, oldViewModel: previousViewModel, newViewModel: viewModel } = swap;
        const [previousState, state] = [this.#previousState, this.#state];
        const answer = choose({ node, previousViewModel, viewModel, previousState, state });
        const animationsByName: Readonly<Record<string, ModuleAnimation | undefined>> = { ...ModuleAnimations };
        // An unknown name gives undefined, as does a null answer, and then the swap isn't
        // animated.
        animation = typeof answer === 'string' ? animationsByName[answer] : (answer ?? undefined);
        // An animation without its own `canAnimate` is taken to be able to run.
        return animation !== undefined && (animation.canAnimate?.(swap) ?? true);
      },
      prepareAnimation: (swap) => animation?.prepareAnimation(swap),
      animate: async (swap) => animation?.animate(swap),
    };
  }

  destroy(): void {
    // Ignores a module that is still loading.
    this.#latestLoad = undefined;
    // The config keeps its last value, so the module on display isn't cleared.
    for (const subscription of this.#subscriptions) subscription.unsubscribe();
  }
}
