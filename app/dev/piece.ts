/**
 * Something that the workbench shows. A file `dev/<area>/<name>.ts` that exports a `piece` stands in its list at once,
 * and opens at `/dev/#<area>/<name>`.
 */
export interface Piece {
  readonly title: string;
  /** Fills the empty host. May return what ends its listeners, timers and subscriptions. */
  render(host: HTMLElement): undefined | (() => void);
}
