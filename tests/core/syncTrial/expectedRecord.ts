import type { TrialCollection, TrialResource } from './trialKinds.ts';

/**
 * Acceptable values at the end: the last one that the user saw as saved, and those that were being saved when the phone
 * died.
 */
export class Expected<T> {
  /** True if the user deleted the record after writing this, or tried to. A deletion also removes pending edits. */
  isBeforeDeletion = false;
  /** True after the user has discarded a pending change. The server may have any earlier value then. */
  isUnknown = false;
  #allowed: readonly [T, ...T[]];

  constructor(value: T) {
    this.#allowed = [value];
  }

  /** The last value that the user saw as saved. */
  get value(): T {
    return this.#allowed[0];
  }

  get all(): readonly T[] {
    return this.#allowed;
  }

  write(value: T, isCertain: boolean): void {
    this.#allowed = isCertain ? [value] : [...this.#allowed, value];
    if (!isCertain) return;
    this.isBeforeDeletion = false;
    this.isUnknown = false;
  }
}

/** A text, or a record that an attribute refers to. */
export type ExpectedValue = string | ExpectedRecord;

/** The expected state of a note, a file or a contact in a record. Undefined if it was deleted. */
export class ExpectedItem extends Expected<ExpectedValue | undefined> {
  constructor(
    readonly collection: TrialCollection,
    /** The value of an item that somebody else has created. */
    readonly original?: ExpectedValue,
  ) {
    super(original);
  }
}

/** The salesperson's expectations of a record. */
export class ExpectedRecord {
  /** By attribute name. */
  readonly fields = new Map<string, Expected<ExpectedValue>>();
  /** Child items by `ConflictId`. */
  readonly items = new Map<string, ExpectedItem>();
  readonly isFavorite = new Expected(false);
  readonly isThere: Expected<boolean>;
  /** All values that the user ever saw as saved in the record. */
  readonly confirmedTexts = new Set<unknown>();

  constructor(
    readonly resource: TrialResource,
    /** Identifies the record on the server. */
    readonly identity: { readonly name: 'key' | 'ConflictId'; readonly value: string },
  ) {
    this.isThere = new Expected(identity.name === 'key');
  }

  expectDeletion(isCertain: boolean): void {
    this.isThere.write(false, isCertain);
    this.isFavorite.isBeforeDeletion = true;
    for (const expected of [...this.fields.values(), ...this.items.values()]) expected.isBeforeDeletion = true;
  }

  /** Call this when the user has discarded a pending change of the record. */
  expectDiscard(exists: boolean): void {
    this.isThere.write(exists, true);
    for (const expected of [this.isThere, this.isFavorite, ...this.fields.values(), ...this.items.values()]) {
      expected.isUnknown = true;
    }
  }

  expectField(name: string, value: ExpectedValue, isCertain: boolean): void {
    if (isCertain) this.confirmedTexts.add(value);
    const known = this.fields.get(name);
    if (known) known.write(value, isCertain);
    // Otherwise the value from before the trial is also acceptable, so there is nothing to expect.
    else if (isCertain) this.fields.set(name, new Expected(value));
  }

  expectItem(
    collection: TrialCollection,
    id: string,
    value: ExpectedValue | undefined,
    isCertain: boolean,
    original?: ExpectedValue,
  ): void {
    if (isCertain) this.confirmedTexts.add(value);
    const item = this.items.get(id) ?? new ExpectedItem(collection, original);
    item.write(value, isCertain);
    this.items.set(id, item);
  }
}
