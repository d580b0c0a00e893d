import { observableArray, watch } from 'kxs/kxobservable';
import type { FormField } from '../../../layout/layoutField.ts';
import { isValues } from '../../../templates/record.ts';
import {
  type Choice,
  type ChoiceProperties,
  choicesOf,
  FormInput,
  noChoice,
  splitCodes,
  toDataProvider,
} from '../shared/field/index.ts';

export interface InputCardButtonStripProperties extends ChoiceProperties {
  /** Element id of the list of choices. */
  readonly componentId?: string;
  readonly item: FormField & { readonly doNotShowLabel?: boolean };
  /** Read once. */
  readonly mode?: 'single' | 'multi';
  /** If true, users can change their choice but not clear it. */
  readonly disableDeselect?: boolean;
}

/** Choices side by side. In "multi" mode, the strip reports the selection, but doesn't write it into the field. */
export class InputCardButtonStripViewModel extends FormInput<InputCardButtonStripProperties> {
  readonly chosen = observableArray<unknown>([]);
  readonly #isMultiple = this.context.properties.mode === 'multi';
  #stopFollowing: (() => void) | undefined;

  /** With keys, the choices keep their buttons when the list is loaded again. The user may be pressing one. */
  get rows() {
    return toDataProvider(choicesOf(this.item, this.item.lovData?.value.filter(isValues)));
  }

  isChosen({ value }: Choice): boolean {
    return this.chosen.value.includes(value);
  }

  connected(): void {
    this.#stopFollowing = watch(() => {
      this.chosen.value = splitCodes(this.item.value.value);
    });
  }

  disconnected(): void {
    this.#stopFollowing?.();
  }

  cardButtonClickListener(event: Event, { data }: { readonly data: Choice }): void {
    event.stopPropagation();
    if (this.#isMultiple) this.#toggle(data.value);
    else this.#choose(data.value);
  }

  #choose(code: unknown): void {
    const { value } = this.item;
    const isDeselected = value.peek() === code && !this.context.properties.disableDeselect;
    this.chosen.value = isDeselected ? [] : [code];
    value.value = isDeselected ? noChoice : code;
    this.#report(value.peek());
  }

  #toggle(code: unknown): void {
    const chosen = this.chosen.peek();
    if (this.context.properties.disableDeselect && chosen.length === 1 && chosen[0] === code) return;
    this.chosen.value = chosen.includes(code) ? chosen.filter((other) => other !== code) : [...chosen, code];
    this.#report(this.chosen.peek().join(',') || noChoice);
  }

  #report(value: unknown): void {
    this.raiseValueChange({ name: this.item.name, value, userActionUpdate: true });
  }
}
