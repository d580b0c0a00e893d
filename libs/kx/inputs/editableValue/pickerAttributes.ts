import { Logger } from '../../kernel/logger.ts';

export interface PickerAttributes {
  /** Class names, separated by spaces. */
  readonly class?: string;
  readonly style?: string;
}

/** Applies the application's `picker-attributes` to the popup of a picker. */
export function setPickerAttributes(popup: Element, attributes: PickerAttributes | null | undefined): void {
  popup.classList.add(...(attributes?.class?.match(/\S+/g) ?? []));
  if (attributes?.style === undefined) return;
  Logger.error(`picker-attributes.style attribute violates the recommended
        Content Security Policy which disallows inline styles and is therefore ignored.
        Use the picker-attributes.class attribute instead.`);
}
