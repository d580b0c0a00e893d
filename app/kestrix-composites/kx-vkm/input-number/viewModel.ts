import type { ViewModelContext } from 'kxs/kxcomposite';
import { unwrap } from 'kxs/kxobservable';
import type { FormConverters } from '../input-form/formTypes.ts';
import {
  allowOnlyNumbers,
  type ControlEvent,
  type FieldProperties,
  isByUser,
  TypedInput,
} from '../shared/field/index.ts';
import { makeNumberConverter, phoneConverter } from './typedNumbers.ts';

export interface InputNumberProperties extends FieldProperties {
  readonly type?: 'currency' | 'number' | 'phone' | 'stepNumber';
  /** Only for "stepNumber". */
  readonly limit?: { readonly min: number; readonly max: number; readonly step: number };
  readonly converter?: FormConverters;
}

const keyboards = { currency: 'number', number: 'number', phone: 'tel', stepNumber: undefined } as const;

export class InputNumberViewModel extends TypedInput<InputNumberProperties> {
  readonly #isPhone = this.context.properties.type === 'phone';
  readonly #hasThirdDecimal = /\.\d{3}/.test(String(this.item.value.peek()));
  readonly textConverter = this.#makeConverter(false);

  constructor(context: ViewModelContext<InputNumberProperties>) {
    super(context);
    if (this.#isPhone) return;
    // Deferred, since code such as a password manager selects the text right after focusing the field. `#showText` has
    // to keep that selection.
    context.element.addEventListener('focusin', () => queueMicrotask(() => this.#showText(true)));
    context.element.addEventListener('focusout', () => this.#showText(false));
  }

  get label(): string {
    const { label = '', foreignCurrency } = this.item;
    return foreignCurrency?.value ? `${label} (${foreignCurrency.value})` : label;
  }

  /** Type of the on-screen keyboard. Undefined for numbers that change in steps. */
  get keyboard(): 'number' | 'tel' | undefined {
    const { type } = this.context.properties;
    return type && keyboards[type];
  }

  onKeyDown(event: KeyboardEvent): void {
    allowOnlyNumbers(event);
  }

  /** An emptied field keeps its value until the user leaves it. */
  override onInput(event: ControlEvent<string>): void {
    // An event that isn't by the user only changes the text's format. `onValueChange` handles new values.
    if (!isByUser(event)) return;
    const { value: text } = event.detail;
    this.report(event, this.textConverter.parse(text) || this.item.value.peek());
  }

  #makeConverter(isWriting: boolean) {
    const isAmount = this.context.properties.type === 'currency';
    const kind = isAmount ? 'amount' : unwrap(this.item.type) === 'integer' ? 'whole' : 'decimal';
    return this.#isPhone
      ? phoneConverter
      : makeNumberConverter(isWriting, kind, this.#hasThirdDecimal, () => this.item.currency);
  }

  #showText(isWriting: boolean): void {
    const control = this.context.element.querySelector('kx-input-text');
    const input = control?.querySelector('input');
    if (!control || !input || (isWriting && input !== document.activeElement)) return;
    // Moving into a field with the keyboard selects its text, so that typing replaces it.
    const isSelected = isWriting && input.selectionStart === 0 && input.selectionEnd === input.value.length;
    control.converter = this.#makeConverter(isWriting);
    if (isSelected) input.select();
  }
}
