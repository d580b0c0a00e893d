import { type ControlEvent, type FieldProperties, FormInput, toDataProvider } from '../shared/field/index.ts';

export interface InputEmailComboboxManyProperties extends FieldProperties {
  /** Suggested addresses. */
  readonly lovData?: readonly string[];
}

const noAddresses: readonly string[] = [];

export class InputEmailComboboxManyViewModel extends FormInput<InputEmailComboboxManyProperties> {
  get addresses(): readonly string[] {
    const value = this.item.value.value;
    return Array.isArray(value) ? value : noAddresses;
  }

  get suggestions() {
    return toDataProvider(
      (this.context.properties.lovData ?? []).map((address) => ({ label: address, value: address })),
    );
  }

  onValueChange({ detail }: ControlEvent<readonly string[]>): void {
    const value = detail.value.length > 0 ? detail.value : null;
    const userActionUpdate = detail.updatedFrom === 'internal';
    if (userActionUpdate) this.item.value.value = value;
    this.raiseValueChange({ name: this.item.name, value, userActionUpdate });
  }
}
