/** A file, or the text of a note. An app may name it by a path, by a content URI, or by both. */
export interface SharedItem {
  readonly name?: string;
  readonly path?: string;
  readonly uri?: string;
  /** Where it comes from: "notes" for a note. */
  readonly from?: string;
}

export interface IncomingShare {
  /** "SEND" for what the user wants to put into this app. */
  readonly action: string;
  readonly groups: readonly (readonly SharedItem[])[];
}

/** What the user shares from another app with this one. */
export interface IncomingShares {
  /** Tells of all from now on, and of the one that has started the app. Returns the function that ends the subscription. */
  on(listener: (share: IncomingShare) => void): () => void;
}
