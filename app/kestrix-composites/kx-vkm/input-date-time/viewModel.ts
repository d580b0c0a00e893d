import type { ConverterLike } from 'kxs/kxconverter';
import { getDateConverter, getDateTimeConverter } from '../../../shell/formatting/converters.ts';
import { toMoment } from '../../../shell/formatting/moments.ts';
import { type FieldProperties, ParsedInput } from '../shared/field/index.ts';

export interface InputDateTimeProperties extends FieldProperties {
  readonly converter?: { readonly dateConverter?: ConverterLike; readonly dateTimeConverter?: ConverterLike };
}

/** The field contains a local time without a time zone. The form receives the corresponding instant. */
export class InputDateTimeViewModel extends ParsedInput<InputDateTimeProperties> {
  readonly #defaultDateConverter = getDateConverter();
  readonly #defaultDateTimeConverter = getDateTimeConverter(() => this.item.value.peek());

  get isDateOnly(): boolean {
    return this.item.dateOnly?.value ?? false;
  }

  get dateConverter(): ConverterLike {
    return this.context.properties.converter?.dateConverter ?? this.#defaultDateConverter;
  }

  get dateTimeConverter(): ConverterLike {
    return this.context.properties.converter?.dateTimeConverter ?? this.#defaultDateTimeConverter;
  }

  protected override toReportedValue(value: unknown): unknown {
    return typeof value === 'string' && value ? this.#toInstant(value) : value;
  }

  /** Uses midnight for a date without a time. */
  #toInstant(wallTime: string): string {
    const moment = toMoment(this.isDateOnly ? wallTime.slice(0, 'yyyy-mm-dd'.length) : wallTime);
    moment.setMilliseconds(0);
    return moment.toISOString();
  }
}
