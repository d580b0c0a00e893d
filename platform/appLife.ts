import { listen } from './listen.ts';

export interface AppLifeEvents {
  /** The app moved to the foreground or the background. */
  readonly activeChange: { readonly active: boolean };
  /** The user opened a URL that belongs to the app. Never fires in browsers, which reload the page instead. */
  readonly urlOpen: { readonly url: string };
  /**
   * The user pressed the hardware's back button, or used the gesture that replaces it. Never fires in browsers: their
   * back button changes the page's history, which the app follows.
   */
  readonly back: { readonly canGoBack: boolean };
}

export interface AppLife {
  readonly active: boolean;
  /** Returns the function that ends the subscription. */
  on<Name extends keyof AppLifeEvents>(name: Name, listener: (event: AppLifeEvents[Name]) => void): () => void;
  /**
   * Moves the app to the background, as phones do on "back" if the app doesn't handle it. Does nothing in browsers,
   * since a page can't leave its browser.
   */
  leave(): void;
}

type Subscribers = {
  readonly [Name in keyof AppLifeEvents]: (listener: (event: AppLifeEvents[Name]) => void) => () => void;
};

export class BrowserAppLife implements AppLife {
  readonly #subscribe: Subscribers = {
    activeChange: (listener) => listen(document, 'visibilitychange', () => listener({ active: this.active })),
    urlOpen: () => () => {},
    back: () => () => {},
  };

  get active(): boolean {
    return document.visibilityState === 'visible';
  }

  on<Name extends keyof AppLifeEvents>(name: Name, listener: (event: AppLifeEvents[Name]) => void): () => void {
    return this.#subscribe[name](listener);
  }

  leave(): void {}
}
