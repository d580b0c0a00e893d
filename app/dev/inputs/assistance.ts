/*
 * Shows text fields with messages, hints and validators in three layouts of their assistance:
 * below the field, with reserved space, and beside it. Each field is made from an attribute string
 * plus properties, and each section is appended to the host in the order of the calls.
 */
import { BridgedElement } from 'kxs/kxcustomelement';
import { LengthValidator } from 'kxs/kxvalidator-length';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxinputtext';
import './textFields.css';

const severities = ['confirmation', 'info', 'warning', 'error'];

/**
 * Attributes are inserted as markup without escaping, so they must be literals from this module.
 * Values that aren't text, such as messages and validators, go through the properties.
 */
function field(attributes: string, properties: Readonly<Record<string, unknown>> = {}): HTMLElement {
  const host = make('div');
  host.innerHTML = `<kx-input-text ${attributes}></kx-input-text>`;
  const [element] = host.children;
  // Narrows the type for setProperties and stops with a clear error if the element was not created
  // as expected.
  if (!(element instanceof BridgedElement)) throw new Error('Text inputs are missing');
  element.setProperties(properties);
  return element;
}

/**
 * Makes one message per severity, in the given order, so a field can show several at once.
 */
const messages = (...chosen: readonly string[]) => ({
  messagesCustom: chosen.map((severity) => ({ severity, summary: '', detail: `This is what ${severity} looks like` })),
});

/**
 * One validator object shared by several fields. It accepts 2 to 30 characters, so Mallow with 6
 * passes.
 */
const length = { validators: [new LengthValidator({ min: 2, max: 30 })] };

export const piece: Piece = {
  title: 'Messages and help of fields',
  render(host) {
    const show = (title: string, ...fields: readonly HTMLElement[]) =>
      host.append(make('h3', {}, title), make('div', { className: 'workbench-fields' }, ...fields));

    show(
      'Below the field, help only while it has the focus',
      ...severities.map((severity) => field(`label-hint="Name" value="Mallow"`, messages(severity))),
      field('label-hint="City" required'),
      field('label-hint="Discount" placeholder="0 to 30" help.instruction="In percent of the list price"'),
      field('label-hint="Name" help-hints.source="https://example.com/names"', length),
    );
    show(
      'With space reserved for one line',
      field('label-hint="City" user-assistance-density="efficient"'),
      field('label-hint="Name" value="Mallow" user-assistance-density="efficient"', messages('error')),
    );
    show(
      'Beside the field, while it has the focus',
      field('label-hint="Name" user-assistance-density="compact"', length),
      field(
        'label-hint="Name" value="Mallow" user-assistance-density="compact" help.instruction="As on the contract"',
        {
          ...messages('warning', 'error'),
          ...length,
        },
      ),
    );
  },
};
