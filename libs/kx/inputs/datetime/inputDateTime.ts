/*
 * Defines the kx-input-date-time element and its widget, which adds time wheels to the calendar of
 * the date field. In a popup, a picked day or time is kept in `#picked`, and everything displayed
 * prefers it to the value until the user confirms or the popup closes. A switcher row shows either
 * the calendar or the wheels. An inline picker shows both, has no switcher, and applies each pick
 * at once. Confirming must stop the wheels first, then read `#picked`, and only then hide the
 * popup, because closing clears it.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { record, string } from '../../elements/property.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import { IntlDateTimeConverter } from '../../locale/dates/intlDateTimeConverter.ts';
import { dateToLocalIso } from '../../locale/iso/isoDate.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import type { ControlOptionsOf } from '../editableValue/editableValueOptions.ts';
import { attributesOfInnerInput } from '../text/textOptions.ts';
import {
  createDefaultTimeConverter,
  createTimePickerConverter,
  getDefaultDateTimeConverter,
  hasTime,
  timeZoneOf,
} from './converters.ts';
import { pickerDetails, type TimePickerOption, timePicker } from './dateTimeOptions.ts';
import { type Day, readDay } from './day.ts';
import { withDay, withMinutes } from './fieldClock.ts';
import { calendarTranslations, dateProperties, InputDate } from './inputDate.ts';
import { timeTranslations } from './inputTime.ts';
import { makeLink, makeNode } from './pickerNodes.ts';
import { TimePanel } from './timePanel.ts';

/**
 * `translations` comes after the spread and replaces the record from `dateProperties`, which is
 * why the calendar texts are listed again.
 */
export const inputDateTime = element(
  'kx-input-date-time',
  {
    ...dateProperties,
    timePicker,
    translations: record({
      ...calendarTranslations,
      ...timeTranslations,
      done: string,
      cancel: string,
      tooltipCalendarTime: string,
    }).or({}),
  },
  { ...pickerDetails, extension: { _INNER_ELEM: 'input', _GLOBAL_TRANSFER_ATTRS: attributesOfInnerInput } },
);

export type InputDateTimeOptions = ControlOptionsOf<typeof inputDateTime>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-input-date-time': ElementOf<typeof inputDateTime, InputDateTime>;
  }
}

/** The row below the picker. It contains a link that switches between calendar and wheels, and the buttons. */
interface Switcher {
  readonly element: HTMLElement;
  readonly icon: HTMLElement;
  readonly text: HTMLElement;
}

/** A field for a date and time. Both are picked in one popup, and applied together. */
export class InputDateTime extends InputDate {
  static override readonly widgetName: string = 'kxInputDateTime';
  static override readonly defaults: object = inputDateTime.defaults;

  protected override readonly _iconClass: string = 'kx-inputdatetime-calendar-clock-icon';
  #panel: TimePanel | undefined;
  /**
   * Stays undefined for inline pickers. The methods that serve only the popup test this and return
   * early.
   */
  #switcher: Switcher | undefined;
  #isShowingWheels = false;
  /** The picked wall time, until the user confirms it. */
  #picked: string | undefined;

  override _GetDefaultStyleClass(): string {
    return 'kx-inputdatetime';
  }

  protected override _GetDefaultConverter(): ConverterLike | null {
    return getDefaultDateTimeConverter();
  }

  protected override _AfterCreateConverterCached(): void {
    const converter = this._GetReadyConverter();
    // Only converters that describe themselves through `resolvedOptions` can be checked. Others
    // are accepted as they are.
    if (converter?.resolvedOptions && !hasTime(converter)) {
      throw new Error("Please use kxInputDate if your converter doesn't specify a time format.");
    }
    super._AfterCreateConverterCached();
  }

  protected override _GetPickerTitle(): string {
    return this.getTranslatedString('tooltipCalendarTime');
  }

  protected override _CreatePicker(): HTMLElement {
    this.#panel = new TimePanel(
      {
        getText: (key) => this.getTranslatedString(key),
        // Evaluated on each call, so the wheels see the unconfirmed pick first, then the value,
        // then the current time.
        getRequest: () => ({
          wallTime: this.#displayedWallTime ?? this._GetNow(),
          min: this._GetWallTime('min'),
          max: this._GetWallTime('max'),
          timeIncrement: this.#timePicker?.timeIncrement,
          converter: this._GetReadyConverter(),
        }),
        getNow: () => this._GetNow(),
        hasNowLink: () => this.#timePicker?.footerLayout?.includes('now') === true,
        timeChanged: (minutes, event) => this.#pickTime(minutes, event),
      },
      'kx-timepicker-datetime-mobile-content',
    );
    const calendar = super._CreatePicker();
    // Inline, the calendar and the wheels are both visible. In the popup they share the space, and
    // `_togglePicker` hides one of them.
    if (this._isInline) return makeNode('div', {}, calendar, this.#panel.element);
    this.#switcher = this.#makeSwitcher();
    return makeNode('div', {}, this.#panel.element, calendar, this.#switcher.element);
  }

  protected override _PreparePicker(): void {
    // Cleared before the base class opens the calendar, which asks `_GetSelectedDay` and would
    // otherwise get the day of an abandoned pick.
    this.#picked = undefined;
    super._PreparePicker();
    this.#panel?.open();
    // The popup starts with the calendar, whichever part was shown last. Inline this does nothing,
    // as there is no switcher.
    this._togglePicker(false);
  }

  protected override _PickerOpened(): void {
    this.#panel?.scrollToCurrentTime();
  }

  protected override _PickerClosed(): void {
    // Closing discards a pick that wasn't confirmed, so canceling needs nothing more than
    // `hide()`.
    this.#picked = undefined;
    this.#panel?.cancelTimers();
  }

  protected override _FocusPicker(): void {
    // `#isShowingWheels` stays false for an inline picker, so the calendar gets the focus there.
    if (this.#isShowingWheels) this.#panel?.focus();
    else super._FocusPicker();
  }

  protected override _GetSelectedDay(): Day | undefined {
    return this.#picked === undefined ? super._GetSelectedDay() : readDay(this.#picked);
  }

  protected override _SelectDay(day: Day, event: Event): void {
    // Inline there is no button to confirm with, so the base class applies the day immediately.
    if (this._isInline) {
      super._SelectDay(day, event);
      return;
    }
    // Builds on the displayed wall time and not on the value, so that a time already chosen on the
    // wheels is kept when the day changes.
    this.#picked = withDay(this.#displayedWallTime ?? this._GetEmptyWallTime(), day);
    this._calendar.draw();
    this.#updateSwitcherText();
  }

  /** Shows either the wheels or the calendar. */
  protected _togglePicker(isShowingWheels = !this.#isShowingWheels): void {
    const panel = this.#panel;
    if (!panel || !this.#switcher) return;
    this.#isShowingWheels = isShowingWheels;
    panel.element.hidden = !isShowingWheels;
    this._calendar.element.hidden = isShowingWheels;
    // If there is no value and it is now 2026-05-04T09:41:27, the first 16 characters are kept and
    // the pick becomes 2026-05-04T09:41:00. This has to happen before the panel opens, since the
    // panel asks for the displayed wall time.
    if (isShowingWheels) {
      // The time on the wheels must become the value, even if there was no value before.
      if (this.#displayedWallTime === undefined)
        this.#picked = `${this._GetNow().slice(0, 'yyyy-mm-ddThh:mm'.length)}:00`;
      panel.open();
      panel.scrollToCurrentTime();
    } else {
      // Redrawn because showing the wheels may have set `#picked`, and with it the selected day.
      this._calendar.draw('day');
    }
    const { classList } = this.#switcher.icon;
    // The icon stands for the part that a switch would bring up, not for the one on display.
    classList.toggle('kx-inputdatetime-calendar-icon', isShowingWheels);
    classList.toggle('kx-inputdatetime-time-icon', !isShowingWheels);
    this.#updateSwitcherText();
  }

  protected override _ApplyNativeDate(date: Date): void {
    this._ApplyWallTime(dateToLocalIso(date), null);
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    if (!this._isPickerVisible) return;
    // These options affect the wheels or whether they can be used. The base class has already
    // taken care of the calendar, and value changes arrive in `_AfterSetOptionValue`.
    const affectsTime = ['min', 'max', 'converter', 'timePicker', 'disabled', 'readOnly'].includes(name);
    if (affectsTime) this.#updateTime();
  }

  /** Also called after the user has picked a day or time in an inline picker. */
  protected override _AfterSetOptionValue(name: string, flags: OptionFlags): void {
    super._AfterSetOptionValue(name, flags);
    if (this._isPickerVisible) this.#updateTime();
  }

  #updateTime(): void {
    this.#panel?.update();
    this.#panel?.element.classList.toggle('kx-disabled', !this._IsEditable());
    this.#updateSwitcherText();
  }

  get #timePicker(): TimePickerOption | null {
    const option: unknown = this.readOption('timePicker');
    // `typeof null` is 'object' too, so null passes through as null, and anything that isn't an
    // object also becomes null.
    return typeof option === 'object' ? option : null;
  }

  get #displayedWallTime(): string | undefined {
    return this.#picked ?? this._GetWallTime();
  }

  #pickTime(minutes: number, event: Event): void {
    // The wheels may have been moved although the field can't be edited, so they are updated from
    // the unchanged value.
    if (!this._IsEditable()) {
      this.#updateTime();
      return;
    }
    // The minutes count from midnight, so 870 stands for 14:30. Without a pick or value, the day
    // comes from the current time.
    const picked = withMinutes(this.#displayedWallTime ?? this._GetNow(), minutes);
    if (this._isInline) {
      this._ApplyWallTime(picked, event);
      return;
    }
    this.#picked = picked;
    this.#updateSwitcherText();
  }

  #confirm(event: Event): void {
    // The order matters. Stopping the wheels can still report a time through `timeChanged`, which
    // sets `#picked`. The pick is then copied, because `hide()` leads to `_PickerClosed`, which
    // clears it. If nothing was picked, the value isn't touched.
    this.#panel?.stopAndSelect(event);
    const picked = this.#picked;
    this.hide();
    if (picked !== undefined) this._ApplyWallTime(picked, event);
  }

  #makeSwitcher(): Switcher {
    const icon = makeNode('div', { class: 'kx-clickable-icon-nocontext kx-component-icon kx-enabled kx-default' });
    const text = makeLink('kx-datetimepicker-switcher-text');
    const pressEvents = { 'data-event': 'click keydown' };
    const link = (handler: string, key: string) =>
      makeLink('', { 'data-handler': handler, ...pressEvents }, this.getTranslatedString(key));
    const element = makeNode(
      'div',
      { class: 'kx-datetimepicker-switcher' },
      makeNode('div', { 'data-handler': 'switchMe', ...pressEvents }, icon, text),
      makeNode(
        'div',
        { class: 'kx-datetimepicker-switcher-buttons' },
        link('switchDone', 'done'),
        link('switchCancel', 'cancel'),
      ),
    );
    // One handler serves the whole row and finds the action from the closest `data-handler`, so a
    // click on the icon or text counts as a click on the switch around them.
    const handle = (event: Event) => {
      const { target } = event;
      const handler = target instanceof Element && target.closest<HTMLElement>('[data-handler]')?.dataset.handler;
      // Keys other than Enter and Space are left to the browser, so Tab still moves the focus.
      if (!handler || (event instanceof KeyboardEvent && event.key !== 'Enter' && event.key !== ' ')) return;
      // Also keeps Enter on a link from causing a click after the keydown, which would run the
      // action twice and switch straight back.
      event.preventDefault();
      event.stopPropagation();
      if (handler === 'switchDone') this.#confirm(event);
      else if (handler === 'switchCancel') this.hide();
      else this.#switch(event);
    };
    element.addEventListener('click', handle);
    element.addEventListener('keydown', handle);
    return { element, icon, text };
  }

  #switch(event: Event): void {
    // The wheels are stopped while they are still shown, so that their time is part of the pick
    // when the calendar appears. The focus moves last, because `_FocusPicker` depends on which
    // part is now visible.
    this.#panel?.stopAndSelect(event);
    this._togglePicker();
    this._FocusPicker();
  }

  /** The link shows the part of the value that is currently hidden: the date or the time. */
  #updateSwitcherText(): void {
    if (!this.#switcher) return;
    const converter = this._GetReadyConverter();
    const timeZone = timeZoneOf(converter);
    const wallTime = this.#displayedWallTime ?? this._GetNow();
    // While the wheels are visible the text is a numeric date in the converter's time zone, if it
    // has one. While the calendar is visible it is a time, derived from the field's converter if
    // that one describes its options, or else from the default time converter.
    const hiddenPartConverter = this.#isShowingWheels
      ? new IntlDateTimeConverter({ day: '2-digit', month: '2-digit', year: 'numeric', ...(timeZone && { timeZone }) })
      : converter?.resolvedOptions
        ? createTimePickerConverter(converter)
        : createDefaultTimeConverter();
    this.#switcher.text.textContent = hiddenPartConverter.format(wallTime);
  }
}

defineWidget(inputDateTime, InputDateTime);
