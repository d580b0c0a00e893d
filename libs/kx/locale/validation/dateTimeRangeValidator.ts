import type { ConverterLike } from '../converter/converter.ts';
import { getConverterInstance } from '../converter/converterUtils.ts';
import { _compareISODates, _minMaxIsoString, _verifyValueMinMax } from '../iso/isoLimits.ts';
import { dateText } from './dateText.ts';
import { type LimitTexts, limitError, limitHint } from './limits.ts';
import { toShownTime } from './shownTime.ts';
import { Validator } from './validator.ts';

type ValueType = 'date' | 'time' | 'datetime';

export interface DateTimeRangeValidatorOptions extends LimitTexts {
  /** ISO texts. A time without a date applies to every day. */
  readonly min?: string | null;
  readonly max?: string | null;
  /** Type of the field's value. Only "date" compares whole days. */
  readonly translationKey?: ValueType | null;
  /** Formats the limits like the value of the field. Either a converter, or an object that describes one. */
  readonly converter?: unknown;
}

const plainOptions: Readonly<Record<ValueType, Intl.DateTimeFormatOptions>> = {
  date: { dateStyle: 'short' },
  time: { timeStyle: 'short' },
  datetime: { dateStyle: 'short', timeStyle: 'short' },
};

/** Returns the limit in a form that can be compared with the value, or null if the limit doesn't apply. */
function limitFor(value: string, limit: string | null | undefined): string | null {
  if (!value.startsWith('T')) return _minMaxIsoString(limit, value);
  const time = limit?.split('T')[1];
  return time ? `T${time}` : null;
}

/** Rejects dates and times outside the limits, and texts that aren't ISO. A missing value is valid. */
export class DateTimeRangeValidator extends Validator<string | null | undefined> {
  readonly #options: DateTimeRangeValidatorOptions;
  readonly #converter: ConverterLike | null;
  readonly #valueType: ValueType;

  constructor(options: DateTimeRangeValidatorOptions = {}) {
    super();
    this.#options = options;
    this.#converter = getConverterInstance(options.converter);
    this.#valueType = options.translationKey ?? 'datetime';
  }

  override validate(value: string | null | undefined): void {
    if (!value) return;
    _verifyValueMinMax(value);
    const min = limitFor(value, this.#options.min);
    const max = limitFor(value, this.#options.max);
    const isEarly = min !== null && this.#compare(value, min) < 0;
    const isLate = max !== null && this.#compare(value, max) > 0;
    if (!isEarly && !isLate) return;
    const parameters = { ...this.#limits(), value: dateText(value, this.#converter, plainOptions[this.#valueType]) };
    throw limitError(
      `range.${this.#valueType}`,
      this.#options,
      isEarly ? 'rangeUnderflow' : 'rangeOverflow',
      parameters,
    );
  }

  override getHint(): string | null {
    return limitHint(`range.${this.#valueType}`, this.#options, this.#limits());
  }

  #compare(first: string, second: string): number {
    return this.#valueType === 'date'
      ? _compareISODates(this.#dayOf(first), this.#dayOf(second))
      : _compareISODates(first, second);
  }

  #dayOf(text: string): string {
    const [day = ''] = toShownTime(text, this.#converter).split('T');
    return day;
  }

  #limits() {
    const textOf = (limit: string | null | undefined) =>
      limit ? dateText(limit, this.#converter, plainOptions[this.#valueType]) : undefined;
    return { min: textOf(this.#options.min), max: textOf(this.#options.max) };
  }
}
