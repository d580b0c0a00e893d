/** What may stand in a place at the end: what the user saw saved there last, and what was being saved when the phone died. */
export class Expected<T> {
  /** The user deleted the record after writing this, or tried to: a deletion takes along the edits that still wait. */
  isBeforeDeletion = false;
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
    if (isCertain) this.isBeforeDeletion = false;
  }
}

/** A record as the salesperson means it to be. */
export class ExpectedRecord {
  /** By attribute. A record in the place of a text is meant by its key. */
  readonly fields = new Map<string, Expected<string | ExpectedRecord>>();
  /** By `ConflictId`, the texts of notes. Undefined for a deleted one. */
  readonly notes = new Map<string, Expected<string | undefined>>();
  /** By `ConflictId`, the texts of attached files, which are their names too. */
  readonly files = new Map<string, Expected<string | undefined>>();
  readonly isFavorite = new Expected(false);
  readonly isThere: Expected<boolean>;
  /** All that the user ever saw saved in it. */
  readonly confirmedTexts = new Set<unknown>();

  constructor(
    readonly resource: string,
    /** By what the server's record is found. */
    readonly identity: { readonly name: 'PartyId' | 'ConflictId'; readonly value: string },
  ) {
    this.isThere = new Expected(identity.name === 'PartyId');
  }

  expectDeletion(isCertain: boolean): void {
    this.isThere.write(false, isCertain);
    this.isFavorite.isBeforeDeletion = true;
    for (const place of [...this.fields.values(), ...this.notes.values(), ...this.files.values()])
      place.isBeforeDeletion = true;
  }

  expectField(name: string, value: string | ExpectedRecord, isCertain: boolean): void {
    if (isCertain) this.confirmedTexts.add(value);
    const known = this.fields.get(name);
    if (known) known.write(value, isCertain);
    // Else what stood there before this day may stay as well.
    else if (isCertain) this.fields.set(name, new Expected(value));
  }

  expectFile(id: string, text: string, isCertain: boolean): void {
    const file = new Expected<string | undefined>(undefined);
    file.write(text, isCertain);
    this.files.set(id, file);
  }

  expectNote(id: string, text: string | undefined, isCertain: boolean): void {
    if (isCertain) this.confirmedTexts.add(text);
    const known = this.notes.get(id) ?? new Expected<string | undefined>(undefined);
    known.write(text, isCertain);
    this.notes.set(id, known);
  }
}
