import type { ViewModelPropertyChange } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import { util } from 'vkcore';
import {
  ChoiceInput,
  type ControlEvent,
  choicesOf,
  isByUser,
  noChoice,
  toDataProvider,
} from '../shared/field/index.ts';

export class InputChoiceListViewModel extends ChoiceInput {
  /** Undefined if the phone hasn't loaded the list yet. Then the field only opens when the list arrives. */
  readonly options = observable<ReturnType<typeof toDataProvider> | undefined>(toDataProvider([]));

  connected(): void {
    this.#offerChoices();
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    if (property === 'lovData') this.#offerChoices();
  }

  get missingNote(): string {
    return this.translate(util.Utility.isOffline() ? 'form.CHOICES_OFFLINE' : 'form.CHOICES_LOADING');
  }

  /**
   * "No matches" would be wrong for a list that isn't loaded yet, so the field opens later. The form requests the list
   * again when there's a connection.
   */
  explainMissingChoices(): void {
    const { lovData = [] } = this.context.properties;
    if (lovData.length === 0 && !this.item.parentLovName) this.options.value = undefined;
  }

  onValueChange(event: ControlEvent): void {
    this.forgetTypedText();
    this.raiseValueChange({ name: this.item.name, value: event.detail.value, userActionUpdate: isByUser(event) });
  }

  protected override isChosen(value: unknown): boolean {
    return value === this.item.value.peek();
  }

  protected override choose(value: unknown): void {
    const { name, value: currentValue } = this.item;
    currentValue.value = value;
    this.raiseValueChange({ name, value, userActionUpdate: true });
  }

  #offerChoices(): void {
    const { lovData } = this.context.properties;
    if (!lovData) return;
    const choices = choicesOf(this.item, lovData);
    const lacksEmptyChoice = choices.length > 0 && choices.every(({ value }) => value !== noChoice);
    // Lets users go back to no choice.
    const needsEmptyChoice = lacksEmptyChoice && this.item.value.peek() === noChoice;
    this.options.value = toDataProvider(needsEmptyChoice ? [{ label: '', value: noChoice }, ...choices] : choices);
  }
}
