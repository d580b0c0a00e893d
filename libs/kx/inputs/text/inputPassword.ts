/*
 * Defines the `kx-input-password` element and its widget, which masks the text by switching the
 * `type` attribute of the input between "password" and "text". That attribute is the only record
 * of whether the text is masked, and the button reads it to toggle. The button exists only while
 * `maskIcon` is "visible" and the field is editable, and adding or removing it masks the text
 * again.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { oneOf, record, string } from '../../elements/property.ts';
import { focusFieldByButton } from '../../kernel/dom/focusFieldByButton.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import type { ControlOptionsOf } from '../editableValue/editableValueOptions.ts';
import { InputBase } from './inputBase.ts';
import { disableAutocorrection } from './inputType.ts';
import { attributesOfInnerInput, textDetails, textProperties, textTranslations } from './textOptions.ts';

export const inputPassword = element(
  'kx-input-password',
  {
    ...textProperties,
    value: string.writeback(),
    /** Icon that reveals the typed password. */
    maskIcon: oneOf('hidden', 'visible').or('hidden'),
    translations: record({
      ...textTranslations,
      accessibleHidePassword: string,
      accessibleShowPassword: string,
    }).or({}),
  },
  { ...textDetails, extension: { _INNER_ELEM: 'input', _GLOBAL_TRANSFER_ATTRS: attributesOfInnerInput } },
);

export type InputPasswordOptions = ControlOptionsOf<typeof inputPassword>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-input-password': ElementOf<typeof inputPassword, InputPassword>;
  }
}

/** A password field. The user can reveal the typed text. */
export class InputPassword extends InputBase<InputPasswordOptions> {
  static override readonly widgetName: string = 'kxInputPassword';
  static override readonly defaults: object = inputPassword.defaults;

  #maskIcon: HTMLButtonElement | undefined;

  override _GetDefaultStyleClass(): string {
    return 'kx-inputpassword';
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    // While the password is visible, phones would learn it as a word, and some browsers would send it to a spelling
    // checker.
    if (this.input instanceof HTMLInputElement) disableAutocorrection(this.input);
    // Starts masked, whatever type the input had before.
    this.#mask(true);
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    if (name === 'maskIcon') this.#refreshMaskIcon();
  }

  /** A password is never shown as plain text, even if it's read-only. */
  protected override _UseReadonlyDiv(): boolean {
    return false;
  }

  override _GetTextForLog(): string {
    return '';
  }

  protected override _AfterDisplayText(text: string): void {
    super._AfterDisplayText(text);
    // `InputBase` also gets here after a change of `disabled` or `readOnly`, so the button follows
    // the access to the field without a case of its own in `_AfterSetOption`.
    this.#refreshMaskIcon();
  }

  #refreshMaskIcon(): void {
    const shouldShow = this.option('maskIcon') === 'visible' && this._IsEditable();
    // This runs with every displayed text. Without the early return, the call of `#mask` below
    // would hide a revealed password again at the next typed character.
    if (shouldShow === (this.#maskIcon !== undefined)) return;
    this.#maskIcon?.remove();
    this.#maskIcon = shouldShow ? this.#makeMaskIcon() : undefined;
    // Once the button is gone, the user couldn't hide a revealed password any more. A new button
    // gets its label and symbol here.
    this.#mask(true);
  }

  #makeMaskIcon(): HTMLButtonElement {
    const button = document.createElement('button');
    // The default type is "submit", which would send a surrounding form.
    button.type = 'button';
    button.className = 'vkm-icon-button kx-inputpassword-mask-icon';
    const symbol = document.createElement('span');
    symbol.className = 'vkm-icon';
    symbol.ariaHidden = 'true';
    button.append(symbol);
    focusFieldByButton(button, this.input);
    // The type "text" gives true and masks the password, "password" gives false and reveals it.
    button.addEventListener('click', () => this.#mask(this.element.getAttribute('type') !== 'password'));
    this._AppendToField(button);
    return button;
  }

  #mask(isMasked: boolean): void {
    this.element.setAttribute('type', isMasked ? 'password' : 'text');
    const icon = this.#maskIcon;
    if (!icon) return;
    // The label names what the next press does, not the current state: a masked password gets the
    // "show" label.
    icon.ariaLabel = this.getTranslatedString(isMasked ? 'accessibleShowPassword' : 'accessibleHidePassword');
    const [symbol] = icon.children;
    if (symbol) symbol.textContent = isMasked ? 'view' : 'view_hide';
  }
}

defineWidget(inputPassword, InputPassword);
