import type { ViewModelPropertyChange } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import {
  type ChoiceProperties,
  type ControlEvent,
  choicesOf,
  FormInput,
  isByUser,
  noChoice,
  offer,
} from '../shared/field/index.ts';

export class InputChoiceListViewModel extends FormInput<ChoiceProperties> {
  readonly options = observable(offer([]));

  connected(): void {
    this.#offerChoices();
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    if (property === 'lovData') this.#offerChoices();
  }

  onValueChange(event: ControlEvent): void {
    this.raiseValueChange({ name: this.item.name, value: event.detail.value, userActionUpdate: isByUser(event) });
  }

  #offerChoices(): void {
    const { lovData } = this.context.properties;
    if (!lovData) return;
    const choices = choicesOf(this.item, lovData);
    const isWithoutNone = choices.length > 0 && choices.every(({ value }) => value !== noChoice);
    // Whoever chooses something can go back to nothing.
    const isNoneAdded = isWithoutNone && this.item.value.peek() === noChoice;
    this.options.value = offer(isNoneAdded ? [{ label: '', value: noChoice }, ...choices] : choices);
  }
}
