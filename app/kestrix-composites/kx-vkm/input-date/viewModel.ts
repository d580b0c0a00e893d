/*
 * Chooses the converter for the date field: the one from the element's properties if there is one,
 * otherwise a default that depends on the item. The handling of typed text is inherited from
 * ParsedInput.
 */
import type { ConverterLike } from 'kxs/kxconverter';
import { getDateConverter } from '../../../shell/formatting/converters.ts';
import { type FieldProperties, ParsedInput } from '../shared/field/index.ts';

export interface InputDateProperties extends FieldProperties {
  readonly converter?: { readonly dateConverter?: ConverterLike };
}

export class InputDateViewModel extends ParsedInput<InputDateProperties> {
  /**
   * The default gets functions instead of values, so it can look up the item's state when it needs
   * it. They use peek, which reads the value without subscribing to it.
   */
  readonly #defaultConverter = getDateConverter(
    () => this.item.value.peek() ?? null,
    () => this.item.isInPast === true,
    () => this.item.isPlanned === true,
  );

  get converter(): ConverterLike {
    return this.context.properties.converter?.dateConverter ?? this.#defaultConverter;
  }
}
