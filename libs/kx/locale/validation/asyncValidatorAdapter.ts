/*
 * Puts a promise-based front before a validator whose class is loaded on demand. Validation and
 * hint both go through one private loader, which asks the subclass for the class and creates a
 * single instance with the stored options. A rejected validation reaches the caller as a rejected
 * promise.
 */
import type { AsyncValidator, ValidatorLike } from './validator.ts';

export type ValidatorClass<Value, Options> = new (options: Options) => ValidatorLike<Value>;

/** Loads a validator when it's first needed, then validates with it. */
export abstract class AsyncValidatorAdapter<Value, Options extends object> implements AsyncValidator<Value> {
  readonly #options: Options;
  #validator: Promise<ValidatorLike<Value>> | undefined;

  constructor(options: Options) {
    this.#options = options;
  }

  async validate(value: Value): Promise<null> {
    const validator = await this.#load();
    await validator.validate(value);
    return null;
  }

  get hint(): Promise<string | null | undefined> {
    return this._GetHint();
  }

  async _GetHint(): Promise<string | null | undefined> {
    const validator = await this.#load();
    return validator.getHint?.();
  }

  protected abstract _InitLoadingPromise(): Promise<ValidatorClass<Value, Options>>;

  #load(): Promise<ValidatorLike<Value>> {
    // The promise itself is stored, not its result, so calls that arrive during loading share one
    // instance.
    this.#validator ??= this._InitLoadingPromise().then(
      (Validator) => new Validator(this.#options),
      (error) => {
        // The next validation tries to load it again.
        this.#validator = undefined;
        // Without this, the waiting calls would go on with undefined as their validator.
        throw error;
      },
    );
    return this.#validator;
  }
}
