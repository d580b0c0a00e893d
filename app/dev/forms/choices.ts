/*
 * Shows one form with a field for each of several kinds of input: choices, e-mail addresses,
 * dates, a checkbox and a phone number in four parts. A state builds all fields anew, changes them
 * if needed and hands them to a new form. The fields therefore get their state before the form
 * sees them.
 */
import { observable, observableArray } from 'kxs/kxobservable';
import { makeField } from '../../kestrix-composites/kx-vkm/shared/field/formField.testing.ts';
import type { FormField } from '../../layout/layoutField.ts';
import { addDialogs } from '../addDialogs.ts';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { replaceContent } from '../replaceContent.ts';
import '../../kestrix-composites/kx-vkm/input-form/index.ts';
import './records.css';

/**
 * Code and meaning are the same text, so a value such as "Proposal" is at once the code to look up
 * and the words to show.
 */
const listOf = (...meanings: readonly string[]) =>
  observableArray<unknown>(meanings.map((Meaning) => ({ LookupCode: Meaning, Meaning })));

const sectors = [
  'Dairy',
  'Cold storage',
  'Bakery',
  'Brewery',
  'Fishery',
  'Meat',
  'Fruit',
  'Transport',
  'Retail',
  'Pharmacy',
];
/**
 * The codes are strings, like the value "353" of the field for the country.
 */
const countries = [
  ['353', 'IE', 'Ireland'],
  ['49', 'DE', 'Germany'],
  ['44', 'GB', 'United Kingdom of Great Britain and Northern Ireland'],
].map(([PhoneCountryCode, TerritoryCode, TerritoryShortName]) => ({
  PhoneCountryCode,
  TerritoryCode,
  TerritoryShortName,
}));

/**
 * The display type doubles as the name, which is enough while each type occurs once. Fields that
 * share a type must pass a name of their own, as phone does. The spread comes last, so anything in
 * more wins over the defaults.
 */
const field = (displayType: string, label: string, value: unknown, more: Partial<FormField> = {}) =>
  makeField(more.name ?? displayType, value, { displayType: observable(displayType), label, ...more });

/**
 * The four parts share the group "work" and the type "phone"; the name tells them apart.
 */
const phone = (name: string, label: string, value: unknown) =>
  field('phone', label, value, { name, groupName: 'work', lovData: observableArray<unknown>(countries) });

const makeFields = (isFilled: boolean): readonly FormField[] => {
  // Empty fields get null, whatever type their value would have.
  const ifFilled = (value: unknown) => (isFilled ? value : null);
  // The kinds differ in the form of their value: the sectors are one string with commas, the
  // e-mail addresses an array. The picture has no value in either case, as its address is in
  // imgValue.
  return [
    field('avatar', 'Picture', null, { imgValue: observable(isFilled ? '/icon.svg' : '') }),
    field('selectOne', 'Stage', ifFilled('Proposal'), { lovData: listOf('Analysis', 'Proposal', 'Won') }),
    field('selectOrdered', 'Rating', ifFilled('Warm'), { lovData: listOf('Cold', 'Warm', 'Hot') }),
    field('selectTag', 'Kind of note', ifFilled('Visit'), { lovData: listOf('General', 'Visit', 'Call') }),
    field('selectMany', 'Sectors', ifFilled('Dairy,Cold storage,Transport'), { lovData: listOf(...sectors) }),
    field('multiEmail', 'To', ifFilled(['aoife.byrne@ballymore-creamery.example', 'kim@example.com']), {
      lovData: observableArray<unknown>(['ann@example.com', 'ben@example.com']),
    }),
    field('date', 'Expected close', ifFilled('2026-02-27')),
    field('datetime', 'Start', ifFilled('2026-02-27T09:30:00')),
    field('boolean', 'Critical deal', ifFilled(true)),
    phone('WorkPhoneCountryCode', 'Country', ifFilled('353')),
    phone('WorkPhoneAreaCode', 'Area', ifFilled('21')),
    phone('WorkPhoneNumber', 'Work phone', ifFilled('4279000')),
    phone('WorkPhoneExtension', 'Extension', ifFilled('12')),
  ];
};

const states: Readonly<Record<string, () => readonly FormField[]>> = {
  Filled: () => makeFields(true),
  Empty: () => makeFields(false),
  // Replaces the member with a new observable instead of writing to it, which works because no
  // form has the field yet.
  Required: () => makeFields(false).map((field) => Object.assign(field, { mandatory: observable(true) })),
  'Read-only': () => makeFields(true).map((field) => Object.assign(field, { readonly: observable(true) })),
  Invalid: () => {
    const fields = makeFields(true);
    // Here the observables inside props are written to, not replaced. The values stay filled, so
    // the message appears beside a value.
    for (const { props } of fields) {
      props.valid.value = false;
      props.invalidMessage.value = 'Choose another value';
    }
    return fields;
  },
};

export const piece: Piece = {
  title: 'Choices, dates and phones',
  render(host) {
    const stage = make('div', { className: 'workbench-record-form' });
    // Makes a new form for each choice, so nothing typed into the last one remains.
    const show = (name: string) => replaceContent(stage, make('kx-vkm-input-form', { items: states[name]?.() ?? [] }));
    host.append(choice(Object.keys(states), show), stage);
    show('Filled');
    return addDialogs(host);
  },
};
