/*
 * Runs the place input in a real browser, in its two forms: countries, which must come from a
 * list, and towns, which may be any text. Two helpers show a field and record its events, and the
 * tests then act through clicks and keys. The expected events build up over a whole test, so the
 * steps within it depend on their order.
 */
import { observable, observableArray } from 'kxs/kxobservable';
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const countries = [
  ['DE', 'Germany'],
  ['FR', 'France'],
  ['UA', 'Ukraine'],
  ['GB', 'United Kingdom'],
  ['IE', 'Ireland'],
].map(([TerritoryCode, TerritoryShortName]) => ({ TerritoryCode, TerritoryShortName }));

const towns = ['New York', 'Newark', 'Mallow'].map((value) => ({ value, place: `place of ${value}` }));

describe('a place in a form', () => {
  const { show } = useElementPage();
  const box = (name: string) => page.getByRole('textbox', { name });
  // Runs of white space become one space, so a country's row reads as its name and code, such as
  // "France FR".
  const rows = () =>
    page
      .getByRole('listitem')
      .all()
      .map((row) => row.element().textContent?.trim().replace(/\s+/g, ' '));
  // `expect.anything()` matches neither null nor undefined, so this only fits changes of a field
  // that had a value before.
  const change = (name: string, value: unknown, more = {}) => [
    'valueChange',
    { name, value, previousValue: expect.anything(), userActionUpdate: true, ...more },
  ];

  const showCountry = async () => {
    const lovData = observableArray<unknown>([]);
    const item = makeField('Country', 'DE', { componentStyle: 'country', lovData });
    const events = collectEvents(await show('kx-vkm-input-text-select', { item }), 'valueChange', 'search');
    // The countries arrive after the input is on the page. Waiting for "Germany" shows that the
    // name for the code DE is filled in later.
    lovData.push(...countries);
    await expect.element(box('Country')).toHaveValue('Germany');
    return { item, events };
  };

  const showTown = async (value: unknown, properties = {}) => {
    // `rowAttribute` names the property of a search result that is reported as `rowValue`, here
    // `place`.
    const fields = { componentStyle: 'other', rowAttribute: 'place', isDataLoading: observable(false) } as const;
    const item = makeField('City', value, { ...fields, ...properties });
    const element = await show('kx-vkm-input-text-select', { item, options: towns });
    return { item, element, events: collectEvents(element, 'valueChange', 'search') };
  };

  it('accepts only countries from the list', async () => {
    const { item, events } = await showCountry();
    const leave = () => box('Country').element().blur();
    await box('Country').click();
    await userEvent.keyboard('Fra');
    await expect.poll(rows).toEqual(['France FR']);
    leave();
    await expect.element(page.getByText('Choose a country from the list')).toBeVisible();
    // "Fra" filters the list to France, but leaving the field needs a complete name or code. The
    // value therefore stays DE, and the text is kept as unreadable.
    expect([events, item.value.peek(), rows(), item.props.unreadable.peek()]).toEqual([[], 'DE', [], 'Fra']);
    // Presses the keys before the list has been filtered by the text.
    for (const [keys, code, name] of [
      ['fr{ArrowDown}{Enter}', 'FR', 'France'],
      ['ger{Enter}', 'DE', 'Germany'],
      ['irel{Tab}', 'IE', 'Ireland'],
      ['atlantis{Tab}', 'IE', 'atlantis'],
      ['{Delete}', 'IE', 'Ireland'],
      ['UK{Tab}', 'GB', 'United Kingdom'],
      ['ukr{Tab}', 'UA', 'Ukraine'],
      ['England', 'GB', 'United Kingdom'],
      ['france', 'FR', 'France'],
      ['Deutschland', 'DE', 'Germany'],
    ] as const) {
      // The click selects the shown name, so the keys replace it. Each row starts from what the
      // previous one left: "{Delete}" empties the field that still shows "atlantis", and leaving
      // it empty brings back Ireland. "UK" is another name of GB, which ranks it before Ukraine.
      await box('Country').click();
      await userEvent.keyboard(keys);
      // The next click then replaces the chosen country.
      if (keys.endsWith('{Enter}')) await expect.element(box('Country')).toHaveFocus();
      else leave();
      await expect.element(box('Country')).toHaveValue(name);
      expect(item.value.peek()).toBe(code);
    }
    // Ten rows give eight changes, since "atlantis" and the emptied field leave the value at IE.
    expect(events).toEqual(['FR', 'DE', 'IE', 'GB', 'UA', 'GB', 'FR', 'DE'].map((code) => change('Country', code)));
  });

  it('accepts a place that is found while the user types, or any other text', async () => {
    const { item, element, events } = await showTown('Mallow', { onSearch: () => {} });
    await userEvent.fill(box('City'), 'NEW ');
    await expect.poll(rows).toEqual(['New York', 'Newark', 'Other']);
    // Entering the field searches for its present text. The typed text follows after a pause,
    // without its trailing space.
    expect(events).toEqual([
      ['search', { item, searchText: 'Mallow' }],
      ['search', { item, searchText: 'NEW' }],
    ]);
    const newark = page.getByRole('button', { name: 'Newark' }).element();
    // The copies have the same content, as when a search is repeated. The view model compares
    // places by their JSON and keeps the earlier option objects, and with them the buttons.
    Object.assign(element, { options: towns.map((town) => ({ ...town })) });
    await expect.poll(rows).toEqual(['New York', 'Newark', 'Other']);
    // A late answer must not replace a button while the user presses it.
    expect(newark.isConnected).toBe(true);
    await press('Newark');
    expect(events.slice(2)).toEqual([change('City', 'Newark', { rowValue: 'place of Newark' })]);
    // Chooses the value that the field already has.
    await userEvent.fill(box('City'), 'Newa');
    await press('Newark');
    await expect.element(box('City')).toHaveValue('Newark');
    await userEvent.keyboard('{Backspace}{ArrowDown}{Escape}');
    await expect.element(box('City')).toHaveFocus();
    expect(rows()).toEqual([]);
    await userEvent.fill(box('City'), 'n');
    await expect.poll(rows).toContain('Other');
    await press('Other');
    await expect.element(box('City')).toHaveValue('');
    // "Other" only empties the shown text to make room for typing. The value remains until the
    // user leaves the field.
    expect(item.value.peek()).toBe('Newark');
    await userEvent.keyboard('Kanturk');
    await userEvent.tab();
    expect([events.at(-1), item.value.peek()]).toEqual([change('City', 'Kanturk'), 'Kanturk']);
    // The answer arrives after the user has left the field.
    Object.assign(element, { options: [...towns, { value: 'Kanturk', place: 'in Cork' }] });
    // The first report of "Kanturk" had no `rowValue`, since no result matched. This second one
    // adds it, and `isTyped` tells that the place wasn't picked from the list.
    await expect.poll(() => events.at(-1)).toEqual(change('City', 'Kanturk', { rowValue: 'in Cork', isTyped: true }));
    await userEvent.fill(box('City'), 'mallow');
    await userEvent.tab();
    // Upper and lower case don't matter when a typed name is matched, and the value takes the
    // spelling of the search result.
    expect(events.at(-1)).toEqual(change('City', 'Mallow', { rowValue: 'place of Mallow', isTyped: true }));
  });

  it('stays unchanged when the user only enters and leaves it', async () => {
    const { item, events } = await showTown('Cork');
    await box('City').click();
    await userEvent.tab();
    expect([events, item.value.peek(), item.props.touched.peek()]).toEqual([[], 'Cork', false]);
  });

  it('follows the record, and keeps the typed text when the form is removed', async () => {
    const { item, element, events } = await showTown('Cork');
    item.value.value = 'Bantry';
    await expect.element(box('City')).toHaveValue('Bantry');
    expect(events).toEqual([['valueChange', { name: 'City', value: 'Bantry', userActionUpdate: false }]]);
    // This choice only changes what is shown. The field's value is still "Bantry".
    Object.assign(element, { changedValue: [{ value: null }] });
    await expect.element(box('City')).toHaveValue('');
    await userEvent.fill(box('City'), 'Cobh');
    // Removing the element finishes the input as leaving it does, so the typed text isn't lost.
    element.remove();
    await vi.waitFor(() => expect(item.value.peek()).toBe('Cobh'));
  });
});
