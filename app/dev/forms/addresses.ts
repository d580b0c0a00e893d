/*
 * Shows the address input in several states, and the whole form for the address of a lead.
 * Choosing a state creates new fields and a new element, which replaces the one before. Changes
 * that the element reports are written to the output as the event's name and its detail in JSON.
 */
import { observable, observableArray } from 'kxs/kxobservable';
import { makeField } from '../../kestrix-composites/kx-vkm/shared/field/formField.testing.ts';
import type { FormField } from '../../layout/layoutField.ts';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { replaceContent } from '../replaceContent.ts';
import '../../kestrix-composites/kx-vkm/input-form/index.ts';
import './records.css';

const countries = [
  ['FR', 'France'],
  ['IE', 'Ireland'],
  ['JP', 'Japan'],
  ['GB', 'United Kingdom'],
  ['US', 'United States'],
].map(([TerritoryCode, TerritoryShortName]) => ({ TerritoryCode, TerritoryShortName }));

/**
 * The keys are field names without a prefix. Address2 is left out, so that field is null even in
 * the filled states.
 */
const irish = { Country: 'IE', Address1: 'Plant gate 2', City: 'Mallow', State: 'Co. Cork', PostalCode: 'P51 X2E4' };

/** Creates the fields of an address. Leads have a prefix in their field names. */
const makeFields = (values: Readonly<Record<string, string>>, prefix = ''): readonly FormField[] =>
  ['Country', 'Address1', 'Address2', 'City', 'State', 'PostalCode'].map((part) =>
    makeField(`${prefix}${part}`, values[part] ?? null, {
      label: part,
      ...(prefix && { groupName: 'Address' }),
      ...(part === 'Country' && {
        displayType: observable('textSelect'),
        lovData: observableArray<unknown>(countries),
      }),
    }),
  );

/**
 * Functions, so that each choice starts with new fields and no edit is carried over. The lead's
 * fields get names such as "PrimaryContactCity", but their values are still looked up by "City".
 */
const states: Readonly<Record<string, () => HTMLElement>> = {
  Filled: () => make('kx-vkm-input-address', { items: makeFields(irish) }),
  // Without values, all six fields are null.
  New: () => make('kx-vkm-input-address', { items: makeFields({}) }),
  'Read-only': () =>
    make('kx-vkm-input-address', {
      items: makeFields(irish).map((field) => Object.assign(field, { readonly: observable(true) })),
    }),
  'Address of a lead': () => make('kx-vkm-input-form', { items: makeFields(irish, 'PrimaryContact') }),
};

export const piece: Piece = {
  title: 'Addresses',
  needsCore: true,
  render(host) {
    const output = make('output', {});
    const stage = make('div', { className: 'workbench-record-form' });
    const show = (name: string) => {
      // The names come from the keys of states, so the fallback is there for the type checker.
      const element = states[name]?.() ?? stage;
      // The states use two different elements, so both event names are listened for, whichever
      // element is shown.
      for (const type of ['addressItemValueChange', 'formItemValueChange']) {
        element.addEventListener(type, (event) => {
          // The check also narrows the type, as a plain Event has no detail.
          if (event instanceof CustomEvent) output.value = `${type} ${JSON.stringify(event.detail)}`;
        });
      }
      replaceContent(stage, element);
    };
    host.append(choice(Object.keys(states), show), stage, output);
    show('Filled');
  },
};
