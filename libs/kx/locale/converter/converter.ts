/** What form controls ask of a converter. An object that has only one of `format` and `parse` counts as one too. */
export interface ConverterLike<Value = unknown> {
  format?(value: Value): string | null | undefined;
  /** Throws a `ConverterError` for a text that it cannot read. */
  parse?(text: string): Value | null | undefined;
  getHint?(): string | null | undefined;
  getOptions?(): object;
  resolvedOptions?(): object;
}

/** Between a value and the text that the user reads and writes. */
export abstract class Converter<Value = unknown, Options extends object = object> implements ConverterLike<Value> {
  readonly #options: Options | undefined;

  constructor(options?: Options) {
    this.#options = options;
  }

  abstract format(value: Value): string | null;
  abstract parse(text: string): Value | null;

  /** What helps the user to write a text that can be read. */
  getHint(): string | null {
    return null;
  }

  /** As given when the converter was made. */
  getOptions(): Partial<Options> {
    return this.#options ?? {};
  }

  /** The options in force. Converters that fill in what was left out override this. */
  resolvedOptions(): object {
    return { ...this.getOptions() };
  }
}
