import type { ViewModelContext } from 'kxs/kxcomposite';
import { debounce } from '../../../../shell/debounce.ts';
import { USER_INPUT_TIMEOUT_INTERVAL } from '../../../../vocabulary/limits.ts';
import { type ControlEvent, type FieldProperties, FormInput, isByUser } from './formInput.ts';

/** An input that tells of its text while the user writes, after each pause, and once more when they are done. */
export abstract class TypedInput<Properties extends FieldProperties = FieldProperties> extends FormInput<Properties> {
  readonly #reportLater = debounce((event: ControlEvent<string>) => this.onInput(event), USER_INPUT_TIMEOUT_INTERVAL);
  /** Whether the last text was the user's. */
  #isWriting = false;

  /** Listens to "rawValueChanged". A control also tells the text that it is made with, which nobody has changed. */
  readonly debouncedInput = (event: ControlEvent<string>): void => {
    this.#isWriting = isByUser(event);
    // The text must not give way to another value before it is told.
    if (isByUser(event)) this.state.touched.value = true;
    if (isByUser(event) || event.detail.previousValue !== null) this.#reportLater(event);
  };

  constructor(context: ViewModelContext<Properties>) {
    super(context);
    // A text that the user has taken back is no new value for the control, but the form has heard of the one in between.
    context.element.addEventListener('focusout', () => {
      if (this.#isWriting) this.#reportLater.flush();
    });
  }

  disconnected(): void {
    this.#reportLater.cancel();
  }

  onInput(event: ControlEvent<string>): void {
    this.report(event, event.detail.value);
  }

  /** Listens to "valueChanged". */
  onValueChange(event: ControlEvent): void {
    // It says all that the report would say that waits.
    if (isByUser(event)) this.#reportLater.cancel();
    this.report(event, event.detail.value);
  }

  /** Tells what the user wrote. If they did not, the field has got another value, which is told as it is. */
  protected report(event: ControlEvent, written: unknown): void {
    const { name, value } = this.item;
    const userActionUpdate = isByUser(event);
    this.raiseValueChange({ name, value: userActionUpdate ? written : value.peek(), userActionUpdate });
  }
}
