/*
 * Defines a number field that can be typed into or changed in steps. Buttons and keys both end in
 * `stepBy`, which starts from the displayed text, moves within the limits, and writes the
 * formatted result as display text, raw value and value. Whenever text is displayed or a limit or
 * step changes, the buttons and ARIA attributes are derived again from that text. The limits also
 * feed a range validator, which is rebuilt when they change.
 */
import { isForInputMethod } from 'vdom-components/utils';
import { type ElementOf, element } from '../../elements/element.ts';
import { number, oneOf, record, string } from '../../elements/property.ts';
import { focusFieldByButton } from '../../kernel/dom/focusFieldByButton.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import { IntlNumberConverter } from '../../locale/numbers/intlNumberConverter.ts';
import { NumberRangeValidator } from '../../locale/validation/numberRangeValidator.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import type { ControlOptionsOf } from '../editableValue/editableValueOptions.ts';
import { InputBase } from '../text/inputBase.ts';
import { setKeyboard } from '../text/inputType.ts';
import {
  attributesOfInnerInput,
  converter,
  textDetails,
  textProperties,
  textTranslations,
} from '../text/textOptions.ts';
import { moveBySteps, type Steps } from './steps.ts';
import './inputNumber.css';

export const inputNumber = element(
  'kx-input-number',
  {
    ...textProperties,
    value: number.writeback(),
    converter,
    min: number,
    max: number,
    /** Amount that a press on a button or an arrow key adds. Users can still type numbers between two steps. */
    step: number.or(1),
    translations: record({ ...textTranslations, increase: string, decrease: string }).or({}),
    virtualKeyboard: oneOf('auto', 'number', 'text').or('auto'),
  },
  { ...textDetails, extension: { _INNER_ELEM: 'input', _GLOBAL_TRANSFER_ATTRS: attributesOfInnerInput } },
);

export type InputNumberOptions = ControlOptionsOf<typeof inputNumber>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-input-number': ElementOf<typeof inputNumber, InputNumber>;
  }
}

/** Number of steps by which each key changes the number. */
const stepsByKey: Readonly<Record<string, number>> = { ArrowUp: 1, ArrowDown: -1, PageUp: 10, PageDown: -10 };

/** A number field. Users can type the number, or change it in steps. */
export class InputNumber extends InputBase<InputNumberOptions> {
  static override readonly widgetName: string = 'kxInputNumber';
  static override readonly defaults: object = inputNumber.defaults;

  /**
   * Maps 1 and -1 to their buttons. This runs as soon as the base constructor returns, and
   * `#makeButton` needs `this.input` by then. Methods that read the map, such as
   * `_ComponentCreate`, would throw if the base constructor called them.
   */
  readonly #buttons = new Map([1, -1].map((direction) => [direction, this.#makeButton(direction)]));

  override _GetDefaultStyleClass(): string {
    return 'kx-inputnumber';
  }

  /** Adds steps to the displayed number. A negative count subtracts them. */
  stepBy(count: number, event?: Event): void {
    // Keys arrive here too, so hiding the buttons wouldn't be enough to protect a field that can't
    // be edited.
    if (!this._IsEditable()) return;
    // An empty field counts as 0. PageUp passes a count of 10, so with a step of 5 it asks for 50
    // more, within the limits.
    const next = moveBySteps(this.#readNumber() ?? 0, count, this.#steps);
    const text = this._GetReadyConverter()?.format?.(next) ?? String(next);
    this._SetDisplayValue(text);
    this._SetRawValue(text, event);
    // The value gets the formatted text and not `next`, so the converter must be able to parse
    // what it formats, such as "1,000" for 1000.
    void this._SetValue(text, event);
  }

  protected override _GetDefaultConverter(): ConverterLike {
    return new IntlNumberConverter();
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    this.input.role = 'spinbutton';
    for (const [direction, button] of this.#buttons) {
      button.ariaLabel = this.getTranslatedString(direction > 0 ? 'increase' : 'decrease');
      this._AppendToField(button);
    }
    this.#updateRangeValidator();
  }

  protected override _AfterCreateConverterCached(): void {
    super._AfterCreateConverterCached();
    this.#updateKeyboardType();
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    if (name === 'virtualKeyboard') this.#updateKeyboardType();
    if (name === 'min' || name === 'max') {
      // A range validator is built with the limits of the moment, so a changed limit needs a new
      // one before the validators are processed again.
      this.#updateRangeValidator();
      this._AfterSetOptionValidators();
    }
    // The step matters too, because a button is disabled when its step would change nothing.
    if (name === 'min' || name === 'max' || name === 'step') this.#updateButtonsAndAria();
  }

  protected override _AfterDisplayText(text: string): void {
    super._AfterDisplayText(text);
    this.#updateButtonsAndAria();
  }

  protected override _onKeyDownHandler(event: KeyboardEvent): void {
    super._onKeyDownHandler(event);
    const count = stepsByKey[event.key];
    // Keys without an entry give undefined and are left alone, as are keys that belong to an input
    // method or a shortcut.
    if (!count || isForInputMethod(event) || event.altKey || event.ctrlKey || event.metaKey) return;
    // Stops the browser from moving the caret or scrolling the page with the same key.
    event.preventDefault();
    this.stepBy(count, event);
  }

  get #steps(): Steps {
    return { min: this.option('min'), max: this.option('max'), step: this.option('step') };
  }

  /** Returns the typed number. If the text isn't a number, returns the value. */
  #readNumber(): number | null {
    // There are three outcomes: a parsed number, null if parsing gives something else, and the
    // current value if parsing throws. With a value of 3 and the text "a few", stepping therefore
    // starts from 3.
    try {
      const typed = this._parseValue(this._GetDisplayValue());
      return typeof typed === 'number' ? typed : null;
    } catch {
      return this.option('value');
    }
  }

  #updateRangeValidator(): void {
    const [min, max] = [this.option('min'), this.option('max')];
    const converter = this._GetReadyConverter();
    // One limit is enough for a validator. With neither, null is passed in its place.
    const hasLimit = typeof min === 'number' || typeof max === 'number';
    this._setValidatorOption('numberRange', hasLimit ? new NumberRangeValidator({ min, max, converter }) : null);
  }

  #updateKeyboardType(): void {
    const { input } = this;
    if (!(input instanceof HTMLInputElement)) return;
    setKeyboard(input, ['number', 'text'], [this.readOption('virtualKeyboard'), 'number']);
  }

  #updateButtonsAndAria(): void {
    const { input } = this;
    const { min = null, max = null } = this.#steps;
    const current = this.#readNumber();
    input.ariaValueMin = min === null ? null : String(min);
    input.ariaValueMax = max === null ? null : String(max);
    input.ariaValueNow = current === null ? null : String(current);
    // Null removes the attribute when the field is empty.
    input.ariaValueText = input.value || null;
    for (const [direction, button] of this.#buttons) {
      button.hidden = !this._IsEditable();
      // At a maximum of 1000, a step up gives 1000 again, so that button is disabled. If there is
      // no current number, both stay enabled.
      button.disabled = current !== null && moveBySteps(current, direction, this.#steps) === current;
    }
  }

  #makeButton(direction: number): HTMLButtonElement {
    const button = document.createElement('button');
    // A button without this type would submit a surrounding form.
    button.type = 'button';
    // Keyboard users have the arrow keys instead.
    button.tabIndex = -1;
    button.className = `vkm-icon-button kx-inputnumber-${direction > 0 ? 'up' : 'down'}`;
    focusFieldByButton(button, this.input);
    // The click is passed along so that the change events can name it as their original event.
    button.addEventListener('click', (event) => this.stepBy(direction, event));
    return button;
  }
}

defineWidget(inputNumber, InputNumber);
