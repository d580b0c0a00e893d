import type { TrialCollection, TrialResource } from './trialKinds.ts';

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

/** A text, or the record that is named in the place of one. */
export type Meant = string | ExpectedRecord;

/** A note, a file or a person of a record. Undefined for a deleted one. */
export class ExpectedItem extends Expected<Meant | undefined> {
  constructor(readonly collection: TrialCollection) {
    super(undefined);
  }
}

/** A record as the salesperson means it to be. */
export class ExpectedRecord {
  /** By attribute. */
  readonly fields = new Map<string, Expected<Meant>>();
  /** By `ConflictId`. */
  readonly items = new Map<string, ExpectedItem>();
  readonly isFavorite = new Expected(false);
  readonly isThere: Expected<boolean>;
  /** All that the user ever saw saved in it. */
  readonly confirmedTexts = new Set<unknown>();

  constructor(
    readonly resource: TrialResource,
    /** By what the server's record is found. */
    readonly identity: { readonly name: 'key' | 'ConflictId'; readonly value: string },
  ) {
    this.isThere = new Expected(identity.name === 'key');
  }

  expectDeletion(isCertain: boolean): void {
    this.isThere.write(false, isCertain);
    this.isFavorite.isBeforeDeletion = true;
    for (const place of [...this.fields.values(), ...this.items.values()]) place.isBeforeDeletion = true;
  }

  expectField(name: string, value: Meant, isCertain: boolean): void {
    if (isCertain) this.confirmedTexts.add(value);
    const known = this.fields.get(name);
    if (known) known.write(value, isCertain);
    // Else what stood there before this day may stay as well.
    else if (isCertain) this.fields.set(name, new Expected(value));
  }

  expectItem(collection: TrialCollection, id: string, value: Meant | undefined, isCertain: boolean): void {
    if (isCertain) this.confirmedTexts.add(value);
    const item = this.items.get(id) ?? new ExpectedItem(collection);
    item.write(value, isCertain);
    this.items.set(id, item);
  }
}
