import type { ConverterLike } from '../converter/converter.ts';
import { getConverterInstance } from '../converter/converterUtils.ts';
import { _compareISODates, _minMaxIsoString, _verifyValueMinMax } from '../iso/isoLimits.ts';
import { dateText } from './dateText.ts';
import { type LimitTexts, limitError, limitHint } from './limits.ts';
import { toShownTime } from './shownTime.ts';
import { Validator } from './validator.ts';

type Moment = 'date' | 'time' | 'datetime';

export interface DateTimeRangeValidatorOptions extends LimitTexts {
  /** ISO texts. A time alone holds for every day. */
  readonly min?: string | null;
  readonly max?: string | null;
  /** What the field holds: only a "date" is compared by whole days. */
  readonly translationKey?: Moment | null;
  /** Writes the limits as the field writes its value: a converter, or what describes one. */
  readonly converter?: unknown;
}

const plainOptions: Readonly<Record<Moment, Intl.DateTimeFormatOptions>> = {
  date: { dateStyle: 'short' },
  time: { timeStyle: 'short' },
  datetime: { dateStyle: 'short', timeStyle: 'short' },
};

/** The limit in a form that the value can be compared with, if it says anything about it. */
function limitFor(value: string, limit: string | null | undefined): string | null {
  if (!value.startsWith('T')) return _minMaxIsoString(limit, value);
  const time = limit?.split('T')[1];
  return time ? `T${time}` : null;
}

/** Refuses dates and times outside their limits, and what is no ISO text. A missing value passes. */
export class DateTimeRangeValidator extends Validator<string | null | undefined> {
  readonly #options: DateTimeRangeValidatorOptions;
  readonly #converter: ConverterLike | null;
  readonly #moment: Moment;

  constructor(options: DateTimeRangeValidatorOptions = {}) {
    super();
    this.#options = options;
    this.#converter = getConverterInstance(options.converter);
    this.#moment = options.translationKey ?? 'datetime';
  }

  override validate(value: string | null | undefined): void {
    if (!value) return;
    _verifyValueMinMax(value);
    const min = limitFor(value, this.#options.min);
    const max = limitFor(value, this.#options.max);
    const isEarly = min !== null && this.#compare(value, min) < 0;
    const isLate = max !== null && this.#compare(value, max) > 0;
    if (!isEarly && !isLate) return;
    const parameters = { ...this.#limits(), value: dateText(value, this.#converter, plainOptions[this.#moment]) };
    throw limitError(`range.${this.#moment}`, this.#options, isEarly ? 'rangeUnderflow' : 'rangeOverflow', parameters);
  }

  override getHint(): string | null {
    return limitHint(`range.${this.#moment}`, this.#options, this.#limits());
  }

  #compare(first: string, second: string): number {
    return this.#moment === 'date'
      ? _compareISODates(this.#dayOf(first), this.#dayOf(second))
      : _compareISODates(first, second);
  }

  #dayOf(text: string): string {
    const [day = ''] = toShownTime(text, this.#converter).split('T');
    return day;
  }

  #limits() {
    const textOf = (limit: string | null | undefined) =>
      limit ? dateText(limit, this.#converter, plainOptions[this.#moment]) : undefined;
    return { min: textOf(this.#options.min), max: textOf(this.#options.max) };
  }
}
