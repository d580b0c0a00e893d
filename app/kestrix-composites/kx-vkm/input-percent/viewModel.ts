import { observable, watch } from 'kxs/kxobservable';
import { FormattingService } from '../../../shell/formatting/formattingService.ts';
import { type ControlEvent, FormInput, isByUser } from '../shared/field/index.ts';

/** The slider moves in steps of 5. Until the user moves it, it shows and keeps the record's exact value. */
export class InputPercentViewModel extends FormInput {
  /** The record's value, in percent. */
  readonly percent = observable(0);
  /** Position of the slider while the user moves it. */
  readonly transientValue = observable(0);
  #stopFollowing: (() => void) | undefined;

  get isFraction(): boolean {
    return this.item.attributeType === 'Percentage';
  }

  get shownPercent(): string {
    return FormattingService.getInstance().formatPercentInt(this.transientValue.value);
  }

  connected(): void {
    this.#stopFollowing = watch(() => {
      const value = Number(this.item.value.value ?? 0);
      this.percent.value = this.isFraction ? Math.round(value * 100) : value;
      this.transientValue.value = this.percent.value;
    });
  }

  disconnected(): void {
    this.#stopFollowing?.();
  }

  onMove({ detail }: ControlEvent<number>): void {
    this.transientValue.value = detail.value;
  }

  onValueChange(event: ControlEvent<number>): void {
    if (!isByUser(event)) return;
    const percent = event.detail.value;
    const value = this.isFraction ? percent / 100 : percent;
    this.item.value.value = value;
    this.raiseValueChange({ name: this.item.name, value, userActionUpdate: true });
  }
}
