/*
 * Shows a module inside an ordinary element by creating a `kx-module` there and feeding it from
 * the bound value. Each run unwraps the value and its options, then hands the module a promise for
 * its config, which either wraps a view that was passed in or comes from `createConfig`. Events of
 * the inner element are translated into calls of the current lifecycle listener.
 */
import type { Binding } from '../binding/bindingSite.ts';
import type { BindingContext } from '../binding/expression/index.ts';
import { type BoundExpression, registerNamedBinding } from '../binding/namedBindings.ts';
import { getElementState } from '../elements/registry.ts';
import { isPlainRecord } from '../kernel/plainRecord.ts';
import { unwrap, Watcher } from '../observable/index.ts';
import type { ModuleAnimation } from './animations.ts';
import type { ModuleConfig } from './config.ts';
import { type ConfigOptions, createConfig } from './elementUtils.ts';

interface ViewModelContext {
  readonly viewModel: object | undefined;
}

/** Optional callbacks for the phases of each view model. */
export type LifecycleListener = {
  readonly [Name in 'attached' | 'detached' | 'deactivated' | 'transitionCompleted']?: (
    context: ViewModelContext,
  ) => void;
};

/** Value of the `kxModule` binding: a view, or the options with which `createConfig` loads one. */
export interface BoundModuleConfig extends Partial<ModuleConfig>, Omit<ConfigOptions, 'params'> {
  readonly lifecycleListener?: LifecycleListener;
  readonly animation?: ModuleAnimation;
}

/**
 * Maps each event of the module to the listener callbacks it triggers, in this order: `detached`
 * is called before `deactivated`.
 */
const phases = {
  kxViewConnected: ['attached'],
  kxViewDisconnected: ['detached', 'deactivated'],
  kxTransitionEnd: ['transitionCompleted'],
} as const;

/** Shows modules inside any element of a view: `data-bind="kxModule: router.moduleConfig"`. */
class BoundModule extends Watcher implements Binding {
  readonly #module = document.createElement('kx-module');
  #latestConfig: BoundModuleConfig | undefined;
  /** Listener of the module that is shown. */
  #listener: LifecycleListener | undefined;

  constructor(
    readonly target: HTMLElement,
    private readonly value: BoundExpression,
    private readonly context: BindingContext,
  ) {
    super();
    const module = this.#module;
    // This class sets the config, not a binding in a view.
    module.dataset.kxBindingProvider = 'none';
    for (const [type, names] of Object.entries(phases)) {
      module.addEventListener(type, (event) => {
        const viewModel = event instanceof CustomEvent ? event.detail.viewModel : undefined;
        // The listener is looked up when the event arrives, so handlers registered once also serve
        // configs that are set later.
        for (const name of names) this.#listener?.[name]?.({ viewModel });
      });
    }
    target.replaceChildren(module);
  }

  override dispose(): void {
    super.dispose();
    getElementState(this.#module)?.disposeBindingProvider();
    this.#module.remove();
  }

  protected override run(): void {
    const boundValue = unwrap(this.value.evaluate(this.context, this.target));
    // Anything but a plain record is taken as a name: "home" becomes a record with that name, from
    // which `createConfig` derives "views/home.html" and "viewModels/home".
    const options = isPlainRecord(boundValue) ? boundValue : { name: boundValue };
    const config: BoundModuleConfig = Object.fromEntries(
      Object.entries(options).map(([name, value]) => [name, unwrap(value)]),
    );
    this.endReading();
    // Must be set before `#load` is called. With a view at hand, `#load` reaches its comparison
    // without waiting.
    this.#latestConfig = config;
    this.#module.animation = config.animation;
    this.#module.config = this.#load(config);
  }

  async #load(boundConfig: BoundModuleConfig): Promise<ModuleConfig | null> {
    const { view, params } = boundConfig;
    const config = view === undefined ? await createConfig(boundConfig) : { ...boundConfig, view };
    // If an earlier config finishes loading after a later one, its listener is ignored.
    if (boundConfig === this.#latestConfig) this.#listener = boundConfig.lifecycleListener;
    // Adds `params` again because the result of `createConfig` holds only the view and the view
    // model. A null config stays null.
    return config && { ...config, params };
  }
}

export function registerModuleBinding(): void {
  registerNamedBinding('kxModule', (element, value, context) => {
    const module = new BoundModule(element, value, context);
    module.start();
    return module;
  });
}
