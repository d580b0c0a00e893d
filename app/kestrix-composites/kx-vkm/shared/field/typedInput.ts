import { debounce } from '../../../../shell/debounce.ts';
import { USER_INPUT_TIMEOUT_INTERVAL } from '../../../../vocabulary/limits.ts';
import { type ControlEvent, type FieldProperties, FormInput, isByUser } from './formInput.ts';

/** An input that tells of its text while the user writes, after each pause, and once more when they are done. */
export abstract class TypedInput<Properties extends FieldProperties = FieldProperties> extends FormInput<Properties> {
  readonly #report = debounce((event: ControlEvent<string>) => this.onInput(event), USER_INPUT_TIMEOUT_INTERVAL);

  /** Listens to "rawValueChanged". A control also tells the text that it is made with, which nobody has changed. */
  readonly debouncedInput = (event: ControlEvent<string>): void => {
    if (isByUser(event) || event.detail.previousValue !== null) this.#report(event);
  };

  disconnected(): void {
    this.#report.cancel();
  }

  /** Listens to "valueChanged". */
  onValueChange(event: ControlEvent): void {
    const userActionUpdate = isByUser(event);
    // It says all that the report would say that waits.
    if (userActionUpdate) this.#report.cancel();
    this.raiseValueChange({ name: this.item.name, value: event.detail.value, userActionUpdate });
  }

  /** What is reported of a text that the user has not finished. */
  protected readTyped(text: string): unknown {
    return text;
  }

  onInput(event: ControlEvent<string>): void {
    const userActionUpdate = isByUser(event);
    const value = userActionUpdate ? this.readTyped(event.detail.value) : this.item.value.peek();
    this.raiseValueChange({ name: this.item.name, value, userActionUpdate });
  }
}
