import { bindNodes } from '../binding/compileView.ts';
import { invokeViewModelMethod } from '../composite/viewModel.ts';
import { HtmlUtils } from '../kernel/html.ts';
import { attempt } from '../popup/attempt.ts';
import { subtreeAttached, subtreeDetached } from '../widget/subtrees.ts';
import type { ModuleConfig, ModuleViewModel } from './config.ts';

type ViewParent = Element | DocumentFragment;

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

/** Screens by the fragment or the first node of their config, to recognize a view that was shown before. */
const screens = new WeakMap<Node, Screen>();

const keyOf = (view: unknown, [first]: readonly Node[]) => (view instanceof DocumentFragment ? view : first);

/** HTML text creates new nodes each time, so the old ones could never be shown again. */
const isKept = ({ view, cleanupMode }: ModuleConfig) => cleanupMode === 'none' && typeof view !== 'string';

/** A view with its view model, from the first time it's shown until it's disposed. */
export class Screen {
  readonly viewModel: (object & ModuleViewModel) | undefined;
  readonly #params: unknown;
  #isKept: boolean;
  /** Contains only the nodes of this view. Bindings can add and remove nodes. */
  #parent: ViewParent = document.createDocumentFragment();
  #endBindings: (() => void) | undefined;
  #isConnected = false;

  private constructor(config: ModuleConfig, nodes: readonly Node[]) {
    this.viewModel = config.viewModel ?? undefined;
    this.#params = config.params;
    this.#isKept = isKept(config);
    this.#parent.append(...nodes);
  }

  /** Returns the screen that the nodes belong to, or a new one. */
  static of(config: ModuleConfig, moduleId: string): Screen {
    const nodes = nodesOf(config.view);
    const key = keyOf(config.view, nodes);
    const existing = key && screens.get(key);
    if (!existing) {
      const screen = new Screen(config, nodes);
      if (key) screens.set(key, screen);
      return screen;
    }
    if (!existing.#endBindings || existing.viewModel !== (config.viewModel ?? undefined)) {
      throw new Error(`The kx-module with id '${moduleId}' cannot apply binding on a previously cleaned view.`);
    }
    existing.#isKept = isKept(config);
    return existing;
  }

  get nodes(): readonly ChildNode[] {
    return [...this.#parent.childNodes];
  }

  moveTo(parent: ViewParent): void {
    if (parent === this.#parent) return;
    const { nodes } = this;
    const isBound = this.#endBindings !== undefined;
    if (isBound) for (const node of nodes) subtreeDetached(node);
    parent.append(...nodes);
    this.#parent = parent;
    if (isBound && parent.isConnected) for (const node of nodes) subtreeAttached(node);
  }

  bind(): void {
    if (this.#endBindings) return;
    const { viewModel } = this;
    const context = { $data: viewModel, $module: viewModel, $params: this.#params };
    attempt('Failed to bind the view of a module:\n%o', () => {
      this.#endBindings = bindNodes(this.#parent, context);
    });
  }

  /** Notifies the view model that the view was inserted or removed. Returns false if it was notified before. */
  connect(isConnected: boolean, view?: readonly Node[]): boolean {
    if (isConnected === this.#isConnected) return false;
    this.#isConnected = isConnected;
    this.#call(isConnected ? 'connected' : 'disconnected', view);
    return true;
  }

  completeTransition(): void {
    this.#call('transitionCompleted', this.nodes);
  }

  /** Removes the view from the page, and ends its bindings unless the owner keeps the view. */
  leave(): void {
    if (!this.#isKept) {
      const { activeElement } = document;
      // Fields commit unfinished input when they lose the focus.
      if (activeElement instanceof HTMLElement && this.nodes.some((node) => node.contains(activeElement)))
        activeElement.blur();
      this.#endBindings?.();
      this.#endBindings = undefined;
    }
    this.moveTo(document.createDocumentFragment());
  }

  dispose(): void {
    if (!this.#isKept) this.#call('dispose');
  }

  /** Called when the owner no longer keeps the view. */
  release(): void {
    this.#isKept = false;
    const isShown = !(this.#parent instanceof DocumentFragment);
    if (isShown || !this.#endBindings) return;
    this.leave();
    this.dispose();
  }

  /** Logs errors instead of throwing them: a faulty screen must not block the next one. */
  #call(name: keyof ModuleViewModel, ...parameters: readonly unknown[]): void {
    const { viewModel } = this;
    if (!viewModel) return;
    attempt(`Error in "${name}" of a module:\n%o`, () => invokeViewModelMethod(viewModel, name, parameters));
  }
}

/** Ends a view that was kept. If it's still shown, it ends when another one replaces it. */
export function releaseView({ view }: ModuleConfig): void {
  const key = keyOf(view, nodesOf(view));
  if (key) screens.get(key)?.release();
}
