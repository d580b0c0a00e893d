/*
 * Edits a phone number in a browser and checks both the events and the values of its four fields:
 * country code, area code, number and extension. Each test builds new fields, groups them into one
 * item, and finds them again by their position. The inputs show combined or derived text, so what
 * is visible often differs from what a single field stores.
 */
import { observable, observableArray } from 'kxs/kxobservable';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import type { FormFieldGroup } from '../shared/field/index.ts';
import './index.ts';

const { show } = useElementPage();

/**
 * The entry without a `TerritoryCode` is left out of the list, so two countries can be chosen.
 */
const countries = [
  { PhoneCountryCode: '353', TerritoryCode: 'IE', TerritoryShortName: 'Ireland' },
  { PhoneCountryCode: '881', TerritoryShortName: 'Satellite' },
  { PhoneCountryCode: '49', TerritoryCode: 'DE', TerritoryShortName: 'Germany' },
];

const parts = () =>
  [
    makeField('PhoneCountryCode', '44', { lovData: observableArray<unknown>(countries) }),
    makeField('PhoneAreaCode', '20'),
    makeField('PhoneNumber', '555', { label: 'Phone' }),
    makeField('PhoneExtension', null),
  ] as const;
const groupOf = (items: FormFieldGroup['items']): FormFieldGroup => ({
  itemIndex: 0,
  items,
  displayType: observable('phone'),
  valid: observable(true),
  touched: observable(false),
  invalidMessage: observable(''),
  groupName: 'phone',
});
const change = (name: string, value: unknown) => ['valueChange', { name, value, userActionUpdate: true }];
const number = () => page.getByRole('textbox', { name: 'Phone' });

it('shows the area code as part of the number, but stores it there only when the user edits the number', async () => {
  const items = parts();
  const events = collectEvents(await show('kx-vkm-input-phone', { item: groupOf(items) }), 'valueChange');
  await expect.element(number()).toHaveValue('20 555');
  // Gives a late event time to arrive, since showing the combined number must not report a change.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(events).toEqual([]);
  await number().click();
  await userEvent.keyboard('{End}6');
  // One keystroke raises three events: the number takes over the area code, the area code is
  // cleared, and the number is reported again.
  expect(events).toEqual([
    change('PhoneNumber', '20 5556'),
    change('PhoneAreaCode', null),
    change('PhoneNumber', '20 5556'),
  ]);
  await userEvent.tab();
  await userEvent.keyboard('12');
  await new Promise((resolve) => setTimeout(resolve, 300));
  await expect.element(number()).toHaveValue('20 5556');
  expect(items.map(({ value }) => value.peek())).toEqual(['44', null, '20 5556', '12']);
  await userEvent.tripleClick(number());
  await userEvent.keyboard('+49 (0)221 / 5–6 ext 7');
  // The plus sign clears the separate country code, 44. The text stays as typed, and "ext 7" isn't
  // moved into the extension.
  expect(items.map(({ value }) => value.peek())).toEqual([null, null, '+49 (0)221 / 5–6 ext 7', '12']);
  // The button takes 49 from the typed number while the country's own field is empty.
  await press('Country +49');
  await press('+49 Germany');
  // Choosing the country stores its code and removes "+49 (0)" from the number.
  expect(items.map(({ value }) => value.peek())).toEqual(['49', null, '221 / 5–6 ext 7', '12']);
});

it('offers the countries that have a code, and shows an error in any part', async () => {
  const items = parts();
  const events = collectEvents(await show('kx-vkm-input-phone', { item: groupOf(items) }), 'valueChange');
  await press('Country +44');
  expect(page.getByRole('listitem').all()).toHaveLength(2);
  await press('+49 Germany');
  // The number, 555, has no international prefix, so it isn't written again.
  expect(events).toEqual([change('PhoneCountryCode', '49')]);
  await expect.element(page.getByRole('button', { name: 'Country +49' })).toBeVisible();
  expect(page.getByRole('listitem').all()).toEqual([]);
  // Relies on the focus being back on the button after the choice. Enter opens the list, and the
  // arrow key moves to Ireland, the first country.
  await userEvent.keyboard('{Enter}{ArrowDown}{Enter}');
  expect(events.at(-1)).toEqual(change('PhoneCountryCode', '353'));
  await expect.element(page.getByRole('button', { name: 'Country +353' })).toHaveFocus();
  // Letters typed within a second of each other form one search, so "ger" finds Germany.
  await userEvent.keyboard('{Enter}ger{Enter}');
  expect(events.at(-1)).toEqual(change('PhoneCountryCode', '49'));
  const [, , { props }, extension] = items;
  props.invalidMessage.value = 'Number is too short';
  // An empty message must not hide the one of another part.
  extension.props.invalidMessage.value = '';
  await expect.element(number()).toHaveAccessibleDescription('Number is too short');
});
