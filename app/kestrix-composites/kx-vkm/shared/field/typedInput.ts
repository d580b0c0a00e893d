import type { ViewModelContext } from 'kxs/kxcomposite';
import { debounce } from '../../../../shell/debounce.ts';
import { USER_INPUT_TIMEOUT_INTERVAL } from '../../../../vocabulary/limits.ts';
import { type ControlEvent, type FieldProperties, FormInput, isByUser } from './formInput.ts';

/** Input that reports its text after each pause in typing, and again when the user leaves it. */
export abstract class TypedInput<Properties extends FieldProperties = FieldProperties> extends FormInput<Properties> {
  readonly #reportLater = debounce((event: ControlEvent<string>) => this.onInput(event), USER_INPUT_TIMEOUT_INTERVAL);
  /** Whether the user typed the latest text. */
  #isTypedByUser = false;

  /** Handles "rawValueChanged". Ignores the initial text that a control reports, since nobody has changed it. */
  readonly debouncedInput = (event: ControlEvent<string>): void => {
    this.#isTypedByUser = isByUser(event);
    // Keeps another value from replacing the text before it's reported.
    if (isByUser(event)) this.state.touched.value = true;
    if (isByUser(event) || event.detail.previousValue !== null) this.#reportLater(event);
  };

  constructor(context: ViewModelContext<Properties>) {
    super(context);
    // If the user changes the text and then changes it back, the control reports no new value, although the form may
    // have received the changed text. This listener reports the restored text.
    context.element.addEventListener('focusout', () => {
      if (this.#isTypedByUser) this.#reportLater.flush();
    });
  }

  disconnected(): void {
    this.#reportLater.cancel();
  }

  onInput(event: ControlEvent<string>): void {
    this.report(event, event.detail.value);
  }

  /** Handles "valueChanged". */
  onValueChange(event: ControlEvent): void {
    // This report replaces the pending one.
    if (isByUser(event)) this.#reportLater.cancel();
    this.report(event, event.detail.value);
  }

  /** Reports the typed text. If the user didn't make the change, reports the field's new value instead. */
  protected report(event: ControlEvent, typedText: unknown): void {
    const { name, value } = this.item;
    const userActionUpdate = isByUser(event);
    this.raiseValueChange({ name, value: userActionUpdate ? typedText : value.peek(), userActionUpdate });
  }
}
