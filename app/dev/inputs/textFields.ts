/*
 * Shows text, password and multi-line fields in several states. The field function builds an
 * element from markup and then sets properties for what markup cannot hold, such as validators and
 * converters. The local show function puts the results under headings in the host. The button at
 * the end validates the three kinds of field together, so errors of required or too short values
 * can be seen at once.
 */
import { IntlNumberConverter } from 'kxs/kxconverter-number';
import { BridgedElement } from 'kxs/kxcustomelement';
import { LengthValidator } from 'kxs/kxvalidator-length';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxinputtext';
import './textFields.css';

/**
 * Counts characters, not digits: the sample "021 55" has six with its space, so it is too short
 * for the minimum of nine.
 */
const phone = new LengthValidator({ min: 9, messageDetail: { tooShort: 'Number is too short' } });

/**
 * The markup must hold the wanted element first, since later siblings are ignored. Throws if there
 * is no element or if it is not one of the framework, because only those have setProperties.
 */
function field(markup: string, properties: Readonly<Record<string, unknown>> = {}): HTMLElement {
  const host = make('div');
  host.innerHTML = markup;
  const [element] = host.children;
  if (!(element instanceof BridgedElement)) throw new Error(`${markup} is not an element of the framework`);
  element.setProperties(properties);
  return element;
}

export const piece: Piece = {
  title: 'Text fields',
  render(host) {
    const show = (title: string, ...fields: readonly HTMLElement[]) =>
      host.append(make('h3', {}, title), make('div', { className: 'workbench-fields' }, ...fields));

    // Validators are objects, so they go in as a property after the element has been parsed from
    // its markup.
    const invalid = field('<kx-input-text label-hint="Phone" virtual-keyboard="tel" value="021 55"></kx-input-text>', {
      validators: [phone],
    });
    // The revenue field receives the raw value 118000 and a converter that displays it as an
    // amount in euros.
    show(
      'States',
      field('<kx-input-text label-hint="Industry"></kx-input-text>'),
      field('<kx-input-text label-hint="Name" value="Freezer retrofit, Mallow plant"></kx-input-text>'),
      invalid,
      field(`<kx-input-text label-hint="Owner" value="Niamh Doyle">
        <span slot="end" class="vkm-icon" aria-hidden="true">chevron_right</span></kx-input-text>`),
      field('<kx-input-text label-hint="Account number" value="C-20417" readonly></kx-input-text>'),
      field('<kx-input-text label-hint="Created by" value="Seamus Mallowney" disabled></kx-input-text>'),
      field('<kx-input-text label-hint="Revenue" value="118000" virtual-keyboard="number"></kx-input-text>', {
        converter: new IntlNumberConverter({ style: 'currency', currency: 'EUR' }),
      }),
      field('<kx-input-text label-hint="Last name" required></kx-input-text>'),
    );
    // An instruction and a source link are set through dotted attributes, which address a part of
    // a property: help.instruction is the instruction inside help.
    show(
      'With help',
      field(`<kx-input-text label-hint="Discount" help.instruction="In percent of the list price"
        help-hints.source="https://example.com/discounts"></kx-input-text>`),
      field('<kx-input-text label-hint="Discount" placeholder="0 to 30" value=""></kx-input-text>'),
    );
    // With label-edge set to none no label is displayed, so aria-label gives the field its name
    // for assistive technology.
    show(
      'Without a label inside',
      field(`<kx-input-text aria-label="Search" label-edge="none" placeholder="Search" value="mallow"
        clear-icon="conditional" virtual-keyboard="search" autocomplete="off">
        <span slot="start" class="vkm-icon" aria-hidden="true">search</span></kx-input-text>`),
    );
    show(
      'Passwords',
      field('<kx-input-password label-hint="Password" value="perched" autocomplete="off"></kx-input-password>'),
      field(`<kx-input-password label-hint="Password" value="perched" autocomplete="off"
        mask-icon="visible"></kx-input-password>`),
    );
    // The texts are set as properties; a line break written as \n in the string thus reaches the
    // field as a real one. The second area starts with two rows, may grow to five, and counts down
    // from 200 characters.
    show(
      'Several lines',
      field('<kx-text-area label-hint="Comments" rows="2"></kx-text-area>', {
        value: 'Aoife wants the night shift to keep running during the swap.',
      }),
      field(`<kx-text-area label-hint="Grows up to five rows" rows="2" max-rows="5" length.max="200"
        length.counter="remaining"></kx-text-area>`),
      field('<kx-text-area label-hint="Read only" readonly></kx-text-area>', {
        value: 'Aoife wants the night shift to keep running during the swap.\nCall the plant before.',
      }),
    );
    const check = () => {
      for (const tag of ['kx-input-text', 'kx-input-password', 'kx-text-area'] as const) {
        // The elements are looked up on every click, and the results of validate are not awaited.
        // A new kind of field has to be added to the list of tags to take part.
        for (const element of host.querySelectorAll(tag)) void element.validate();
      }
    };
    host.append(
      make('button', { type: 'button', className: 'vkm-button workbench-fields-check', onclick: check }, 'Check all'),
    );
  },
};
