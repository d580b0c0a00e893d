import type { EditableValue } from './editableValue.ts';

/** Maps an attribute of a plain widget's element to an option. */
export interface DomOption {
  readonly attribute: string;
  /** Name of the option, if it differs from the attribute's. */
  readonly option?: string;
  /** Converts the attribute's value to the option's value. */
  readonly coerceDomValue?: (value: unknown) => unknown;
}

export type DomValue = { readonly fromDom: true; readonly value: unknown } | { readonly fromDom: false };

const properties: Readonly<Record<string, string>> = {
  disabled: 'disabled',
  readonly: 'readOnly',
  required: 'required',
};

function toDomValue(value: unknown): DomValue {
  return value === null || value === undefined || value === '' ? { fromDom: false } : { fromDom: true, value };
}

export function getAttributeValue(element: HTMLElement, attribute: string): DomValue {
  const property = properties[attribute];
  if (property) {
    // Elements without this property, such as a set of buttons, only have the attribute.
    return element.hasAttribute(attribute) ? toDomValue(Reflect.get(element, property) ?? true) : { fromDom: false };
  }
  if (attribute === 'title')
    return element.hasAttribute('title') ? { fromDom: true, value: element.title } : { fromDom: false };
  if (['value', 'pattern', 'placeholder'].includes(attribute)) return toDomValue(Reflect.get(element, attribute));
  return toDomValue(element.getAttribute(attribute));
}

/** Reads options from the element of a plain widget, unless they were passed to the widget. */
export function initializeOptionsFromDom(
  domOptions: readonly DomOption[],
  passedOptions: object,
  widget: EditableValue,
  finish: (options: Readonly<Record<string, unknown>>) => Readonly<Record<string, unknown>> = (options) => options,
): void {
  const options: Record<string, unknown> = {};
  for (const { attribute, option = attribute, coerceDomValue = (value: unknown) => value } of domOptions) {
    if (Object.hasOwn(passedOptions, option)) continue;
    const domValue = getAttributeValue(widget.element, attribute);
    if (domValue.fromDom) options[option] = coerceDomValue(domValue.value);
  }
  widget.writeOptions(finish(options), { _context: { internalSet: true, writeback: true } });
}
