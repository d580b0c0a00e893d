/*
 * Shows four kinds of select and combobox in the same series of states, so that they can be
 * compared. For each tag, `choose` creates an element with the stages as options, and then applies
 * what differs in that state. The providers come from the shared samples, including a slow and a
 * failing one.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createProvider, districts, failToProvide, groups, provideSlowly, stages } from './samples/options.ts';
import 'kxs/kxselectcombobox';
import '../inputs/textFields.css';

/**
 * The literal types make `Tag` a union of these four names, so `titles` doesn't compile unless it
 * has a title for each.
 */
const tags = ['kx-select-one', 'kx-select-many', 'kx-combobox-one', 'kx-combobox-many'] as const;
type Tag = (typeof tags)[number];
type Choice = HTMLElementTagNameMap[Tag];

const titles: Readonly<Record<Tag, string>> = {
  'kx-select-one': 'One option',
  'kx-select-many': 'Several options',
  'kx-combobox-one': 'One option or text',
  'kx-combobox-many': 'Several options or texts',
};

export const piece: Piece = {
  title: 'Choose or type values',
  render(host) {
    for (const tag of tags) {
      const isMultiple = tag.endsWith('-many');
      // The properties are spread last, so they can replace the default options. Elements for
      // several values need an array: "Proposal" becomes `['Proposal', 'Negotiation']` there and
      // stays a string elsewhere. Without a value, the property isn't set at all.
      const choose = (labelHint: string, properties: Partial<Choice> = {}, value?: string) =>
        Object.assign(document.createElement(tag), {
          labelHint,
          options: createProvider(stages),
          ...(value && { value: isMultiple ? [value, 'Negotiation'] : value }),
          ...properties,
        });
      const messagesCustom = [{ severity: 'error', summary: '', detail: 'Choose a later stage' } as const];
      // "Dormant" isn't one of the stages, and the empty `options` array has no match for
      // "Proposal", so both show a value without its option. The phone's own list is left out for
      // the comboboxes.
      host.append(
        make('h3', {}, titles[tag]),
        make(
          'div',
          { className: 'workbench-fields' },
          choose('Stage'),
          choose('Chosen', {}, 'Proposal'),
          choose('With a placeholder', { placeholder: 'Any stage' }),
          choose('Required', { required: true }, 'Proposal'),
          choose('Invalid', { messagesCustom }, 'Analysis'),
          choose('Read-only', { readonly: true }, 'Proposal'),
          choose('Disabled', { disabled: true }, 'Proposal'),
          choose('No options', { options: createProvider([]) }),
          choose('40 options', { options: createProvider(districts(40)) }),
          choose('5,000 options', { options: createProvider(districts(5000)), maximumResultCount: 0 }),
          choose('Groups', { options: groups() }),
          choose('Slow', { options: provideSlowly() }),
          choose('Failing', { options: failToProvide() }),
          choose('Options not loaded yet', { options: [] }, 'Proposal'),
          choose('Unknown value', {}, 'Dormant'),
          ...(tag.startsWith('kx-select')
            ? [choose('The phone’s own list', { renderMode: 'native' }, 'Proposal')]
            : []),
        ),
      );
    }
  },
};
