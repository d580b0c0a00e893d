import type { ConverterLike } from 'kxs/kxconverter';
import { getDateConverter } from '../../../shell/formatting/converters.ts';
import { type ControlEvent, type FieldProperties, isByUser, ReadingInput } from '../shared/field/index.ts';

export interface InputDateProperties extends FieldProperties {
  readonly converter?: { readonly dateConverter?: ConverterLike };
}

export class InputDateViewModel extends ReadingInput<InputDateProperties> {
  readonly #usualConverter = getDateConverter();

  get converter(): ConverterLike {
    return this.context.properties.converter?.dateConverter ?? this.#usualConverter;
  }

  onValueChange(event: ControlEvent): void {
    this.raiseValueChange({ name: this.item.name, value: event.detail.value, userActionUpdate: isByUser(event) });
  }
}
