import { TypedInput } from '../shared/field/index.ts';

export class InputTextViewModel extends TypedInput {
  /** Type of the on-screen keyboard. */
  get keyboard(): 'email' | 'url' | 'text' {
    const displayType = this.item.displayType.value;
    return displayType === 'email' || displayType === 'url' ? displayType : 'text';
  }
}
