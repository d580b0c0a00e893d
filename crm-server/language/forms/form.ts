/** Phrases by the intent that they express. The first phrase that matches a whole sentence counts. */
export type Forms = Readonly<Record<string, readonly string[]>>;
