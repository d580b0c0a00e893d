import { Logger } from '../kernel/logger.ts';
import { type ModuleAnimation, ModuleAnimations, type Swap } from '../module/animations.ts';
import type { ModuleConfig } from '../module/config.ts';
import { createConfig, type LoadedConfig, type ModuleLoader } from '../module/elementUtils.ts';
import { observable, type ReadonlyObservable } from '../observable/index.ts';
import type { CoreRouter, RouterState, StateNotice } from './coreRouter.ts';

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
  /** The member of a route's detail that names the module, instead of the path. */
  readonly pathKey?: string | undefined;
  /** The name of an effect, or an animation. */
  readonly animationCallback?: ((swap: SwapOfStates) => string | ModuleAnimation | null | undefined) | undefined;
  readonly require?: ModuleLoader | undefined;
}

interface RoutedViewModel {
  canExit?(): unknown;
  /** Takes new parameters instead of being rebuilt. */
  parametersChanged?(params: unknown): void;
}

const nothing: ModuleConfig = { view: [], viewModel: null };

/** Shows for each state of a router its module: bind `configObservable` to the `config` of a `kx-module`. */
export class ModuleRouterAdapter {
  readonly #config = observable<ModuleConfig>(nothing);
  readonly configObservable: ReadonlyObservable<ModuleConfig> = this.#config;
  readonly animation: ModuleAnimation | undefined;
  #viewModel: (object & RoutedViewModel) | null = null;
  #state: RouterState | undefined;
  #previousState: RouterState | undefined;
  #latest: Promise<LoadedConfig | null> | undefined;
  readonly #subscriptions: readonly { unsubscribe(): void }[];

  constructor(
    readonly router: CoreRouter,
    readonly options: ModuleRouterOptions = {},
  ) {
    this.animation = options.animationCallback && this.#createAnimation(options.animationCallback);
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

  #show({ state, complete }: StateNotice): void {
    const name = this.#nameOf(state);
    if (!state || !name) {
      this.#latest = undefined;
      this.#take(state, nothing, null);
      return;
    }
    if (name === this.#nameOf(this.#state) && this.#viewModel?.parametersChanged) {
      // Another module may still be on its way, and is not wanted any more.
      this.#latest = undefined;
      this.#viewModel.parametersChanged(state.params);
      this.#state = state;
      return;
    }
    const { viewPath = 'views/', viewModelPath = 'viewModels/', require } = this.options;
    const loading = createConfig({
      viewPath: `${viewPath}${name}.html`,
      viewModelPath: `${viewModelPath}${name}`,
      params: { parentRouter: this.router, params: state.params, router: this.router, routerState: state },
      require,
    });
    this.#latest = loading;
    complete(loading);
    loading.then(
      (loaded) => {
        if (this.#latest !== loading || !loaded) return;
        const { view, viewModel } = loaded;
        // Each showing binds nodes of its own.
        const copies = { [Symbol.iterator]: () => view.map((node) => node.cloneNode(true))[Symbol.iterator]() };
        this.#take(state, { view: copies, viewModel }, viewModel);
      },
      (error: unknown) => Logger.error('Error creating kx-module config : ', error),
    );
  }

  #take(state: RouterState | undefined, config: ModuleConfig, viewModel: (object & RoutedViewModel) | null): void {
    this.#previousState = this.#state;
    this.#state = state;
    this.#viewModel = viewModel;
    this.#config.value = config;
  }

  #createAnimation(choose: NonNullable<ModuleRouterOptions['animationCallback']>): ModuleAnimation {
    let chosen: ModuleAnimation | undefined;
    return {
      canAnimate: (swap: Swap) => {
        const { node, oldViewModel: previousViewModel, newViewModel: viewModel } = swap;
        const [previousState, state] = [this.#previousState, this.#state];
        const answer = choose({ node, previousViewModel, viewModel, previousState, state });
        const named: Readonly<Record<string, ModuleAnimation | undefined>> = { ...ModuleAnimations };
        chosen = typeof answer === 'string' ? named[answer] : (answer ?? undefined);
        return chosen !== undefined && (chosen.canAnimate?.(swap) ?? true);
      },
      prepareAnimation: (swap) => chosen?.prepareAnimation(swap),
      animate: async (swap) => chosen?.animate(swap),
    };
  }

  destroy(): void {
    // A module that is still loading is shown no more.
    this.#latest = undefined;
    for (const subscription of this.#subscriptions) subscription.unsubscribe();
  }
}
