/** What a module shows. Its owner makes a new one for each showing, unless it keeps the view. */
export interface ModuleConfig {
  /** Markup, or nodes, which then belong to the module. */
  readonly view: string | DocumentFragment | Iterable<Node>;
  readonly viewModel?: (object & ModuleViewModel) | null;
  /**
   * With "onDisconnect" all ends when another view comes. With "none" the owner keeps nodes and view model: both can be
   * shown again as they were, until `releaseView` ends them.
   */
  readonly cleanupMode?: 'onDisconnect' | 'none';
  /** `$params` in the view. */
  readonly params?: unknown;
}

/** What a module tells the view model, all of it optional. It hands over the nodes of the view when that comes or goes. */
export interface ModuleViewModel {
  /** The view stands in the page. The first time, this comes before its bindings. */
  connected?(view?: readonly Node[]): void;
  disconnected?(view?: readonly Node[]): void;
  /** Nothing moves any more. */
  transitionCompleted?(view?: readonly Node[]): void;
  /** The view is gone for good. */
  dispose?(): void;
}
