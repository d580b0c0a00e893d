/** Milliseconds after which a search service knows about a change to a record. */
export const indexLag = 60_000;

/** A record that was created on this device and has reached the server. */
export interface NewRecord {
  readonly objectType: string;
  readonly primaryKey: string;
  readonly savedAt: number;
}
