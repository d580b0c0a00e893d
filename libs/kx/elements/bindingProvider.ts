/** Source of an element's bindings: none, the virtual-DOM renderer, or expressions with a view model. */
export type BindingProviderType = 'none' | 'vdom' | 'databinding';

/** Interface of the data-binding provider for elements. They receive it when their bindings are applied. */
export interface BindingProvider {
  /** Ends all bindings of a node and of everything inside it. */
  __CleanNode(node: Node): void;
  /** Resolves when all queued property changes are delivered. */
  __GetThrottlePromise(): Promise<void>;
}
