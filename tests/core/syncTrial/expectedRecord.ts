/** What may stand in a place at the end: what the user saw saved there last, and what was being saved when the phone died. */
export class Expected<T> {
  #allowed: readonly [T, ...T[]];

  constructor(value: T) {
    this.#allowed = [value];
  }

  /** The last thing that the user saw saved. */
  get value(): T {
    return this.#allowed[0];
  }

  get all(): readonly T[] {
    return this.#allowed;
  }

  write(value: T, isCertain: boolean): void {
    this.#allowed = isCertain ? [value] : [...this.#allowed, value];
  }
}

/** A record as the salesperson means it to be. */
export class ExpectedRecord {
  /** By attribute. A record in the place of a text is meant by its key. */
  readonly fields = new Map<string, Expected<string | ExpectedRecord>>();
  /** By `ConflictId`, the texts of notes; nothing for a deleted one. */
  readonly notes = new Map<string, Expected<string | undefined>>();
  readonly isThere: Expected<boolean>;

  constructor(
    readonly resource: string,
    /** By what the server's record is found. */
    readonly identity: { readonly name: 'PartyId' | 'ConflictId'; readonly value: string },
  ) {
    this.isThere = new Expected(identity.name === 'PartyId');
  }

  expectField(name: string, value: string | ExpectedRecord, isCertain: boolean): void {
    const known = this.fields.get(name);
    if (known) known.write(value, isCertain);
    // Else what stood there before this day may stay as well.
    else if (isCertain) this.fields.set(name, new Expected(value));
  }

  expectNote(id: string, text: string | undefined, isCertain: boolean): void {
    const known = this.notes.get(id) ?? new Expected<string | undefined>(undefined);
    known.write(text, isCertain);
    this.notes.set(id, known);
  }
}
