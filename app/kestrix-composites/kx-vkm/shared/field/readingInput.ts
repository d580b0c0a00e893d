import { type ControlEvent, type FieldProperties, FormInput, isByUser } from './formInput.ts';

/** An input whose control makes a value of what the user writes, such as a date, and says when it can't. */
export abstract class ReadingInput<Properties extends FieldProperties = FieldProperties> extends FormInput<Properties> {
  /** Listens to "validChanged". A value that the record has had all along is not held against the user. */
  onValidChange(event: ControlEvent<string>): void {
    const { unreadable } = this.item.props;
    if (event.detail.value === 'valid') unreadable.value = false;
    else if (event.detail.value === 'invalidShown' && isByUser(event)) unreadable.value = true;
  }

  disconnected(): void {
    this.item.props.unreadable.value = false;
  }
}
