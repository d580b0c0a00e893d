import type { Field, Form } from '../../core/messages.ts';
import { skipHTTPS } from '../dom/addresses.ts';
import type { DOMUtil } from '../dom/domUtil.ts';

/** The server specifies alignments for left-to-right pages. Other pages mirror them. */
export const alignments = { left: 'start', center: 'center', right: 'end' } as const;

/** Creates an element for the value of a field, as text or as a link. */
export function createFieldValue(util: DOMUtil, { displayType, linkLabel, value }: Field): HTMLElement {
  const text = `${value ?? ''}`;
  const link =
    displayType === 'link'
      ? util.createAnchor(text, linkLabel || skipHTTPS(text), linkLabel ? [] : ['ellipsis'])
      : undefined;
  return link ?? util.createElement('span', [], text);
}

/** Creates an element with the labels and values of a form. Without `columns`, it has one column. */
export function getFormItem(util: DOMUtil, { fields }: Form, columns: number | undefined): HTMLElement {
  const item = util.createDiv(['form-message-item']);
  const column = `form-message-field-col-${Math.min(columns || 1, 2)}`;
  for (const field of fields) {
    const element = util.createDiv(['form-message-field', column]);
    const value = util.createDiv(['form-message-value']);
    if (field.alignment) value.style.textAlign = alignments[field.alignment] ?? '';
    value.append(createFieldValue(util, field));
    element.append(util.createDiv(['form-message-key'], field.label), value);
    item.append(element);
  }
  return item;
}
