import { Hook } from '../kernel/hooks.ts';
import { HtmlUtils } from '../kernel/html.ts';
import { _registerLegacyNamespaceProp } from '../kernel/namespace.ts';
import type { ModuleConfig } from './config.ts';
import { releaseView } from './screen.ts';

export { releaseView };

/**
 * Loads a view or a view model of the app by its path, such as "views/home.html" or "viewModels/home". Rejects if the
 * path doesn't exist.
 */
export type ModuleLoader = (path: string) => Promise<unknown>;

/** Default loader for callers that don't pass one. The app provides it, for example with `import.meta.glob`. */
export const moduleLoader = new Hook<ModuleLoader>(async (path) => {
  throw new Error(`There is no loader for ${path}`);
});

/** Path for the loader, or a function that loads the file, such as `() => import('./view.html?raw')`. */
export type ModuleSource = string | (() => Promise<unknown>);

interface LoadOptions {
  readonly require?: ModuleLoader | undefined;
}

export interface ViewOptions extends LoadOptions {
  readonly viewPath?: ModuleSource | undefined;
}

export interface ViewModelOptions extends LoadOptions {
  readonly viewModelPath?: ModuleSource | undefined;
  readonly params?: unknown;
  /** Controls whether the view model gets `params`. By default, it does if they are defined. */
  readonly initialize?: 'always' | 'never' | undefined;
}

export interface ConfigOptions extends ViewOptions, Omit<ViewModelOptions, 'initialize'> {
  /** Name from which missing paths of the view and the view model are derived. */
  readonly name?: string | undefined;
}

export interface LoadedConfig extends ModuleConfig {
  readonly view: readonly Node[];
  readonly viewModel: object | null;
}

type ViewModelClass = new (params: unknown) => object;

const isClass = (value: unknown): value is ViewModelClass => typeof value === 'function';
const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

async function load(source: ModuleSource, { require = moduleLoader.current }: LoadOptions): Promise<unknown> {
  const loaded = await (typeof source === 'function' ? source() : require(source));
  return isObject(loaded) && 'default' in loaded ? loaded.default : loaded;
}

/** Loads a view and returns its nodes. */
export async function createView(options: ViewOptions): Promise<Node[]> {
  const { viewPath } = options;
  if (!viewPath) return [];
  const text = await load(viewPath, options);
  if (typeof text !== 'string') throw new Error(`The view ${viewPath} is not a string`);
  return HtmlUtils.stringToNodeArray(text);
}

/**
 * Loads a view model. If the file exports a class and `initialize` allows it, returns an instance that was created with
 * `params`. Otherwise, returns the export itself.
 */
export async function createViewModel(options: ViewModelOptions): Promise<object | null> {
  const { viewModelPath, params, initialize } = options;
  if (!viewModelPath) return null;
  const viewModel = await load(viewModelPath, options);
  const isInitialized = initialize === 'always' || (params !== undefined && initialize !== 'never');
  if (isInitialized) {
    if (isClass(viewModel)) return new viewModel(params);
    if (isObject(viewModel) && 'initialize' in viewModel && typeof viewModel.initialize === 'function') {
      viewModel.initialize(params);
    }
  }
  if (!isObject(viewModel) && !isClass(viewModel)) throw new Error(`The view model ${viewModelPath} is not an object`);
  return viewModel;
}

/** Loads the content of a `kx-module`, by name or by path. Returns null if there is neither. */
export async function createConfig(options: ConfigOptions): Promise<LoadedConfig | null> {
  const { name, viewPath = name && `views/${name}.html`, viewModelPath = name && `viewModels/${name}` } = options;
  if (!viewPath) return null;
  const [view, viewModel] = await Promise.all([
    createView({ ...options, viewPath }),
    createViewModel({ ...options, viewModelPath, initialize: 'always' }),
  ]);
  return { view, viewModel };
}

_registerLegacyNamespaceProp('ModuleElementUtils', { createConfig, createView, createViewModel, releaseView });
