import { observable, watch } from 'kxs/kxobservable';
import { ChoiceInput, type ControlEvent, choicesOf, splitCodes, toDataProvider } from '../shared/field/index.ts';

type Codes = ReadonlySet<unknown> | null;

const join = (codes: Codes): string | null => (codes && codes.size > 0 ? [...codes].join(',') : null);

export class InputSelectManyViewModel extends ChoiceInput {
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
    this.forgetTypedText();
    if (detail.updatedFrom === 'internal') this.#choose(detail.value);
    else this.raiseValueChange({ name: this.item.name, value: join(detail.value), userActionUpdate: false });
  }

  protected override isChosen(value: unknown): boolean {
    return this.chosen.peek()?.has(value) ?? false;
  }

  protected override choose(value: unknown): void {
    this.#choose(new Set([...(this.chosen.peek() ?? []), value]));
  }

  #choose(codes: Codes): void {
    const { name, value: currentValue } = this.item;
    const value = join(codes);
    this.chosen.value = codes;
    currentValue.value = value;
    this.raiseValueChange({ name, value, userActionUpdate: true });
  }
}
