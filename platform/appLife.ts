export interface AppLifeEvents {
  /** The app came to the front, or went to the back. */
  readonly activeChange: { readonly active: boolean };
  /** Somebody opened an address that belongs to the app. */
  readonly urlOpen: { readonly url: string };
  /** The hardware's back button, or the gesture that stands for it. */
  readonly back: { readonly canGoBack: boolean };
}

export interface AppLife {
  readonly active: boolean;
  /** Returns the function that ends the subscription. */
  on<Name extends keyof AppLifeEvents>(name: Name, listener: (event: AppLifeEvents[Name]) => void): () => void;
}
