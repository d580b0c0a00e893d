import { Config } from '../../kernel/l10n/config.ts';
import { getConverterInstance } from '../converter/converterUtils.ts';
import { languageTag } from '../data/languageTag.ts';
import { type LimitTexts, limitError, limitHint } from './limits.ts';
import { Validator } from './validator.ts';

export interface NumberRangeValidatorOptions extends LimitTexts {
  readonly min?: number | null;
  readonly max?: number | null;
  /** Writes the limits as the field writes its value: a converter, or what describes one. */
  readonly converter?: unknown;
}

/** Refuses a number outside its limits, and a text that is no number. A missing value passes. */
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
    // Written so that what is no number fails too.
    const isBelow = typeof min === 'number' && !(number >= min);
    const isAbove = typeof max === 'number' && !(number <= max);
    if (!isBelow && !isAbove) return;
    const when = isBelow ? 'rangeUnderflow' : 'rangeOverflow';
    throw limitError('range.number', this.#options, when, { ...this.#limits(), value: String(value) });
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
