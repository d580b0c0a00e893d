/*
 * Measures a value as text and compares its length with two optional limits. Errors and hints are
 * built by the shared limit functions from the same pair of limits, so both show the same numbers.
 */
import { type CountBy, calcLength } from 'vdom-components/utils';
import { type LimitTexts, limitError, limitHint } from './limits.ts';
import { Validator } from './validator.ts';

export interface LengthValidatorOptions extends LimitTexts<'tooShort', 'tooLong'> {
  readonly min?: number | null;
  readonly max?: number | null;
  readonly countBy?: CountBy;
}

/** Rejects texts that are too short or too long. A missing text is valid. */
export class LengthValidator extends Validator {
  readonly #options: LengthValidatorOptions;

  constructor(options: LengthValidatorOptions = {}) {
    super();
    this.#options = options;
  }

  override validate(value: unknown): void {
    // Other types are measured by their text, so the number 12345 has length 5.
    const text = String(value ?? '');
    if (text === '') return;
    const { min, max, countBy = 'codePoint' } = this.#options;
    const length = calcLength(text, countBy);
    // A missing `max` is replaced by the length itself, which can't exceed itself. With a `min` of
    // 3, "ab" has length 2 and is "tooShort".
    const violation = length < (min ?? 0) ? 'tooShort' : length > (max ?? length) ? 'tooLong' : undefined;
    if (violation) throw limitError('length', this.#options, violation, { ...this.#limits(), value: text });
  }

  override getHint(): string | null {
    return limitHint('length', this.#options, this.#limits());
  }

  #limits() {
    const { min, max } = this.#options;
    return { min: min?.toString(), max: max?.toString() };
  }
}
