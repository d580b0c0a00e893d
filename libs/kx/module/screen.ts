import { bindNodes } from '../binding/compileView.ts';
import { invokeViewModelMethod } from '../composite/viewModel.ts';
import { HtmlUtils } from '../kernel/html.ts';
import { attempt } from '../popup/attempt.ts';
import { subtreeAttached, subtreeDetached } from '../widget/subtrees.ts';
import type { ModuleConfig, ModuleViewModel } from './config.ts';

type Place = Element | DocumentFragment;

function isIterable(value: unknown): value is Iterable<Node> {
  return typeof value === 'object' && value !== null && Symbol.iterator in value;
}

function nodesOf(view: unknown): readonly Node[] {
  if (view === null || view === undefined) throw new Error("The module's View was resolved to null");
  if (typeof view === 'string') return HtmlUtils.stringToNodeArray(view);
  if (view instanceof DocumentFragment) return [...view.childNodes];
  if (isIterable(view)) return [...view];
  throw new Error(`The View (${view}) has an unsupported type`);
}

/** By what their owner handed over, so that a view is known that was shown before. */
const screens = new WeakMap<Node, Screen>();

const keyOf = (view: unknown, [first]: readonly Node[]) => (view instanceof DocumentFragment ? view : first);

/** Markup makes other nodes each time, so that nobody could ask for these again. */
const isKept = ({ view, cleanupMode }: ModuleConfig) => cleanupMode === 'none' && typeof view !== 'string';

/** A view with its view model, from when it is first shown until it is gone for good. */
export class Screen {
  readonly viewModel: (object & ModuleViewModel) | undefined;
  readonly #params: unknown;
  #isKept: boolean;
  /** Holds this view and nothing else. Which nodes that are changes with the bindings. */
  #place: Place = document.createDocumentFragment();
  #endBindings: (() => void) | undefined;
  #isConnected = false;

  private constructor(config: ModuleConfig, nodes: readonly Node[]) {
    this.viewModel = config.viewModel ?? undefined;
    this.#params = config.params;
    this.#isKept = isKept(config);
    this.#place.append(...nodes);
  }

  /** A new one, or the one that these nodes belong to. */
  static of(config: ModuleConfig, moduleId: string): Screen {
    const nodes = nodesOf(config.view);
    const key = keyOf(config.view, nodes);
    const known = key && screens.get(key);
    if (!known) {
      const screen = new Screen(config, nodes);
      if (key) screens.set(key, screen);
      return screen;
    }
    if (!known.#endBindings || known.viewModel !== (config.viewModel ?? undefined)) {
      throw new Error(`The kx-module with id '${moduleId}' cannot apply binding on a previously cleaned view.`);
    }
    known.#isKept = isKept(config);
    return known;
  }

  get nodes(): readonly ChildNode[] {
    return [...this.#place.childNodes];
  }

  moveTo(place: Place): void {
    if (place === this.#place) return;
    const { nodes } = this;
    const isAlive = this.#endBindings !== undefined;
    if (isAlive) for (const node of nodes) subtreeDetached(node);
    place.append(...nodes);
    this.#place = place;
    if (isAlive && place.isConnected) for (const node of nodes) subtreeAttached(node);
  }

  bind(): void {
    if (this.#endBindings) return;
    const { viewModel } = this;
    const context = { $data: viewModel, $module: viewModel, $params: this.#params };
    attempt('Error binding the view of a module:\n%o', () => {
      this.#endBindings = bindNodes(this.#place, context);
    });
  }

  /** Tells the view model that the view has come into the page or left it. False when it knows that. */
  connect(isConnected: boolean, view?: readonly Node[]): boolean {
    if (isConnected === this.#isConnected) return false;
    this.#isConnected = isConnected;
    this.#call(isConnected ? 'connected' : 'disconnected', view);
    return true;
  }

  completeTransition(): void {
    this.#call('transitionCompleted', this.nodes);
  }

  /** Takes the view out of the page, for good unless its owner keeps it. */
  leave(): void {
    if (!this.#isKept) {
      this.#endBindings?.();
      this.#endBindings = undefined;
    }
    this.moveTo(document.createDocumentFragment());
  }

  dispose(): void {
    if (!this.#isKept) this.#call('dispose');
  }

  /** Its owner keeps it no longer. */
  release(): void {
    this.#isKept = false;
    const isShown = !(this.#place instanceof DocumentFragment);
    if (isShown || !this.#endBindings) return;
    this.leave();
    this.dispose();
  }

  /** A fault in one screen must not keep the user from the next. */
  #call(name: keyof ModuleViewModel, ...parameters: readonly unknown[]): void {
    const { viewModel } = this;
    if (!viewModel) return;
    attempt(`Error in "${name}" of a module:\n%o`, () => invokeViewModelMethod(viewModel, name, parameters));
  }
}

/** Ends a view that was kept, or has it end when another one takes its place. */
export function releaseView({ view }: ModuleConfig): void {
  const key = keyOf(view, nodesOf(view));
  if (key) screens.get(key)?.release();
}
