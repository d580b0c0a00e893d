import type { BindingProvider } from '../elements/bindingProvider.ts';
import { getElementState } from '../elements/registry.ts';
import { Deferred } from '../kernel/deferred.ts';
import { getGlobalChangeQueue } from './changeQueue.ts';
import { cleanNode, contextFor, extendBindingContext } from './context.ts';
import type { BindingContext } from './expression/index.ts';

/** Binding inside an element that the element may have to wait for. */
interface ChildRecord {
  /** Whether the binding is on a direct child of the element. */
  readonly immediate: boolean;
  readonly promiseCallback: Promise<void>;
}

const childrenKey = Symbol('bound children');

interface WithChildren {
  [childrenKey]?: ChildRecord[];
}

/** Binds pages and views to their models. Elements receive the provider when their own bindings are applied. */
export class DataBindingProvider implements BindingProvider {
  static readonly #instance = new DataBindingProvider();

  static getInstance(): DataBindingProvider {
    return DataBindingProvider.#instance;
  }

  /** Makes the element wait for a binding inside it. Returns a function that ends the wait. */
  __RegisterBindingAppliedPromiseForChildren(
    element: (Element & WithChildren) | undefined,
    immediate: boolean,
  ): (() => void) | undefined {
    if (!element) return undefined;
    const applied = new Deferred<void>();
    element[childrenKey] ??= [];
    element[childrenKey].push({ immediate, promiseCallback: applied.promise });
    return () => applied.resolve();
  }

  /**
   * Notifies the element that its bindings are applied, as soon as the inner bindings that it waits for are applied.
   */
  __NotifyBindingsApplied(element: Element & WithChildren): void {
    const state = getElementState(element);
    if (!state) return;
    const option = state.getTrackChildrenOption();
    const children = element[childrenKey] ?? [];
    if (option === 'none' || children.length === 0) {
      state.resolveBindingProvider(this);
      return;
    }
    delete element[childrenKey];
    const awaited = children.filter(({ immediate }) => immediate || option === 'nearestCustomElement');
    void Promise.all(awaited.map(({ promiseCallback }) => promiseCallback)).then(() =>
      this.__NotifyBindingsApplied(element),
    );
  }

  __NotifyBindingsDisposed(element: Element): void {
    getElementState(element)?.disposeBindingProvider();
  }

  __GetThrottlePromise(): Promise<void> {
    return getGlobalChangeQueue().getThrottlePromise();
  }

  __ExtendBindingContext(context: BindingContext, entries: Readonly<Record<string, unknown>>): BindingContext {
    return extendBindingContext(context, entries);
  }

  __ContextFor(node: Node): BindingContext | undefined {
    return contextFor(node);
  }

  __CleanNode(node: Node): void {
    cleanNode(node);
  }
}
