import { observable, watch } from 'kxs/kxobservable';
import {
  type ChoiceProperties,
  type ControlEvent,
  choicesOf,
  FormInput,
  splitCodes,
  toDataProvider,
} from '../shared/field/index.ts';

type Codes = ReadonlySet<unknown> | null;

const join = (codes: Codes): string | null => (codes && codes.size > 0 ? [...codes].join(',') : null);

export class InputSelectManyViewModel extends FormInput<ChoiceProperties> {
  readonly chosen = observable<Codes>(null);
  /** All codes that the record has had so far, including those that the list of values no longer contains. */
  readonly #codesOfRecord = observable<ReadonlySet<unknown>>(new Set());
  #stopFollowing: (() => void) | undefined;

  get options() {
    const choices = choicesOf(this.item, this.context.properties.lovData);
    const codes = new Set(this.#codesOfRecord.value);
    for (const { value } of choices) codes.delete(value);
    // Every code needs an option, or the control would show none of the chosen ones.
    return toDataProvider([...choices, ...Array.from(codes, (code) => ({ label: String(code), value: code }))]);
  }

  connected(): void {
    this.#stopFollowing = watch(() => {
      const codes = new Set(splitCodes(this.item.value.value));
      // The control would report a new `Set` as a change, even if it contains the same codes.
      if (join(codes) === join(this.chosen.peek())) return;
      const previousCodes = this.#codesOfRecord.peek();
      const allCodes = new Set([...previousCodes, ...codes]);
      if (allCodes.size > previousCodes.size) this.#codesOfRecord.value = allCodes;
      this.chosen.value = codes.size > 0 ? codes : null;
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
