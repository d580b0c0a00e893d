/** Content of a module. Create a new config each time it's shown, unless `cleanupMode` keeps the view. */
export interface ModuleConfig {
  /** HTML text, or nodes, which then belong to the module. */
  readonly view: string | DocumentFragment | Iterable<Node>;
  readonly viewModel?: (object & ModuleViewModel) | null;
  /**
   * "onDisconnect" (default) ends the view when another one replaces it. "none" keeps its nodes and view model, so that
   * they can be shown again unchanged, until `releaseView` is called.
   */
  readonly cleanupMode?: 'onDisconnect' | 'none';
  /** Available as `$params` in the view. */
  readonly params?: unknown;
}

/**
 * Optional callbacks of a view model. `view` contains the nodes of the view. It's undefined when the module itself
 * enters or leaves the page.
 */
export interface ModuleViewModel {
  /** Called when the view is in the page. The first time, its bindings aren't applied yet. */
  connected?(view?: readonly Node[]): void;
  disconnected?(view?: readonly Node[]): void;
  /** Called when the animation has ended, or immediately without one. */
  transitionCompleted?(view?: readonly Node[]): void;
  /** Called when the view has been removed for good. */
  dispose?(): void;
}
