/*
 * Passes the user's text through extractEmailAddress while the item's display type is email; for
 * other types, the text is reported as typed.
 */
import { type ControlEvent, extractEmailAddress, TypedInput } from '../shared/field/index.ts';

const emailConverter = { format: (value: unknown): string => String(value ?? ''), parse: extractEmailAddress };

export class InputTextViewModel extends TypedInput {
  /** Type of the on-screen keyboard. */
  get keyboard(): 'email' | 'url' | 'text' {
    const displayType = this.item.displayType.value;
    return displayType === 'email' || displayType === 'url' ? displayType : 'text';
  }

  get converter() {
    return this.keyboard === 'email' ? emailConverter : null;
  }

  protected override report(event: ControlEvent, typedText: unknown): void {
    // A typed value that isn't a string is reported unchanged, even for an email field.
    const isEmail = this.keyboard === 'email' && typeof typedText === 'string';
    super.report(event, isEmail ? extractEmailAddress(typedText) : typedText);
  }
}
