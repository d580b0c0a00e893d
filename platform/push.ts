/** A message as the server sent it. */
export interface PushMessage {
  readonly title?: string;
  readonly body?: string;
  readonly data: unknown;
}

export interface PushEvents {
  /** A message arrived while the app was running. */
  readonly received: PushMessage;
  /** The user tapped a message. */
  readonly tapped: { readonly notification: PushMessage };
}

/** Messages that reach the phone even when the app isn't running. */
export interface Push {
  /** Returns the token that servers need to reach this installation. */
  register(): Promise<string>;
  /** Returns the function that ends the subscription. */
  on<Name extends keyof PushEvents>(name: Name, listener: (event: PushEvents[Name]) => void): () => void;
}
