import { type ControlEvent, type FieldProperties, keepToNumbers, TypedInput } from '../shared/field/index.ts';
import { getNumberSigns, getTypedNumbers, phoneSigns, pointNumbers } from './typedNumbers.ts';

export interface InputNumberProperties extends FieldProperties {
  readonly type?: 'currency' | 'number' | 'phone' | 'stepNumber';
  /** Of a number that changes by steps. */
  readonly limit?: { readonly min: number; readonly max: number; readonly step: number };
}

const keyboards = { currency: 'number', number: 'number', phone: 'tel', stepNumber: undefined } as const;

export class InputNumberViewModel extends TypedInput<InputNumberProperties> {
  /** Phone numbers have no fractions. */
  readonly textConverter = this.context.properties.type === 'phone' ? pointNumbers : getTypedNumbers();

  /** What phones bring up, where the number is plain text. */
  get keyboard(): 'number' | 'tel' | undefined {
    const { type } = this.context.properties;
    return type && keyboards[type];
  }

  onKeyDown(event: KeyboardEvent): void {
    keepToNumbers(event, this.context.properties.type === 'phone' ? phoneSigns : getNumberSigns());
  }

  /** Emptied, a number keeps its value until the user leaves it. */
  override onInput(event: ControlEvent<string>): void {
    const { value: text } = event.detail;
    this.report(event, this.textConverter.parse(text) || this.item.value.peek());
  }
}
