import type { EditableValue } from './editableValue.ts';

/** Where a plain widget finds an option in its element. */
export interface DomOption {
  readonly attribute: string;
  /** The option, where it has another name. */
  readonly option?: string;
  /** Makes the value of what the element says. */
  readonly coerceDomValue?: (value: unknown) => unknown;
}

export type DomValue = { readonly fromDom: true; readonly value: unknown } | { readonly fromDom: false };

const properties: Readonly<Record<string, string>> = {
  disabled: 'disabled',
  readonly: 'readOnly',
  required: 'required',
};

function found(value: unknown): DomValue {
  return value === null || value === undefined || value === '' ? { fromDom: false } : { fromDom: true, value };
}

export function getAttributeValue(element: HTMLElement, attribute: string): DomValue {
  const property = properties[attribute];
  if (property) {
    // On elements that don't know it, such as a set of buttons, the attribute says it all.
    return element.hasAttribute(attribute) ? found(Reflect.get(element, property) ?? true) : { fromDom: false };
  }
  if (attribute === 'title')
    return element.hasAttribute('title') ? { fromDom: true, value: element.title } : { fromDom: false };
  if (['value', 'pattern', 'placeholder'].includes(attribute)) return found(Reflect.get(element, attribute));
  return found(element.getAttribute(attribute));
}

/** Takes from the element of a plain widget what the widget was not told. */
export function initializeOptionsFromDom(
  domOptions: readonly DomOption[],
  given: object,
  widget: EditableValue,
  finish: (options: Readonly<Record<string, unknown>>) => Readonly<Record<string, unknown>> = (options) => options,
): void {
  const options: Record<string, unknown> = {};
  for (const { attribute, option = attribute, coerceDomValue = (value: unknown) => value } of domOptions) {
    if (Object.hasOwn(given, option)) continue;
    const read = getAttributeValue(widget.element, attribute);
    if (read.fromDom) options[option] = coerceDomValue(read.value);
  }
  widget.writeOptions(finish(options), { _context: { internalSet: true, writeback: true } });
}
