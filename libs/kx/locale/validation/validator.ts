/** Members of a validator that form controls use. */
export interface ValidatorLike<Value = unknown> {
  /**
   * Throws if the value isn't valid, usually a `ValidatorError` with a message for the user. Can also return a promise
   * that rejects with it. Other results are ignored.
   */
  validate(value: Value): unknown;
  getHint?(): string | null | undefined;
}

/** A validation that takes time, for example because it asks a server. */
export interface AsyncValidator<Value = unknown> {
  validate(value: Value): Promise<unknown>;
  readonly hint?: Promise<string | null | undefined>;
}

export abstract class Validator<Value = unknown> implements ValidatorLike<Value> {
  abstract validate(value: Value): unknown;

  /** Returns a hint that tells the user in advance which values are valid. */
  getHint(): string | null {
    return null;
  }
}
