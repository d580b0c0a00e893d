import type { ViewModelPropertyChange } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import { util } from 'vkcore';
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
  /** Undefined while the phone lacks them: then the field does not open. */
  readonly options = observable<ReturnType<typeof offer> | undefined>(offer([]));

  connected(): void {
    this.#offerChoices();
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    if (property === 'lovData') this.#offerChoices();
  }

  /** "No matches" would be a word on a list that nobody has seen yet. The form asks for it again once there is a connection. */
  explainLack(): void {
    const { lovData = [] } = this.context.properties;
    if (lovData.length === 0 && !this.item.parentLovName && !util.Utility.isOnline()) this.options.value = undefined;
  }

  onValueChange(event: ControlEvent): void {
    this.raiseValueChange({ name: this.item.name, value: event.detail.value, userActionUpdate: isByUser(event) });
  }

  #offerChoices(): void {
    const { lovData } = this.context.properties;
    if (!lovData) return;
    const choices = choicesOf(this.item, lovData);
    const isWithoutNone = choices.length > 0 && choices.every(({ value }) => value !== noChoice);
    // A user who chooses something can go back to nothing.
    const isNoneAdded = isWithoutNone && this.item.value.peek() === noChoice;
    this.options.value = offer(isNoneAdded ? [{ label: '', value: noChoice }, ...choices] : choices);
  }
}
