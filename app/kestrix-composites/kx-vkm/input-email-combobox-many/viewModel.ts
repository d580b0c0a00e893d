/*
 * Connects a form field to a control for several choices. The field's value goes to the control as
 * a list, and `onValueChange` brings changes back. Only the user's changes are tidied up and
 * stored before they are reported.
 */
import {
  type ControlEvent,
  extractEmailAddress,
  type FieldProperties,
  FormInput,
  toDataProvider,
} from '../shared/field/index.ts';

export interface InputEmailComboboxManyProperties extends FieldProperties {
  /** Suggested addresses. */
  readonly lovData?: readonly string[];
}

const noAddresses: readonly string[] = [];

/**
 * Returns the addresses of recipients that were copied from a mail app, such as "Doyle, Niamh <niamh@example.com>". The
 * control has already separated them at each comma.
 */
const findAddresses = (texts: readonly string[]): readonly string[] => {
  const isPartOfName = (text: string, index: number) => !text.includes('@') && texts[index + 1]?.includes('<');
  const parts = texts.filter((text, index) => !isPartOfName(text, index));
  return [...new Set(parts.map(extractEmailAddress))];
};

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

  /**
   * Other updates than "internal" ones are reported as they are and not written back. An empty
   * list becomes null.
   */
  onValueChange({ detail }: ControlEvent<readonly string[]>): void {
    const userActionUpdate = detail.updatedFrom === 'internal';
    const addresses = userActionUpdate ? findAddresses(detail.value) : detail.value;
    const value = addresses.length > 0 ? addresses : null;
    if (userActionUpdate) this.item.value.value = value;
    this.raiseValueChange({ name: this.item.name, value, userActionUpdate });
  }
}
