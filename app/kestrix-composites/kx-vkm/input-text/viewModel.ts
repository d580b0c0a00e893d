import { TypedInput } from '../shared/field/index.ts';

export class InputTextViewModel extends TypedInput {
  /** What phones bring up. */
  get keyboard(): 'email' | 'url' | 'text' {
    const displayType = this.item.displayType.value;
    return displayType === 'email' || displayType === 'url' ? displayType : 'text';
  }
}
