/*
 * Defines the `kx-input-text` element and its widget, which adds a clear button and a choice of
 * keyboard to `InputBase`. The keyboard is chosen again when the converter or `virtualKeyboard`
 * changes, and the resulting input mode also decides whether the typed text is trimmed. The clear
 * button is checked again after every displayed text, so it follows both the text and the access
 * to the field.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { anything, oneOf, record, string } from '../../elements/property.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import type { ControlOptionsOf } from '../editableValue/editableValueOptions.ts';
import { InputBase } from './inputBase.ts';
import { keyboards, setKeyboard } from './inputType.ts';
import { attributesOfInnerInput, converter, lengthMembers, textDetails, textProperties } from './textOptions.ts';

export const inputText = element(
  'kx-input-text',
  {
    ...textProperties,
    value: anything().writeback(),
    converter,
    clearIcon: oneOf('always', 'conditional', 'never').or('never'),
    length: record(lengthMembers),
    list: string.onInnerElement('attribute'),
    virtualKeyboard: oneOf('auto', 'email', 'number', 'search', 'tel', 'text', 'url').or('auto'),
  },
  {
    ...textDetails,
    extension: { _INNER_ELEM: 'input', _GLOBAL_TRANSFER_ATTRS: [...attributesOfInnerInput, 'autocapitalize'] },
  },
);

export type InputTextOptions = ControlOptionsOf<typeof inputText>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-input-text': ElementOf<typeof inputText, InputText>;
  }
}

/** A single-line text field. With a converter, its value can have any type. */
export class InputText extends InputBase<InputTextOptions> {
  static override readonly widgetName: string = 'kxInputText';
  static override readonly defaults: object = inputText.defaults;

  #clearIcon: HTMLElement | undefined;

  override _GetDefaultStyleClass(): string {
    return 'kx-inputtext';
  }

  protected override _GetWrittenText(): string {
    const text = super._GetWrittenText();
    // Phones add a space after each word.
    return this.input.inputMode === 'email' ? text.trim() : text;
  }

  protected override _AfterCreateConverterCached(): void {
    super._AfterCreateConverterCached();
    this._SetInputType(keyboards);
  }

  protected override _ResetConverter(): void {
    super._ResetConverter();
    // Otherwise the keyboard suggested by the previous converter would stay.
    this._SetInputType(keyboards);
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    if (name === 'virtualKeyboard') this._SetInputType(keyboards);
    if (name === 'clearIcon') this.#refreshClearIcon();
  }

  protected override _AfterDisplayText(text: string): void {
    super._AfterDisplayText(text);
    this.#refreshClearIcon();
  }

  /** Chooses the keyboard that phones show, from the allowed ones. */
  protected _SetInputType(allowed: readonly string[]): void {
    const { input } = this;
    if (!(input instanceof HTMLInputElement)) return;
    // Without a ready converter, its `resolvedOptions` or a hint in them, this is undefined, and
    // `setKeyboard` skips it.
    const { virtualKeyboardHint }: { virtualKeyboardHint?: unknown } =
      this._GetReadyConverter()?.resolvedOptions?.() ?? {};
    // The order matters, because the first allowed entry wins. The default "auto" isn't in
    // `keyboards`, so it gives way to the converter's hint, and without a usable hint to "text".
    setKeyboard(input, allowed, [this.readOption('virtualKeyboard'), virtualKeyboardHint]);
  }

  #refreshClearIcon(): void {
    const clearIcon = this.option('clearIcon');
    // Compares the raw value, not the committed one, so a "conditional" button appears with the
    // first typed character.
    const shouldShow = clearIcon === 'always' || (clearIcon === 'conditional' && this.readText('rawValue') !== '');
    if (shouldShow && this._IsEditable()) {
      // Keeps an existing button, because this runs for every displayed text and would otherwise
      // add another one each time.
      this.#clearIcon ??= this.#makeClearIcon();
    } else {
      this.#clearIcon?.remove();
      this.#clearIcon = undefined;
    }
  }

  #makeClearIcon(): HTMLElement {
    const icon = document.createElement('span');
    // Applications detect that a text was cleared by a press on an element with exactly this class.
    icon.className = 'kx-inputtext-clear-icon';
    icon.role = 'button';
    icon.ariaLabel = this.getTranslatedString('accessibleClearIcon');
    // Keeps the focus in the field. If the field lost it, the text would be committed before it is cleared.
    icon.addEventListener('mousedown', (event) => event.preventDefault());
    icon.addEventListener('click', (event) => this.#clear(event));
    this._AppendToField(icon);
    return icon;
  }

  #clear(event: Event): void {
    this._SetDisplayValue('');
    // This leads to `_AfterDisplayText`, which removes a "conditional" button during its own
    // click.
    this._SetRawValue('', event);
    this.input.focus();
    // Commits the empty text at once, without waiting until the field loses the focus.
    void this._SetValue('', event);
  }
}

defineWidget(inputText, InputText);
