/**
 * Something that the workbench shows. A file `dev/<area>/<name>.ts` that exports a `piece` stands in its list at once,
 * and opens at `/dev/#<area>/<name>`.
 */
export interface Piece {
  readonly title: string;
  /** It is shown only once another piece has started the core. */
  readonly needsCore?: true;
  /** It binds its elements, which wait for that. Those of other pieces come alive at once. */
  readonly isBound?: true;
  /**
   * Fills the empty host, and may return what ends its listeners, timers and subscriptions. Where the samples take time to
   * make, a promise does.
   */
  render(host: HTMLElement): undefined | (() => void) | Promise<void> | Promise<() => void>;
}
