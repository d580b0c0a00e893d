/** What form controls ask of a validator. */
export interface ValidatorLike<Value = unknown> {
  /**
   * Throws for a value that is not valid, as a rule a `ValidatorError`, whose message the user reads; or returns a promise
   * that rejects with it. Any other result means nothing.
   */
  validate(value: Value): unknown;
  getHint?(): string | null | undefined;
}

/** A check that takes its time, such as one that asks a server. */
export interface AsyncValidator<Value = unknown> {
  validate(value: Value): Promise<unknown>;
  readonly hint?: Promise<string | null | undefined>;
}

export abstract class Validator<Value = unknown> implements ValidatorLike<Value> {
  abstract validate(value: Value): unknown;

  /** What tells the user beforehand which values are valid. */
  getHint(): string | null {
    return null;
  }
}
