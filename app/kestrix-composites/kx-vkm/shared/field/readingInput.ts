import type { ViewModelContext } from 'kxs/kxcomposite';
import { type ControlEvent, type FieldProperties, FormInput, isByUser } from './formInput.ts';

/** An input whose control makes a value of what the user writes, such as a date, and says when it can't. */
export abstract class ReadingInput<Properties extends FieldProperties = FieldProperties> extends FormInput<Properties> {
  /** The form is yet to hear what became of the user's text. */
  #isWriting = false;

  constructor(context: ViewModelContext<Properties>) {
    super(context);
    // A text that the user has taken back is no new value for the control, but the record may have another one by now.
    context.element.addEventListener('focusout', () => {
      if (this.#isWriting && !this.item.props.unreadable.peek()) this.#tell(this.item.value.peek(), true);
    });
  }

  /** Listens to "rawValueChanged". */
  onTextChange(event: ControlEvent): void {
    if (!isByUser(event)) return;
    this.#isWriting = true;
    // The text must not give way to another value before it is read.
    this.state.touched.value = true;
  }

  /** Listens to "validChanged". A value that the record has had all along is not held against the user. */
  onValidChange(event: ControlEvent<string>): void {
    const { unreadable } = this.item.props;
    if (event.detail.value === 'valid') unreadable.value = false;
    else if (event.detail.value === 'invalidShown' && isByUser(event)) unreadable.value = true;
  }

  /** Listens to "valueChanged". */
  onValueChange(event: ControlEvent): void {
    this.#tell(event.detail.value, isByUser(event));
  }

  disconnected(): void {
    this.item.props.unreadable.value = false;
  }

  /** What the form is told of a value. */
  protected toTold(value: unknown): unknown {
    return value;
  }

  #tell(value: unknown, userActionUpdate: boolean): void {
    if (userActionUpdate) this.#isWriting = false;
    this.raiseValueChange({ name: this.item.name, value: this.toTold(value), userActionUpdate });
  }
}
