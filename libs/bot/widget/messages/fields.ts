import type { Field, Form } from '../../core/messages.ts';
import { skipHTTPS } from '../dom/addresses.ts';
import type { DOMUtil } from '../dom/domUtil.ts';

/** Alignments are told for pages from left to right. */
export const alignments = { left: 'start', center: 'center', right: 'end' } as const;

/** The value of a field, as a text or a link. */
export function createFieldValue(util: DOMUtil, { displayType, linkLabel, value }: Field): HTMLElement {
  const text = `${value ?? ''}`;
  const link =
    displayType === 'link'
      ? util.createAnchor(text, linkLabel || skipHTTPS(text), linkLabel ? [] : ['ellipsis'])
      : undefined;
  return link ?? util.createElement('span', [], text);
}

/** The labels and values of a form. Undefined stands for one column. */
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
