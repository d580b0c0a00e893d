/*
 * Asks a callback of the application whether the day of a value is disabled, and throws an error
 * with a summary and a detail if so. The value is first brought to the time that the converter
 * shows, and its day is taken from that. The same converter formats the value for the messages.
 */
import type { ConverterLike } from '../converter/converter.ts';
import { getConverterInstance } from '../converter/converterUtils.ts';
import { ValidatorError } from '../errors.ts';
import { _dateTime } from '../iso/dateTimeFields.ts';
import { dateText } from './dateText.ts';
import { messageText } from './messageText.ts';
import { toShownTime } from './shownTime.ts';
import { Validator } from './validator.ts';

/** `month` starts at 1. */
export interface CalendarDay {
  readonly fullYear: number;
  readonly month: number;
  readonly date: number;
}

export interface DateRestrictionValidatorOptions {
  /**
   * Only a result with a truthy `disabled` rejects the day. Null, undefined or a missing callback
   * lets it pass.
   */
  readonly dayFormatter?: ((day: CalendarDay) => { readonly disabled?: boolean } | null | undefined) | null;
  /** Formats the day in messages, where it's "{value}". Either a converter, or an object that describes one. */
  readonly converter?: unknown;
  readonly messageSummary?: string | null;
  readonly messageDetail?: string | null;
}

/** Rejects days that can't be selected in the calendar of the field. */
export class DateRestrictionValidator extends Validator<string | null | undefined> {
  readonly #options: DateRestrictionValidatorOptions;
  readonly #converter: ConverterLike | null;

  constructor(options: DateRestrictionValidatorOptions = {}) {
    super();
    this.#options = options;
    this.#converter = getConverterInstance(options.converter);
  }

  /** Returns valid ISO texts unchanged. */
  override validate<Value extends string | null | undefined>(value: Value): Value {
    // Null, undefined and the empty text are valid and never reach the callback.
    if (!value) return value;
    const { dayFormatter, messageSummary, messageDetail } = this.#options;
    const { fullYear, month, date } = _dateTime(
      toShownTime(value, this.#converter),
      ['fullYear', 'month', 'date'],
      true,
    );
    // The month read from the text counts from 0, but the callback gets it from 1: January arrives
    // as 0 and is passed on as 1.
    if (!dayFormatter?.({ fullYear, month: month + 1, date })?.disabled) return value;
    const parameters = { value: dateText(value, this.#converter) };
    throw new ValidatorError(
      messageText(messageSummary, 'kx-validator.restriction.date.messageSummary', parameters),
      messageText(messageDetail, 'kx-validator.restriction.date.messageDetail', parameters),
    );
  }
}
