import { observable, watch } from 'kxs/kxobservable';
import {
  type ChoiceProperties,
  type ControlEvent,
  choicesOf,
  FormInput,
  offer,
  splitCodes,
} from '../shared/field/index.ts';

type Codes = ReadonlySet<unknown> | null;

const join = (codes: Codes): string | null => (codes && codes.size > 0 ? [...codes].join(',') : null);

export class InputSelectManyViewModel extends FormInput<ChoiceProperties> {
  readonly chosen = observable<Codes>(null);
  #stopFollowing: (() => void) | undefined;

  get options() {
    return offer(choicesOf(this.item, this.context.properties.lovData));
  }

  connected(): void {
    this.#stopFollowing = watch(() => {
      const codes = new Set(splitCodes(this.item.value.value));
      // The same codes in another set would count as a change of the control.
      if (join(codes) !== join(this.chosen.peek())) this.chosen.value = codes.size > 0 ? codes : null;
    });
  }

  disconnected(): void {
    this.#stopFollowing?.();
  }

  onValueChange({ detail }: ControlEvent<Codes>): void {
    const { name } = this.item;
    const value = join(detail.value);
    const userActionUpdate = detail.updatedFrom === 'internal';
    if (userActionUpdate) {
      this.chosen.value = detail.value;
      this.item.value.value = value;
    }
    this.raiseValueChange({ name, value, userActionUpdate });
  }
}
