import { isForInputMethod, onFieldsetDisabled } from 'vdom-components/utils';
import { onHidden } from '../../kernel/dom/onHidden.ts';
import { isPromise } from '../../kernel/isPromise.ts';
import { toWallTime } from '../../locale/dates/wallTime.ts';
import { Popup } from '../../popup/element/popup.ts';
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { createWidget, removeNode } from '../../widget/elementWidgets.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { setPickerAttributes } from '../editableValue/pickerAttributes.ts';
import { VALIDATION_MODE, type ValidationRequest } from '../editableValue/validationRequest.ts';
import { InputBase } from '../text/inputBase.ts';
import { createDateTimeRangeValidator, timeZoneOf } from './converters.ts';
import type { PickerOptions } from './dateTimeOptions.ts';
import { mergeWithValue, toValueFormat } from './fieldClock.ts';
import { hasNativePicker } from './nativePicker.ts';
import { makeNode } from './pickerNodes.ts';
import { isDropdownLayout } from './theme.ts';
import './pickerField.css';

/** Parts of pickers that the application can find by sub-id. Each sub-id is also the class of its part. */
const subIds = [
  'kx-datepicker-prev-icon',
  'kx-datepicker-next-icon',
  'kx-datepicker-month',
  'kx-datepicker-year',
  'kx-datepicker-current',
  'kx-timepicker-cancel-button',
  'kx-timepicker-ok-button',
  'kx-timepicker-hour',
  'kx-timepicker-minute',
  'kx-timepicker-meridian',
  'kx-timepicker-now',
  'kx-datepicker-content',
  'kx-timepicker-content',
];

function findBySubId(picker: Element, subId: string): Element | null {
  return subIds.includes(subId) ? picker.querySelector(`.${subId}`) : null;
}

/** Returns undefined for parts that exist more than once, such as the months of a calendar. */
function subIdOf(picker: Element, node: Node): string | undefined {
  if (node === picker) return 'kx-datepicker-content';
  return subIds.find((subId) => {
    const [part, ...others] = picker.querySelectorAll(`.${subId}`);
    return others.length === 0 && part?.contains(node);
  });
}

/**
 * Validates a picked value without parsing its text, which may contain less than the value. For example, the text of a
 * date field contains no time.
 */
const pickedValueRequest: ValidationRequest = {
  validationMode: VALIDATION_MODE.VALIDATORS_ONLY,
  doValueChangeCheck: false,
};

const dropdownPosition = {
  my: { horizontal: 'start', vertical: 'top' },
  at: { horizontal: 'start', vertical: 'bottom' },
  collision: 'flipfit',
};

const windowBottom = { horizontal: 'center', vertical: 'bottom' };

/** A text field with a picker, which is created when it is first opened. */
export abstract class PickerField<Options extends PickerOptions = PickerOptions> extends InputBase<Options> {
  #popup: Popup | undefined;
  #trigger: HTMLElement | undefined;
  #icon: HTMLElement | undefined;
  #isShowingNativePicker = false;
  /** The picker that an inline field always shows. Undefined for other fields. */
  #inlinePicker: HTMLElement | undefined;
  /** Holds the text of an inline picker, which has no visible input. */
  readonly #unseenInput = document.createElement('input');
  /** True while code sets the focus, which must not open the picker. */
  #isFocusedByCode = false;

  /** Class of the icon, which is also the icon's sub-id. */
  protected abstract readonly _iconClass: string;
  /** Sub-id of the input. */
  protected abstract readonly _fieldSubId: string;

  /** Returns the label of the icon and the picker. */
  protected abstract _GetPickerTitle(): string;
  protected abstract _GetShowOn(): string | null | undefined;
  protected abstract _CreatePicker(): HTMLElement;
  /** Shows the value in the picker, which is about to open. */
  protected abstract _PreparePicker(): void;
  protected abstract _FocusPicker(): void;
  /** Settles when the phone's own picker has closed. */
  protected abstract _ShowNativePicker(): Promise<void>;
  protected _PickerOpened(): void {}
  protected _PickerClosed(): void {}

  /** True if the widget's element isn't an input. The picker is then always visible in the page. */
  protected get _isInline(): boolean {
    return !(this.element instanceof HTMLInputElement);
  }

  override get _acceptsTypedText(): boolean {
    return !this._isInline;
  }

  protected override get input(): HTMLInputElement | HTMLTextAreaElement {
    return this._isInline ? this.#unseenInput : super.input;
  }

  /** Whether the picker is visible, and has to be updated when options change. */
  protected get _isPickerVisible(): boolean {
    return this._isInline || this.isPickerOpen;
  }

  get isPickerOpen(): boolean {
    return this.#isShowingNativePicker || this.#popup?.isOpen() === true;
  }

  show(): void {
    if (this._isInline || this.isPickerOpen || !this._IsEditable() || this._loading) return;
    if (this.readOption('renderMode') === 'native' && hasNativePicker()) {
      this.input.blur();
      this.#isShowingNativePicker = true;
      void this._ShowNativePicker().finally(() => {
        this.#isShowingNativePicker = false;
      });
      return;
    }
    this.#open();
  }

  hide(): void {
    this.#popup?.close();
  }

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    const { subId } = locator ?? {};
    if (subId === this._fieldSubId) return this.input;
    if (subId === this._iconClass) return this.#icon ?? null;
    if (subId && this._isInline) return findBySubId(this.element, subId);
    if (!subId || !this._IsEditable()) return super.getNodeBySubId(locator);
    const { element } = this.#getPopup();
    if (!this.isPickerOpen) this._PreparePicker();
    return findBySubId(element, subId) ?? super.getNodeBySubId(locator);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    if (node === this.input) return { subId: this._fieldSubId };
    if (this.#icon?.contains(node)) return { subId: this._iconClass };
    const subId = this.#popup && subIdOf(this.#popup.element, node);
    return subId ? { subId } : super.getSubIdByNode(node);
  }

  override destroy(): void {
    this.#removePopup();
    if (this.#inlinePicker) this._PickerClosed();
    this.#inlinePicker?.remove();
    super.destroy();
  }

  /** Returns the value as a wall time in the field's time zone. Undefined if there is no value, or if it's invalid. */
  protected _GetWallTime(name: 'value' | 'min' | 'max' = 'value'): string | undefined {
    const text = this.readText(name);
    if (!text) return undefined;
    try {
      return toWallTime(text, timeZoneOf(this._GetReadyConverter()));
    } catch {
      return undefined;
    }
  }

  /** Returns the current time as a wall time in the field's time zone. */
  protected _GetNow(): string {
    return toWallTime(new Date().toISOString(), timeZoneOf(this._GetReadyConverter()));
  }

  /** Applies a picked wall time, in the format of the current value. */
  protected _ApplyWallTime(wallTime: string, event: Event | null): void {
    const converter = this._GetReadyConverter();
    const value =
      this._GetWallTime() === undefined
        ? String(converter?.parse?.(wallTime) ?? wallTime)
        : toValueFormat(wallTime, this.readText('value'), timeZoneOf(converter));
    const text = converter?.format?.(value) ?? value;
    this._SetDisplayValue(text);
    this._SetRawValue(text, event);
    void this._SetValue(value, event, pickedValueRequest);
  }

  /** A typed date keeps the previous time, and a typed time keeps the previous date. */
  override _parseValue(displayValue: unknown, event?: Event | null, setPending = false): unknown {
    const parsed = super._parseValue(displayValue, event, setPending);
    const converter = this._GetReadyConverter();
    if (typeof parsed !== 'string' || this._GetWallTime() === undefined || !converter?.format) return parsed;
    return mergeWithValue(parsed, this.readText('value'), {
      timeZone: timeZoneOf(converter),
      format: (text) => converter.format?.(text),
    });
  }

  protected override _AfterCreate(): void {
    super._AfterCreate();
    if (this._isInline) {
      this.#showInline();
      return;
    }
    this.#openOnFocus();
    this.#updateTrigger();
  }

  protected override _AfterCreateConverterCached(): void {
    this._UpdateLimitValidators();
    super._AfterCreateConverterCached();
  }

  protected override _ResetConverter(): void {
    this._UpdateLimitValidators();
    super._ResetConverter();
  }

  protected override _ReleaseResources(): void {
    this.#removePopup();
    super._ReleaseResources();
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    super._setOption(name, name === 'value' ? value || null : value, flags);
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    switch (name) {
      case 'disabled':
      case 'readOnly':
        if (!this._IsEditable()) this.hide();
        this.#updateTrigger();
        break;
      case 'keyboardEdit':
        this.#updateTrigger();
        break;
      case 'min':
      case 'max':
        this._UpdateLimitValidators();
        this._AfterSetOptionValidators();
        break;
      case 'translations':
        this.#removePopup();
        this.#icon?.remove();
        this.#icon = undefined;
        this.#updateTrigger();
        break;
    }
  }

  protected override _onKeyDownHandler(event: KeyboardEvent): void {
    super._onKeyDownHandler(event);
    if (this._isInline || isForInputMethod(event)) return;
    const isArrow = event.key === 'ArrowUp' || event.key === 'ArrowDown';
    if (this.isPickerOpen) {
      if (event.key === 'Tab') this.hide();
      if (event.key !== 'Escape' && !isArrow) return;
      event.preventDefault();
      event.stopPropagation();
      if (isArrow) this._FocusPicker();
      else this.hide();
    } else if (isArrow) {
      event.preventDefault();
      event.stopPropagation();
      this.#commitTextAndOpen(event);
    }
  }

  protected _UpdateLimitValidators(): void {
    const min = this.readText('min') || null;
    const max = this.readText('max') || null;
    const translations = { dateTimeRange: this.readOption('translations.dateTimeRange') ?? null };
    const validator =
      min || max
        ? createDateTimeRangeValidator(
            { min, max, translations },
            this._GetReadyConverter(),
            this._GetDefaultStyleClass(),
          )
        : null;
    this._setValidatorOption('dateTimeRange', validator);
  }

  /**
   * Commits the typed text, then opens the picker. If the text can't be parsed, the picker stays closed, because it
   * would cover the error.
   */
  #commitTextAndOpen(event: KeyboardEvent): void {
    const committed = this._CommitDisplayedText(event);
    const open = () => {
      if (this.readOption('valid') !== 'invalidShown' || this._CanParseText()) this.show();
    };
    if (isPromise(committed)) void committed.then(open);
    else open();
  }

  protected _CanParseText(): boolean {
    try {
      this._parseValue(this._GetDisplayValue());
      return true;
    } catch {
      return false;
    }
  }

  #open(): void {
    const isDropdown = isDropdownLayout();
    const popup = this.#getPopup();
    popup.option('modality', isDropdown ? 'modeless' : 'modal');
    popup.element.classList.toggle('kx-picker-sheet', !isDropdown);
    this._PreparePicker();
    const field = this._GetFormControlContainer() ?? this.widget();
    if (isDropdown) popup.open(field, { ...dropdownPosition, of: field });
    // The focus returns to the icon when the sheet closes. In the field, it would open the phone's keyboard.
    else popup.open(this.#icon ?? field, { my: windowBottom, at: windowBottom, of: window, collision: 'flipfit' });
  }

  #getPopup(): Popup {
    this.#popup ??= this.#makePopup();
    return this.#popup;
  }

  #makePopup(): Popup {
    const element = makeNode('div', { class: 'kx-picker-popup', 'data-kx-internal': '' }, this._CreatePicker());
    element.ariaLabel = this._GetPickerTitle();
    element.id = this._GetSubId('picker');
    this.widget().append(element);
    this.input.setAttribute(`data-kx-popup-${element.id}-parent`, '');
    const attributes = this.option('pickerAttributes');
    setPickerAttributes(element, attributes);
    let watches: readonly (() => void)[] = [];
    return createWidget(Popup, element, {
      role: 'dialog',
      initialFocus: 'none',
      animation: null,
      open: () => {
        watches = [onFieldsetDisabled, onHidden].map((watch) => watch(this.widget(), () => this.hide()));
        this._PickerOpened();
        if (this._GetShowOn() === 'image' || !isDropdownLayout()) this._FocusPicker();
      },
      close: () => {
        for (const stop of watches) stop();
        this._PickerClosed();
      },
    });
  }

  #removePopup(): void {
    const popup = this.#popup;
    if (!popup) return;
    this.#popup = undefined;
    this.input.removeAttribute(`data-kx-popup-${popup.element.id}-parent`);
    popup.close();
    removeNode(popup.element);
  }

  #openOnFocus(): void {
    const { input } = this;
    const opensOnFocus = () => this._GetShowOn() !== 'image' && !this.#isFocusedByCode;
    const focus = input.focus.bind(input);
    input.focus = (options) => {
      this.#isFocusedByCode = true;
      focus(options);
      this.#isFocusedByCode = false;
    };
    const { ended: signal } = this;
    input.addEventListener('focus', () => opensOnFocus() && isDropdownLayout() && this.show(), { signal });
    // On phones, the sheet opens below the finger, so it must wait until the press has ended.
    input.addEventListener('click', () => opensOnFocus() && this.show(), { signal });
  }

  #showInline(): void {
    const root = this.widget();
    root.classList.add('kx-picker-inline');
    root.role = 'group';
    const labelledBy = this.readText('labelledBy');
    if (labelledBy) root.setAttribute('aria-labelledby', labelledBy);
    this.#inlinePicker = this._CreatePicker();
    // Hints appear on focus. They must be below the picker, or they would move the day that the user is pressing.
    this.element.prepend(this.#inlinePicker);
    this._PreparePicker();
    this._PickerOpened();
  }

  #updateTrigger(): void {
    if (this._isInline) return;
    const { input } = this;
    input.readOnly = this.readOption('readOnly') === true || this.readOption('keyboardEdit') === 'disabled';
    // If a press on the field opens the sheet, the phone's keyboard must not open too.
    input.inputMode = this._GetShowOn() !== 'image' && !isDropdownLayout() ? 'none' : '';
    if (!this._IsEditable()) {
      this.#trigger?.remove();
      return;
    }
    this.#icon ??= this.#makeIcon();
    this.#trigger ??= makeNode('span', { class: 'kx-inputdatetime-input-trigger' });
    this.#trigger.replaceChildren(this.#icon);
    if (!this.#trigger.isConnected) this._AppendToField(this.#trigger);
  }

  #makeIcon(): HTMLElement {
    const title = this._GetPickerTitle();
    const icon = makeNode('span', {
      class: `${this._iconClass} kx-clickable-icon-nocontext kx-component-icon`,
      role: 'button',
      tabindex: '-1',
      title,
      'aria-label': title,
    });
    icon.addEventListener('click', (event) => {
      event.preventDefault();
      event.stopPropagation();
      if (this.isPickerOpen) {
        this.hide();
      } else {
        this.show();
        this._FocusPicker();
      }
    });
    // After a sheet closes, the icon has the focus, so it must also work with the keyboard.
    icon.addEventListener('keydown', (event) => {
      if (event.key !== 'Enter' && event.key !== ' ') return;
      event.preventDefault();
      event.stopPropagation();
      icon.click();
    });
    this._AddHoverable({ element: icon });
    this._AddActiveable({ element: icon });
    return icon;
  }
}
