import { type Choice, type ChoiceProperties, choicesOf, FormInput } from '../shared/field/index.ts';

/** The steps of a scale. The one that the record has reached is marked, and so are all before it. */
export class InputChoiceListViewModel extends FormInput<ChoiceProperties> {
  get steps(): readonly Choice[] {
    return choicesOf(this.item, this.context.properties.lovData);
  }

  /** Of the step that was reached, -1 before the first. */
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
