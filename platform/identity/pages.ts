/** A page, as far as the app can read it. */
export interface ReachedPage {
  readonly address: URL;
  readonly text: string;
}

/** Shows pages of other sites in their own window, where the user can sign in without the app seeing it. */
export interface SignInPages {
  /**
   * Returns the URL that leads back to the app. In browsers, this isn't `appUrl`, since they can't open the URL scheme
   * of an app.
   */
  getRedirectUrl(appUrl: string): string;
  /**
   * Opens `url`, and resolves when the user reaches a page that `isDestination` accepts. Rejects with "cancelled" if
   * the user closes the window.
   */
  visit(url: string, isDestination: (address: URL) => boolean): Promise<ReachedPage>;
}
