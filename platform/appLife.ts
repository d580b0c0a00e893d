import { listen } from './listen.ts';

export interface AppLifeEvents {
  /** The app came to the front, or went to the back. */
  readonly activeChange: { readonly active: boolean };
  /** Somebody opened an address that belongs to the app. Browsers reload the page for that and never report it. */
  readonly urlOpen: { readonly url: string };
  /**
   * The hardware's back button, or the gesture that stands for it. Browsers never tell it: theirs goes back in the
   * page's history, which the code that writes the history hears by itself.
   */
  readonly back: { readonly canGoBack: boolean };
}

export interface AppLife {
  readonly active: boolean;
  /** Returns the function that ends the subscription. */
  on<Name extends keyof AppLifeEvents>(name: Name, listener: (event: AppLifeEvents[Name]) => void): () => void;
  /**
   * Puts the app to the back, as phones do by themselves when nobody listens to their back button. No page can leave its
   * browser, so nothing happens there.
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
