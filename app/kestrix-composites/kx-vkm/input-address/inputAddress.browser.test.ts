/*
 * Checks the address form in a browser with the network off, so the default fields are laid out.
 * The tests cover the default country, the clearing of an address when its country changes, and
 * two forms on one page. They compare three things: what the page shows, the values in the given
 * fields, and the events emitted.
 */
import { observable, observableArray } from 'kxs/kxobservable';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { FormField } from '../../../layout/layoutField.ts';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import '../input-form/index.ts';

/**
 * The form stores the code and shows the name: 'US' appears as 'United States'.
 */
const countries = [
  ['IE', 'Ireland'],
  ['US', 'United States'],
].map(([TerritoryCode, TerritoryShortName]) => ({ TerritoryCode, TerritoryShortName }));

/**
 * The order differs from the display order on purpose of the layout check, and `valuesOf` follows
 * it. 'Province' isn't a default field, so it stays hidden.
 */
const makeAddress = (values: Readonly<Record<string, unknown>>): readonly FormField[] => [
  makeField('Country', values.Country, {
    displayType: observable('textSelect'),
    lovData: observableArray<unknown>(countries),
  }),
  ...['PostalCode', 'City', 'State', 'Address1', 'Province'].map((name) => makeField(name, values[name])),
];

const valuesOf = (fields: readonly FormField[]) => fields.map(({ value }) => value.peek());

describe('an address', () => {
  const { show, phone } = useElementPage();
  const labels = () =>
    [...document.querySelectorAll('kx-vkm-input-address .kx-label')].map((label) => label.textContent?.trim());
  const box = (name: string) => page.getByRole('textbox', { name });
  // `child` can be left out, since `toEqual` ignores undefined properties. The country comes last
  // here, although the form begins with it.
  const change = (name: string, value: unknown, ...addressFields: readonly string[]) => [
    'addressItemValueChange',
    { changedItem: { name, value }, addressFields: [...addressFields, 'Country'] },
  ];
  // The default fields without the country, and without 'AddressType' and 'Address2', which
  // `makeAddress` doesn't create.
  const defaultParts = ['Address1', 'State', 'City', 'PostalCode'];

  it('shows the default fields offline, and sets the default country with the first change', async () => {
    phone().network.goOffline();
    const [first, second] = [makeAddress({}), makeAddress({ Country: 'IE', City: 'Cork', Province: 'Munster' })];
    const events = collectEvents(await show('kx-vkm-input-address', { items: first }), 'addressItemValueChange');
    await expect.poll(labels).toEqual(['Country', ...defaultParts]);
    await expect.element(box('Country')).toHaveValue('United States');
    // The default country is only displayed so far: nothing is written or emitted until the user
    // changes a field.
    expect([events, first[0]?.value.peek()]).toEqual([[], undefined]);
    await userEvent.fill(box('City'), 'Fresno');
    await userEvent.tab();
    // The country must be reported before the city that caused it to be set.
    expect(events.slice(0, 2)).toEqual([
      change('Country', 'US', ...defaultParts),
      change('City', 'Fresno', ...defaultParts),
    ]);
    const other = collectEvents(await show('kx-vkm-input-address', { items: second }), 'addressItemValueChange');
    // An address with a country gets no default, and its hidden province keeps its value.
    expect([valuesOf(second), other]).toEqual([['IE', undefined, 'Cork', undefined, undefined, 'Munster'], []]);
  });

  it('is cleared when the user chooses another country, but not when a script sets one', async () => {
    phone().network.goOffline();
    const items = makeAddress({ Country: 'IE', City: 'Cork', Address1: '4 Quay' });
    const events = collectEvents(await show('kx-vkm-input-address', { items }), 'addressItemValueChange');
    const [country] = items;
    // Sets the value as a script would, without the user's input, so the city and the street must
    // survive.
    if (country) country.value.value = 'US';
    await expect.element(box('Country')).toHaveValue('United States');
    expect([events, valuesOf(items).filter(Boolean)]).toEqual([[], ['US', 'Cork', '4 Quay']]);
    await userEvent.fill(box('Country'), 'ire');
    await press('Ireland');
    expect(valuesOf(items).filter(Boolean)).toEqual(['IE']);
    // The cleared fields are reported first, so the country's own event is the last.
    expect(events.at(-1)).toEqual(change('Country', 'IE'));
  });

  it('stays unchanged when another address on the page gets a new country', async () => {
    phone().network.goOffline();
    const [first, second] = [
      makeAddress({ Country: 'US', City: 'Fresno' }),
      makeAddress({ Country: 'US', City: 'Reno' }),
    ];
    const editor = await show('kx-vkm-input-address', { items: first });
    const other = Object.assign(document.createElement('kx-vkm-input-address'), { items: second });
    // Listens before the element is added to the page, so that events from its start are caught
    // too.
    const events = collectEvents(other, 'addressItemValueChange');
    editor.after(other);
    await expect.element(box('City').nth(1)).toHaveValue('Reno');
    await userEvent.fill(box('Country').first(), 'ire');
    await press('Ireland');
    expect([valuesOf(first).filter(Boolean), valuesOf(second).filter(Boolean), events]).toEqual([
      ['IE'],
      ['US', 'Reno'],
      [],
    ]);
  });
});
