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
import { likeValue, typedOver } from './fieldClock.ts';
import { hasNativePicker } from './nativePicker.ts';
import { makeNode } from './pickerNodes.ts';
import { isDropdownLayout } from './theme.ts';
import './pickerField.css';

/** Parts of pickers that a page can ask for by name. Each name is the class of the part. */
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

/** Undefined for a part that is there several times, as the months of a calendar may be. */
function subIdOf(picker: Element, node: Node): string | undefined {
  if (node === picker) return 'kx-datepicker-content';
  return subIds.find((subId) => {
    const [part, ...others] = picker.querySelectorAll(`.${subId}`);
    return others.length === 0 && part?.contains(node);
  });
}

/** The value is known to be one, and need not be read from its text, which may say less. */
const asPicked: ValidationRequest = { validationMode: VALIDATION_MODE.VALIDATORS_ONLY, doValueChangeCheck: false };

const dropdown = {
  my: { horizontal: 'start', vertical: 'top' },
  at: { horizontal: 'start', vertical: 'bottom' },
  collision: 'flipfit',
};

const windowBottom = { horizontal: 'center', vertical: 'bottom' };

/** A text field with a picker, which is made when it is first opened. */
export abstract class PickerField<Options extends PickerOptions = PickerOptions> extends InputBase<Options> {
  #popup: Popup | undefined;
  #trigger: HTMLElement | undefined;
  #icon: HTMLElement | undefined;
  #isShowingNativePicker = false;
  /** The picker of a field that stands in the page without an input. */
  #inlinePicker: HTMLElement | undefined;
  /** Holds the text of a picker that stands in the page by itself, without a field. */
  readonly #unseenInput = document.createElement('input');
  /** Code gives the focus for other reasons than to have the picker opened. */
  #isFocusedByCode = false;

  /** The class of the icon, by which a page can also ask for it. */
  protected abstract readonly _iconClass: string;
  /** The name by which a page can ask for the input. */
  protected abstract readonly _fieldSubId: string;

  /** What the icon does, and what the picker is called. */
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

  /** On any other element than an input, the picker stands in the page and is always there. */
  protected get _isInline(): boolean {
    return !(this.element instanceof HTMLInputElement);
  }

  override get _isTyped(): boolean {
    return !this._isInline;
  }

  protected override get input(): HTMLInputElement | HTMLTextAreaElement {
    return this._isInline ? this.#unseenInput : super.input;
  }

  /** Whether there is a picker that has to follow the options. */
  protected get _isPickerInSight(): boolean {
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

  /** The value by the clock of the field. Undefined for none, and for a text that is no value. */
  protected _GetWallTime(name: 'value' | 'min' | 'max' = 'value'): string | undefined {
    const text = this.readText(name);
    if (!text) return undefined;
    try {
      return toWallTime(text, timeZoneOf(this._GetReadyConverter()));
    } catch {
      return undefined;
    }
  }

  /** The present time by the clock of the field. */
  protected _GetNow(): string {
    return toWallTime(new Date().toISOString(), timeZoneOf(this._GetReadyConverter()));
  }

  /** Takes over what the user picked, as a wall time, in the form that the value has. */
  protected _TakePicked(wallTime: string, event: Event | null): void {
    const converter = this._GetReadyConverter();
    const value =
      this._GetWallTime() === undefined
        ? String(converter?.parse?.(wallTime) ?? wallTime)
        : likeValue(wallTime, this.readText('value'), timeZoneOf(converter));
    const text = converter?.format?.(value) ?? value;
    this._SetDisplayValue(text);
    this._SetRawValue(text, event);
    void this._SetValue(value, event, asPicked);
  }

  /** A typed day keeps the time of the value, as a picked one does, and a typed time its day. */
  override _parseValue(displayValue: unknown, event?: Event | null, setPending = false): unknown {
    const parsed = super._parseValue(displayValue, event, setPending);
    const converter = this._GetReadyConverter();
    if (typeof parsed !== 'string' || this._GetWallTime() === undefined || !converter?.format) return parsed;
    return typedOver(parsed, this.readText('value'), {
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
    this.#followFocus();
    this.#followTrigger();
  }

  protected override _AfterCreateConverterCached(): void {
    this._FollowLimits();
    super._AfterCreateConverterCached();
  }

  protected override _ResetConverter(): void {
    this._FollowLimits();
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
        this.#followTrigger();
        break;
      case 'keyboardEdit':
        this.#followTrigger();
        break;
      case 'min':
      case 'max':
        this._FollowLimits();
        this._AfterSetOptionValidators();
        break;
      case 'translations':
        this.#removePopup();
        this.#icon?.remove();
        this.#icon = undefined;
        this.#followTrigger();
        break;
    }
  }

  protected override _onKeyDownHandler(event: KeyboardEvent): void {
    super._onKeyDownHandler(event);
    if (this._isInline) return;
    const isArrow = event.key === 'ArrowUp' || event.key === 'ArrowDown';
    if (this.isPickerOpen) {
      if (event.key === 'Tab') this.hide();
      if (event.key !== 'Escape' && !isArrow) return;
      event.preventDefault();
      event.stopPropagation();
      if (isArrow) this._FocusPicker();
      else this.hide();
    } else if (isArrow && !event.isComposing) {
      event.preventDefault();
      event.stopPropagation();
      this.#openAfterText(event);
    }
  }

  protected _FollowLimits(): void {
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

  /** Takes over what was typed so far. What can't be read is told, and the picker stays closed over the message. */
  #openAfterText(event: KeyboardEvent): void {
    const done = this._SetValue(this._GetDisplayValue(), event);
    const open = () => {
      if (this.readOption('valid') !== 'invalidShown' || this._IsReadable()) this.show();
    };
    if (isPromise(done)) void done.then(open);
    else open();
  }

  protected _IsReadable(): boolean {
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
    if (isDropdown) popup.open(field, { ...dropdown, of: field });
    // The focus comes back to the icon: in the field it would bring up the keyboard.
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
    return createWidget(Popup, element, {
      role: 'dialog',
      initialFocus: 'none',
      animation: null,
      open: () => {
        this._PickerOpened();
        if (this._GetShowOn() === 'image' || !isDropdownLayout()) this._FocusPicker();
      },
      close: () => this._PickerClosed(),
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

  #followFocus(): void {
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
    // On a phone the press has to be over before a sheet can come up below the finger.
    input.addEventListener('click', () => opensOnFocus() && this.show(), { signal });
  }

  #showInline(): void {
    const root = this.widget();
    root.classList.add('kx-picker-inline');
    root.role = 'group';
    const labelledBy = this.readText('labelledBy');
    if (labelledBy) root.setAttribute('aria-labelledby', labelledBy);
    this.#inlinePicker = this._CreatePicker();
    // Hints come below it with the focus, and must not move the day that is being pressed.
    this.element.prepend(this.#inlinePicker);
    this._PreparePicker();
    this._PickerOpened();
  }

  #followTrigger(): void {
    if (this._isInline) return;
    const { input } = this;
    input.readOnly = this.readOption('readOnly') === true || this.readOption('keyboardEdit') === 'disabled';
    // Where a press in the field brings up the sheet, a phone's keyboard would only come in between.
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
    // It has the focus after a sheet was closed.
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
