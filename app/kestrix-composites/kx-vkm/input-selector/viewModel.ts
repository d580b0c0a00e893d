import { unwrap } from 'kxs/kxobservable';
import { isEmpty, type Values } from '../../../templates/record.ts';
import { columnsOf } from '../../../templates/values/listsOfValues.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import { type ControlEvent, type FieldProperties, FormInput, isByUser } from '../shared/field/index.ts';

export interface InputSelectorProperties extends FieldProperties {
  readonly lovData?: readonly Values[];
}

/**
 * Shows the name of the record that the field refers to. The field's value is that name. The record's key is in another
 * attribute, and is cleared when the user changes the name.
 */
export class InputSelectorViewModel extends FormInput<InputSelectorProperties> {
  get isReadOnly(): boolean {
    return Boolean(unwrap(this.item.selectorReadOnly));
  }

  /** Whether users can type a name, including one that no record has. */
  get isFreeForm(): boolean {
    return Boolean(this.item.enabledFreeFormSelector);
  }

  get look(): 'field' | 'product' | 'none' {
    const { selectorStyleType } = this.item.props;
    if (!selectorStyleType) return 'field';
    return selectorStyleType === 'selectorStyle2' ? 'product' : 'none';
  }

  get isEmpty(): boolean {
    return isEmpty(this.item.value.value);
  }

  get displayValue(): unknown {
    const value = this.item.value.value;
    const { code, meaning } = columnsOf(this.item);
    const entry = this.context.properties.lovData?.find((row) => row[code] === value);
    return entry?.[meaning] ?? value;
  }

  launchPicker(): void {
    if (!this.isReadOnly) emitEvent(this.context.element, 'launchPicker', this.item.props);
  }

  clearInput(): void {
    // The clear button disappears with the value, so the focus has to leave it first.
    this.context.element.querySelector<HTMLElement>('.kx-text-field-middle')?.focus({ preventScroll: true });
    this.#write('');
  }

  onValueChange(event: ControlEvent): void {
    const { value } = event.detail;
    if (isByUser(event)) this.#write(value);
    else this.raiseValueChange({ name: this.item.name, value, userActionUpdate: false });
  }

  /** Also clears the key, since it belongs to the record that was chosen before. */
  #write(value: unknown): void {
    const { name, props } = this.item;
    this.item.value.value = value;
    this.raiseValueChange({ name, value, userActionUpdate: true });
    const keyName = props.fieldMapping?.[0]?.sourceKey;
    if (keyName) this.raiseValueChange({ name: keyName, value: '', userActionUpdate: true });
  }
}
