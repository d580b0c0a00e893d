import { type ControlEvent, type FieldProperties, keepToNumbers, TypedInput } from '../shared/field/index.ts';

export interface InputNumberProperties extends FieldProperties {
  readonly type?: 'currency' | 'number' | 'phone';
}

export class InputNumberViewModel extends TypedInput<InputNumberProperties> {
  onKeyDown(event: KeyboardEvent): void {
    keepToNumbers(event);
  }

  /** Emptied, a number keeps its value until the user leaves it. */
  override onInput(event: ControlEvent<string>): void {
    this.report(event, event.detail.value || this.item.value.peek());
  }
}
