/** A page as far as the app may look into it. */
export interface ReachedPage {
  readonly address: URL;
  readonly text: string;
}

/** Shows pages of others in a window of their own, where the user signs in without the app looking on. */
export interface SignInPages {
  /** The address that leads back to the app, if the wanted one can't: browsers know no schemes of apps. */
  returnAddress(wanted: string): string;
  /** Begins at `url` and ends on the page that is the goal. Rejects as "cancelled" when the user closes the window. */
  visit(url: string, isGoal: (address: URL) => boolean): Promise<ReachedPage>;
}
