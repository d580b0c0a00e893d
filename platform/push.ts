/** What a server sent, as it sent it. */
export interface PushMessage {
  readonly title?: string;
  readonly body?: string;
  readonly data: unknown;
}

export interface PushEvents {
  /** A message came while the app runs. */
  readonly received: PushMessage;
  /** The user tapped a message. */
  readonly tapped: { readonly notification: PushMessage };
}

/** Messages that reach the phone while the app sleeps. */
export interface Push {
  /** Returns the token by which a server reaches this installation. */
  register(): Promise<string>;
  /** Returns the function that ends the subscription. */
  on<Name extends keyof PushEvents>(name: Name, listener: (event: PushEvents[Name]) => void): () => void;
}
