import type { ViewModelContext } from 'kxs/kxcomposite';
import { debounce } from '../../../../shell/debounce.ts';
import { USER_INPUT_TIMEOUT_INTERVAL } from '../../../../vocabulary/limits.ts';
import { type ControlEvent, type FieldProperties, FormInput, isByUser } from './formInput.ts';

/** Input that reports its text after each pause in typing, and again when the user leaves it. */
export abstract class TypedInput<Properties extends FieldProperties = FieldProperties> extends FormInput<Properties> {
  readonly #reportLater;
  /** Text that the user has typed since the last report. */
  #unreported: string | undefined;

  /** Handles "rawValueChanged". Ignores the initial text that a control reports, since nobody has changed it. */
  readonly debouncedInput = (event: ControlEvent<string>): void => {
    if (isByUser(event)) {
      this.#unreported = event.detail.value;
      // Keeps another value from replacing the text before it's reported.
      this.state.touched.value = true;
      this.#reportLater(event);
    } else if (this.#unreported !== undefined) {
      // The form received a newer value from the server just before the user typed, but shows it only now.
      const typedText = this.#unreported;
      setTimeout(() => this.#enter(typedText));
    } else if (event.detail.previousValue !== null) this.#reportLater(event);
  };

  /** `maxWait` is the maximum time in milliseconds for which typing without a pause can delay a report. */
  constructor(context: ViewModelContext<Properties>, maxWait?: number) {
    super(context);
    const reportNow = (event: ControlEvent<string>) => {
      this.#unreported = undefined;
      this.onInput(event);
    };
    this.#reportLater = debounce(reportNow, USER_INPUT_TIMEOUT_INTERVAL, maxWait);
    // If the user changes the text and then changes it back, the control reports no new value, although the form may
    // have received the changed text. This listener reports the restored text.
    context.element.addEventListener('focusout', () => {
      if (this.#unreported !== undefined) this.#reportLater.flush();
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
    if (isByUser(event)) {
      // This report replaces the pending one.
      this.#reportLater.cancel();
      this.#unreported = undefined;
    }
    this.report(event, event.detail.value);
  }

  /** Changes the text in the control, as if the user had typed it and left the field. */
  #enter(text: string): void {
    const input = this.context.element.querySelector<HTMLInputElement | HTMLTextAreaElement>('input, textarea');
    if (!input) return;
    input.value = text;
    input.dispatchEvent(new Event('change', { bubbles: true }));
  }

  /** Reports the typed text. If the user didn't make the change, reports the field's new value instead. */
  protected report(event: ControlEvent, typedText: unknown): void {
    const { name, value } = this.item;
    const userActionUpdate = isByUser(event);
    this.raiseValueChange({ name, value: userActionUpdate ? typedText : value.peek(), userActionUpdate });
  }
}
