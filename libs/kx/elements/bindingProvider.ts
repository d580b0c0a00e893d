/** Who binds an element and its children: nobody, the virtual-DOM renderer, or expressions against a view model. */
export type BindingProviderType = 'none' | 'vdom' | 'databinding';

/** The data-binding provider as the elements see it. They get it when their bindings were applied. */
export interface BindingProvider {
  /** Ends all bindings of a node and of what it holds. */
  __CleanNode(node: Node): void;
  /** Settles once the property changes that wait for delivery were delivered. */
  __GetThrottlePromise(): Promise<void>;
}
