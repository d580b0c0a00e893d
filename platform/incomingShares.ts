/** A file, or the text of a note. The other app may provide a path, a content URI, or both. */
export interface SharedItem {
  readonly name?: string;
  readonly path?: string;
  readonly uri?: string;
  /** Source of the item. "notes" for a note. */
  readonly from?: string;
}

export interface IncomingShare {
  /** "SEND" if the user wants to add content to this app. */
  readonly action: string;
  /** The shared items. The app doesn't distinguish the groups. */
  readonly groups: readonly (readonly SharedItem[])[];
}

/** Content that the user shares with this app from other apps. */
export interface IncomingShares {
  /**
   * Calls the listener for all future shares, and for the one that started the app. Returns the function that ends the
   * subscription.
   */
  on(listener: (share: IncomingShare) => void): () => void;
}
