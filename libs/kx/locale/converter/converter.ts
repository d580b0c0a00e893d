/**
 * Members of a converter that form controls use. An object with only one of `format` and `parse` is a converter, too.
 */
export interface ConverterLike<Value = unknown> {
  format?(value: Value): string | null | undefined;
  /** Throws a `ConverterError` if the text can't be read. */
  parse?(text: string): Value | null | undefined;
  getHint?(): string | null | undefined;
  getOptions?(): object;
  resolvedOptions?(): object;
}

/** Converts between a value and the text that the user reads and types. */
export abstract class Converter<Value = unknown, Options extends object = object> implements ConverterLike<Value> {
  readonly #options: Options | undefined;

  constructor(options?: Options) {
    this.#options = options;
  }

  abstract format(value: Value): string | null;
  abstract parse(text: string): Value | null;

  /** Returns a hint that helps the user to type a text that can be read. */
  getHint(): string | null {
    return null;
  }

  /** Returns the options that were passed to the constructor. */
  getOptions(): Partial<Options> {
    return this.#options ?? {};
  }

  /** Returns the options in effect. Converters that add defaults override this. */
  resolvedOptions(): object {
    return { ...this.getOptions() };
  }
}
