/*
 * Shows text, password and multi-line fields in groups by state, label, clear button and size.
 * Small factories fill in the defaults for each kind of field, and `show` adds a heading and a
 * container with the fields to the host.
 */
import { IntlNumberConverter } from 'kxs/kxconverter-number';
import { LengthValidator } from 'kxs/kxvalidator-length';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kx-c/input-password';
import 'kx-c/input-text';
import 'kx-c/text-area';
import '../inputs/textFields.css';

type Tags = HTMLElementTagNameMap;

/**
 * Spaces count too: "021 55" in the Phone field has six characters and is too short.
 */
const phone = new LengthValidator({ min: 9, messageDetail: { tooShort: 'Number is too short' } });
/**
 * Lets a field show a plain number as an amount in euros. The Revenue field thus has the number
 * 118000 as its value, not a formatted text.
 */
const euros = new IntlNumberConverter({ style: 'currency', currency: 'EUR' });
/**
 * `slot` decides at which end of the field the icon stands. The span is hidden from assistive
 * technology, because its text is only the name of the icon.
 */
const icon = (name: string, slot: 'start' | 'end') => {
  const sign = make('span', { className: 'vkm-icon', slot, ariaHidden: 'true' }, name);
  return sign;
};

/**
 * Extra nodes become children of the field, which is how an `icon` gets into its slot.
 */
const text = (labelHint: string, properties: Partial<Tags['kx-c-input-text']> = {}, ...content: readonly Node[]) =>
  make('kx-c-input-text', { labelHint, ...properties }, ...content);
/**
 * `properties` comes last, so it can replace each of these defaults. An empty object keeps them
 * all.
 */
const password = (properties: Partial<Tags['kx-c-input-password']>) =>
  make('kx-c-input-password', { labelHint: 'Password', value: 'perched', autocomplete: 'off', ...properties });
const area = (labelHint: string, properties: Partial<Tags['kx-c-text-area']>) =>
  make('kx-c-text-area', { labelHint, ...properties });

/**
 * The line break gives two lines, and the field without a limit joins two copies to get four.
 */
const note = 'Aoife wants the night shift to keep running during the swap.\nCall the plant before.';

export const piece: Piece = {
  title: 'Text fields',
  render(host) {
    const show = (title: string, ...fields: readonly HTMLElement[]) =>
      host.append(make('h3', {}, title), make('div', { className: 'workbench-fields' }, ...fields));
    const warning = [{ severity: 'warning', detail: 'Another account has this name' }] as const;
    const error = [{ severity: 'error', detail: 'Nobody answers at this number' }] as const;
    // Phone gets its message from a validator that looks at the value. Mobile and Account are
    // given theirs directly, so no check has to fail first.
    show(
      'States',
      text('Industry'),
      text('Name', { value: 'Freezer retrofit, Mallow plant' }),
      text('Phone', { value: '021 55', virtualKeyboard: 'tel', validators: [phone] }),
      text('Mobile', { value: '087 555 0123', virtualKeyboard: 'tel', messagesCustom: error }),
      text('Account', { value: 'Kerrigan Cold Storage', messagesCustom: warning }),
      text('Owner', { value: 'Niamh Doyle' }, icon('chevron_right', 'end')),
      text('Account number', { value: 'C-20417', readonly: true }),
      text('Parent account', { readonly: true }),
      text('Created by', { value: 'Seamus Mallowney', disabled: true }),
      text('Revenue', { value: 118000, converter: euros, virtualKeyboard: 'number' }),
      text('Last name', { required: true }),
    );
    show(
      'Labels and help',
      text('Discount', { help: { instruction: 'In percent of the list price' }, placeholder: '0 to 30' }),
      text('Discount', { helpHints: { source: 'https://example.com/discounts' } }),
      text('Discount', { labelEdge: 'top', value: '12' }),
      text('Discount agreed for the whole year', { labelEdge: 'start', value: '12', messagesCustom: error }),
      text('Discount', { labelEdge: 'start', value: '12', readonly: true }),
      text('Discount', { textAlign: 'end', value: '12' }),
    );
    // "Cork" has four characters, so one more fits within the limit of five.
    show(
      'With a clear button',
      text('Search', { labelEdge: 'none', placeholder: 'Search', clearIcon: 'always' }, icon('search', 'start')),
      text('City', { value: 'Mallow', clearIcon: 'conditional' }),
      text('At most five characters', { length: { max: 5 }, value: 'Cork' }),
    );
    show('Passwords', password({}), password({ maskIcon: 'hidden' }), password({ readonly: true }));
    show(
      'Several lines',
      area('Comments', { value: note }),
      area('Resizable', { rows: 3, resizeBehavior: 'vertical' }),
      area('Grows up to five rows', { rows: 2, maxRows: 5, length: { max: 200 } }),
      area('Grows without a limit', { maxRows: -1, value: `${note}\n${note}` }),
      area('Read only', { value: note, readonly: true }),
      area('Disabled', { value: note, disabled: true }),
    );
  },
};
