import { observable, watch } from 'kxs/kxobservable';
import { FormInput } from '../shared/field/index.ts';

/** Moves in steps of 5, but shows what the record has, and changes it only when the user moves the slider. */
export class InputPercentViewModel extends FormInput {
  readonly percent = observable(0);
  #stopFollowing: (() => void) | undefined;

  get isFraction(): boolean {
    return this.item.attributeType === 'Percentage';
  }

  connected(): void {
    this.#stopFollowing = watch(() => {
      const value = Number(this.item.value.value ?? 0);
      this.percent.value = this.isFraction ? Math.round(value * 100) : value;
    });
  }

  disconnected(): void {
    this.#stopFollowing?.();
  }

  onMove({ currentTarget }: Event): void {
    if (currentTarget instanceof HTMLInputElement) this.percent.value = currentTarget.valueAsNumber;
  }

  onValueChange(): void {
    const percent = this.percent.peek();
    const value = this.isFraction ? percent / 100 : percent;
    this.item.value.value = value;
    this.raiseValueChange({ name: this.item.name, value, userActionUpdate: true });
  }
}
