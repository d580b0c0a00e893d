import { Config } from '../../kernel/l10n/config.ts';
import { getConverterInstance } from '../converter/converterUtils.ts';
import { languageTag } from '../data/languageTag.ts';
import { type LimitTexts, limitError, limitHint } from './limits.ts';
import { Validator } from './validator.ts';

export interface NumberRangeValidatorOptions extends LimitTexts {
  readonly min?: number | null;
  readonly max?: number | null;
  /** Formats the limits like the value of the field. Either a converter, or an object that describes one. */
  readonly converter?: unknown;
}

/** Rejects numbers outside the limits, and texts that aren't numbers. A missing value is valid. */
export class NumberRangeValidator extends Validator {
  readonly #options: NumberRangeValidatorOptions;

  constructor(options: NumberRangeValidatorOptions = {}) {
    super();
    this.#options = options;
  }

  override validate(value: unknown): void {
    if ((value ?? '') === '') return;
    const { min, max } = this.#options;
    const number = Number(value);
    // The comparisons are negated, so that NaN is rejected, too.
    const isBelow = typeof min === 'number' && !(number >= min);
    const isAbove = typeof max === 'number' && !(number <= max);
    if (!isBelow && !isAbove) return;
    const violation = isBelow ? 'rangeUnderflow' : 'rangeOverflow';
    throw limitError('range.number', this.#options, violation, { ...this.#limits(), value: String(value) });
  }

  override getHint(): string | null {
    return limitHint('range.number', this.#options, this.#limits());
  }

  #limits() {
    const converter = getConverterInstance(this.#options.converter);
    const plain = new Intl.NumberFormat(languageTag(Config.getLocale()));
    const textOf = (limit: number | null | undefined) =>
      limit === null || limit === undefined ? undefined : (converter?.format?.(limit) ?? plain.format(limit));
    return { min: textOf(this.#options.min), max: textOf(this.#options.max) };
  }
}
