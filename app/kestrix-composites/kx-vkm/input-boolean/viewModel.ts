import { say } from '../../../i18n/formatting.ts';
import { type ControlEvent, FormInput, isByUser } from '../shared/field/index.ts';

/** Some records store flags as text. */
const isTicked = (value: unknown): boolean => Boolean(value) && !/^(n|no|false)$/i.test(String(value));

const [on, off] = [['true'], []] as const;

export class InputBooleanViewModel extends FormInput {
  get ticked(): readonly string[] {
    return isTicked(this.item.value.value) ? on : off;
  }

  /** Read-only checkboxes would hide an unchecked option, and users couldn't tell "no" from a missing field. */
  get readOnlyText(): string {
    return say(isTicked(this.item.value.value) ? 'labels.YES' : 'labels.NO');
  }

  onValueChange(event: ControlEvent<readonly unknown[]>): void {
    const { name } = this.item;
    const value = event.detail.value.length > 0;
    const userActionUpdate = isByUser(event);
    if (userActionUpdate) this.item.value.value = value;
    this.raiseValueChange({ name, value, userActionUpdate });
  }
}
