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

  #removed = new AbortController();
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
    this.#removed = new AbortController();
    const options = { capture: true, signal: this.#removed.signal };
    // Screen readers and keyboards move the focus or click without a press.
    for (const type of ['pointerdown', 'focus', 'click']) window.addEventListener(type, this.#applyPicked, options);
  }

  disconnected(): void {
    this.#removed.abort();
  }

  /**
   * Applies the day and time in an open picker when the user goes on outside of it. Otherwise, "Save" would close the
   * picker and save the previous time.
   */
  readonly #applyPicked = (event: Event): void => {
    const { target, type } = event;
    const { element } = this.context;
    const isInField = target instanceof Node && element.contains(target);
    // When the user cancels, the focus returns to the field.
    if (isInField && type !== 'click') return;
    const names = element.querySelector('input')?.getAttributeNames() ?? [];
    const [, id] = names.map((name) => /^data-kx-popup-(.+)-parent$/.exec(name)).find(Boolean) ?? [];
    const picker = id && document.querySelector(`.kx-picker-popup[id="${CSS.escape(id)}" i]`);
    if (!picker || !(target instanceof Node) || picker.contains(target) || !picker.checkVisibility()) return;
    picker.querySelector<HTMLElement>('[data-handler="switchDone"]')?.click();
    // The field's icon would open the picker again.
    if (isInField) event.stopPropagation();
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
