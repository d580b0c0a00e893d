import { type Choice, type ChoiceProperties, choicesOf, FormInput, toDataProvider } from '../shared/field/index.ts';

/** Steps of a scale. The record's current step and all steps before it are marked. */
export class InputChoiceListViewModel extends FormInput<ChoiceProperties> {
  get steps(): readonly Choice[] {
    return choicesOf(this.item, this.context.properties.lovData);
  }

  /** With keys, the steps keep their buttons when the list is loaded again. The user may be pressing one. */
  get stepData() {
    return toDataProvider(this.steps);
  }

  /** Index of the current step, or -1 if there's none. */
  get position(): number {
    const value = this.item.value.value;
    return this.steps.findIndex((step) => step.value === value);
  }

  classesOf(index: number) {
    return {
      'kx-vkm-select-ordered-item': true,
      selected: index <= this.position,
      'last-selected': index === this.position,
    };
  }

  selectItem(event: Event, { data }: { readonly data: Choice }): void {
    event.stopPropagation();
    const { name, value } = this.item;
    const previousValue = value.peek();
    value.value = data.value;
    this.raiseValueChange({ name, value: data.value, previousValue, userActionUpdate: true });
  }
}
