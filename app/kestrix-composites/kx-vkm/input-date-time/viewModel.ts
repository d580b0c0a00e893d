import type { ConverterLike } from 'kxs/kxconverter';
import { getDateConverter, getDateTimeConverter } from '../../../shell/formatting/converters.ts';
import { toMoment } from '../../../shell/formatting/moments.ts';
import { readTypedMoment } from '../../../shell/formatting/typedMoment.ts';
import {
  type ControlEvent,
  type FieldProperties,
  isByUser,
  ParsedInput,
  type ValueChangeDetail,
} from '../shared/field/index.ts';

export interface InputDateTimeProperties extends FieldProperties {
  readonly converter?: { readonly dateConverter?: ConverterLike; readonly dateTimeConverter?: ConverterLike };
}

/** The field contains a local time without a time zone. The form receives the corresponding instant. */
export class InputDateTimeViewModel extends ParsedInput<InputDateTimeProperties> {
  readonly #defaultDateConverter = getDateConverter(
    () => this.item.value.peek() ?? null,
    () => this.item.isInPast === true,
  );
  readonly #defaultDateTimeConverter = getDateTimeConverter(
    () => this.item.value.peek(),
    () => this.item.isInPast === true,
    () => this.item.getStart?.(),
  );

  readonly #removed = new AbortController();
  /** Typed text that hasn't been reported to the form. */
  #text = '';

  get isDateOnly(): boolean {
    return this.item.dateOnly?.value ?? false;
  }

  get dateConverter(): ConverterLike {
    return this.context.properties.converter?.dateConverter ?? this.#defaultDateConverter;
  }

  get dateTimeConverter(): ConverterLike {
    return this.context.properties.converter?.dateTimeConverter ?? this.#defaultDateTimeConverter;
  }

  override connected(): void {
    super.connected();
    window.addEventListener('pointerdown', this.#applyPicked, { capture: true, signal: this.#removed.signal });
  }

  disconnected(): void {
    this.#removed.abort();
  }

  /**
   * Applies the day in an open calendar when the user taps outside of it. Otherwise, a tap on "Save" would close the
   * calendar and save the previous day.
   */
  readonly #applyPicked = ({ target }: Event): void => {
    const names = this.context.element.querySelector('input')?.getAttributeNames() ?? [];
    const [, id] = names.map((name) => /^data-kx-popup-(.+)-parent$/.exec(name)).find(Boolean) ?? [];
    const picker = id && document.querySelector(`.kx-picker-popup[id="${CSS.escape(id)}" i]`);
    if (!picker || !(target instanceof Node) || picker.contains(target) || !picker.checkVisibility()) return;
    picker.querySelector<HTMLElement>('[data-handler="switchDone"]')?.click();
  };

  override onTextChange(event: ControlEvent<string>): void {
    super.onTextChange(event);
    if (isByUser(event)) this.#text = event.detail.value;
  }

  protected override raiseValueChange(detail: ValueChangeDetail & { readonly userActionUpdate: boolean }): void {
    const typed = this.item.getStart && readTypedMoment(this.#text, false, false);
    this.#text = '';
    const hasDay = [typed?.month, typed?.weekday, typed?.daysFromToday].some((part) => part !== undefined);
    super.raiseValueChange({ ...detail, ...(typed?.isHalfOpen && { isHalfOpen: true }), ...(hasDay && { hasDay }) });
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
