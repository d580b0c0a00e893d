import type { ViewModelContext } from 'kxs/kxcomposite';
import { Context } from 'kxs/kxcontext';
import { type ControlEvent, type FieldProperties, FormInput, isByUser } from './formInput.ts';

/** Input whose control parses the typed text, for example as a date, and reports if it can't. */
export abstract class ParsedInput<Properties extends FieldProperties = FieldProperties> extends FormInput<Properties> {
  /** True while the user's text hasn't been reported to the form. */
  #hasUnreportedText = false;
  #typedText = '';
  /** True until a text from the input's previous appearance is displayed again. */
  #isRestoring = this.item.props.unreadable.peek() !== '';

  constructor(context: ViewModelContext<Properties>) {
    super(context);
    // If the user changes the text and then changes it back, the control reports no new value. This listener reports
    // the field's value instead, which may have changed in the meantime.
    context.element.addEventListener('focusout', () => {
      if (this.#hasUnreportedText && !this.item.props.unreadable.peek())
        this.#reportValue(this.item.value.peek(), true);
    });
  }

  /** Handles "rawValueChanged". */
  onTextChange(event: ControlEvent<string>): void {
    if (!isByUser(event)) return;
    this.#typedText = event.detail.value;
    this.#hasUnreportedText = true;
    // Keeps another value from replacing the text before it's parsed.
    this.state.touched.value = true;
  }

  /** Handles "validChanged". Ignores errors that the user hasn't caused, such as an invalid value in the record. */
  onValidChange(event: ControlEvent<string>): void {
    const { unreadable } = this.item.props;
    if (event.detail.value === 'valid' && !this.#isRestoring) unreadable.value = '';
    else if (event.detail.value === 'invalidShown' && isByUser(event)) unreadable.value = this.#typedText;
  }

  /** Handles "valueChanged". */
  onValueChange(event: ControlEvent): void {
    this.#reportValue(event.detail.value, isByUser(event));
  }

  connected(): void {
    if (this.#isRestoring) void this.#restoreText(this.item.props.unreadable.peek());
  }

  /** Converts a value to the format that the form expects. */
  protected toReportedValue(value: unknown): unknown {
    return value;
  }

  /** Otherwise, the field would show its previous value, as if the user had never typed another one. */
  async #restoreText(text: string): Promise<void> {
    const { element } = this.context;
    await Context.getContext(element).getBusyContext().whenReady();
    this.#isRestoring = false;
    const input = element.querySelector('input');
    if (!input) return;
    input.value = text;
    input.dispatchEvent(new Event('change'));
  }

  #reportValue(value: unknown, userActionUpdate: boolean): void {
    if (userActionUpdate) this.#hasUnreportedText = false;
    this.raiseValueChange({ name: this.item.name, value: this.toReportedValue(value), userActionUpdate });
  }
}
