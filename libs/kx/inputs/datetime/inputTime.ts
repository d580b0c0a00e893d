/*
 * Defines the kx-input-time element and its widget, a time field whose wheels open in a popup or
 * stay visible inline. Moving the wheels only stores minutes in `#chosenMinutes`, and the value
 * changes when the user presses OK. Until then the wheels show the current wall time with those
 * minutes put in. Cancel hides the popup, and the next opening starts from the value again. The
 * phone's own picker skips the wheels but ends in the same step, which merges minutes since
 * midnight into the value.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { record, string } from '../../elements/property.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import { _minMaxIsoString } from '../../locale/iso/isoLimits.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import type { ControlOptionsOf } from '../editableValue/editableValueOptions.ts';
import { attributesOfInnerInput } from '../text/textOptions.ts';
import { createDefaultTimeConverter, isoToLocalDate } from './converters.ts';
import { pickerDetails, pickerProperties, pickerTranslations, timePicker } from './dateTimeOptions.ts';
import { withMinutes } from './fieldClock.ts';
import { pickNatively } from './nativePicker.ts';
import { PickerField } from './pickerField.ts';
import { makeLink, makeNode } from './pickerNodes.ts';
import { parseTimeIncrement } from './timeIncrement.ts';
import { TimePanel } from './timePanel.ts';
import './defaults.ts';

/**
 * Shared with kx-input-date-time, which spreads these texts into its own translations because it
 * shows the same wheels.
 */
export const timeTranslations = {
  currentTimeText: string,
  hour: string,
  minute: string,
  meridian: string,
};

export const inputTime = element(
  'kx-input-time',
  {
    ...pickerProperties,
    timePicker,
    translations: record({
      ...pickerTranslations,
      ...timeTranslations,
      cancelText: string,
      okText: string,
      tooltipTime: string,
    }).or({}),
  },
  { ...pickerDetails, extension: { _INNER_ELEM: 'input', _GLOBAL_TRANSFER_ATTRS: attributesOfInnerInput } },
);

export type InputTimeOptions = ControlOptionsOf<typeof inputTime>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-input-time': ElementOf<typeof inputTime, InputTime>;
  }
}

/** A time field with wheels. */
export class InputTime extends PickerField<InputTimeOptions> {
  static override readonly widgetName: string = 'kxInputTime';
  static override readonly defaults: object = inputTime.defaults;

  protected override readonly _iconClass = 'kx-inputdatetime-time-icon';
  protected override readonly _fieldSubId = 'kx-inputdatetime-time-input';
  #panel: TimePanel | undefined;
  /** Minutes since midnight that the user has chosen on the wheels, until they are confirmed. */
  #chosenMinutes: number | undefined;

  override _GetDefaultStyleClass(): string {
    return 'kx-inputtime';
  }

  protected override _GetDefaultConverter(): ConverterLike | null {
    return createDefaultTimeConverter();
  }

  protected override _GetPickerTitle(): string {
    return this.getTranslatedString('tooltipTime');
  }

  protected override _GetShowOn(): string | null | undefined {
    return this.option('timePicker')?.showOn;
  }

  protected override _CreatePicker(): HTMLElement {
    const panel = new TimePanel(
      {
        getText: (key) => this.getTranslatedString(key),
        getRequest: () => ({
          wallTime: this.#displayedWallTime,
          min: this._GetWallTime('min'),
          max: this._GetWallTime('max'),
          timeIncrement: this.option('timePicker')?.timeIncrement,
          converter: this._GetReadyConverter(),
        }),
        getNow: () => this._GetNow(),
        hasNowLink: () => this.option('timePicker')?.footerLayout?.includes('now') === true,
        // Only remembers the time, for inline wheels too. The value changes when OK is pressed.
        timeChanged: (minutes) => {
          this.#chosenMinutes = minutes;
        },
      },
      'kx-timepicker-mobile-content',
    );
    this.#panel = panel;
    // The name determines both the class and the text: 'ok' gives kx-timepicker-ok-button and the
    // translation `okText`. A further button therefore needs a matching key in the translations.
    const button = (name: string, finish: (event: Event) => void) => {
      const link = makeLink(`kx-default kx-timepicker-${name}-button`, {}, this.getTranslatedString(`${name}Text`));
      link.addEventListener('click', (event) => {
        event.preventDefault();
        finish(event);
      });
      return link;
    };
    const header = makeNode(
      'div',
      { class: 'kx-timepicker-header kx-enabled kx-default' },
      button('cancel', () => {
        this.hide();
        // Inline wheels stay visible, so they have to return to the value.
        if (this._isInline) this._PreparePicker();
      }),
      button('ok', (event) => this.#confirm(panel, event)),
    );
    return makeNode('div', { class: 'kx-timepicker-popup' }, header, panel.element);
  }

  protected override _PreparePicker(): void {
    // Cleared before the panel opens, because the panel asks for `#displayedWallTime`, which would
    // still contain the abandoned time.
    this.#chosenMinutes = undefined;
    this.#panel?.open();
  }

  protected override _PickerOpened(): void {
    this.#panel?.scrollToCurrentTime();
  }

  protected override _PickerClosed(): void {
    this.#panel?.cancelTimers();
  }

  protected override _FocusPicker(): void {
    this.#panel?.focus();
  }

  protected override async _ShowNativePicker(): Promise<void> {
    const converter = this._GetReadyConverter() ?? createDefaultTimeConverter();
    // Without an increment option, the wheels' step is taken to be one minute.
    const { hourIncr, minuteIncr } = parseTimeIncrement(this.option('timePicker')?.timeIncrement ?? '00:01:00:000');
    const toDate = (text: string) => isoToLocalDate(converter, text);
    const wallTime = this._GetWallTime() ?? this._GetNow();
    // Both limits are combined with the wall time that the picker starts at. A limit that yields
    // no text is left out of the request below.
    const min = _minMaxIsoString(this._GetWallTime('min'), wallTime);
    const max = _minMaxIsoString(this._GetWallTime('max'), wallTime);
    // An increment of 15 minutes has no hours and gives an interval of 15. One of a full hour has
    // 0 minutes, which is no usable interval, so every increment with hours gives 1.
    const request = {
      date: toDate(wallTime),
      mode: 'time' as const,
      minuteInterval: hourIncr === 0 ? minuteIncr : 1,
      ...(min && { minDate: toDate(min).getTime() }),
      ...(max && { maxDate: toDate(max).getTime() }),
    };
    const date = await pickNatively(request, 'Error: native time picker failed: ');
    // A picked 14:30 becomes 14 * 60 + 30 = 870 minutes. If the user cancels or the picker fails,
    // there is no date and the value stays.
    if (date) this.#applyMinutes(date.getHours() * 60 + date.getMinutes(), null);
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    // An unconfirmed time survives this update, since `#displayedWallTime` puts it into the new
    // value.
    const affectsWheels = ['value', 'min', 'max', 'converter', 'timePicker'].includes(name);
    if (affectsWheels && this._isPickerVisible) this.#panel?.update();
  }

  #confirm(panel: TimePanel, event: Event): void {
    // Stopping comes first, so that `panel.time` below is the final time of the wheels. That time
    // is used instead of `#chosenMinutes`, which is undefined when the user presses OK without
    // having moved a wheel.
    panel.stopAndSelect(event);
    this.#chosenMinutes = undefined;
    this.hide();
    this.#applyMinutes(panel.time, event);
  }

  /**
   * With a value of 09:00 and 870 chosen minutes this gives 14:30. Without chosen minutes it is
   * the value, or the current time if there is no value.
   */
  get #displayedWallTime(): string {
    const wallTime = this._GetWallTime() ?? this._GetNow();
    return this.#chosenMinutes === undefined ? wallTime : withMinutes(wallTime, this.#chosenMinutes);
  }

  /**
   * Both ways of picking end here: the wheels pass the event of the OK button, and the phone's
   * picker passes null because no DOM event belongs to it.
   */
  #applyMinutes(minutes: number, event: Event | null): void {
    this._ApplyWallTime(withMinutes(this._GetWallTime() ?? '', minutes), event);
  }
}

defineWidget(inputTime, InputTime);
