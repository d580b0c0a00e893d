/**
 * A sample that the workbench shows. A file `dev/<area>/<name>.ts` that exports a `piece` is listed automatically, and
 * opens at `/dev/#<area>/<name>`.
 */
export interface Piece {
  readonly title: string;
  /** Set this if the piece only works after another piece has started the core. */
  readonly needsCore?: true;
  /** Set this if the piece applies bindings to its elements. Elements of other pieces don't wait for bindings. */
  readonly isBound?: true;
  /**
   * Fills the empty host. Can return a function that removes listeners, timers and subscriptions. Asynchronous pieces
   * return a promise.
   */
  render(host: HTMLElement): undefined | (() => void) | Promise<void> | Promise<() => void>;
}
