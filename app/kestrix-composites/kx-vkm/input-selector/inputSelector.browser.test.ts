/*
 * Tests the field that refers to another record, with an account as the example. The item holds
 * the record's name, while the key is seen here just as a second `valueChange` event under its own
 * attribute name. Picking a record is the host's job, so the tests stop at the `launchPicker`
 * event.
 */
import { observable } from 'kxs/kxobservable';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show } = useElementPage();

/**
 * Takes the default `props` from a throwaway field, since passing `props` with nothing but a
 * mapping would drop them. A caller's own `props` are spread last and win.
 */
const accountField = (properties: Parameters<typeof makeField>[2] = {}) => {
  const { props } = makeField('', '');
  return makeField('Account', 'Ballymore Creamery', {
    ...properties,
    props: { ...props, fieldMapping: [{ sourceKey: 'AccountPartyId' }], ...properties.props },
  });
};
const change = (name: string, value: unknown, userActionUpdate = true) => [
  'valueChange',
  { name, value, userActionUpdate },
];

it('accepts a typed name if the layout allows it, and clears the key of the previous record', async () => {
  const item = accountField({ enabledFreeFormSelector: true });
  const events = collectEvents(await show('kx-vkm-input-selector', { item }), 'valueChange', 'launchPicker');
  await userEvent.fill(page.getByRole('textbox', { name: 'Account' }), 'New dairy');
  await userEvent.tab();
  // The name is reported before the emptied key. A host that handles events in order sees the new
  // name first.
  expect(events).toEqual([change('Account', 'New dairy'), change('AccountPartyId', '')]);
  await press('Account Choose from a list');
  expect(events.slice(2)).toEqual([['launchPicker', item.props]]);
  item.value.value = 'Kerrigan Cold Storage';
  await expect.element(page.getByRole('textbox')).toHaveValue('Kerrigan Cold Storage');
  // A name written from outside raises one event and leaves the key alone, because the key may
  // already belong to the new record.
  expect(events.slice(3)).toEqual([change('Account', 'Kerrigan Cold Storage', false)]);
});

it('keeps the focus when the user clears the field', async () => {
  const item = accountField();
  await show('kx-vkm-input-selector', { item });
  await press('Clear Account');
  // Clearing stores an empty string, not null.
  expect(item.value.peek()).toBe('');
  await expect.element(page.getByRole('button', { name: 'Account' })).toHaveFocus();
});

it('has no buttons if the record may not be changed', async () => {
  await show('kx-vkm-input-selector', { item: accountField({ selectorReadOnly: observable(true) }) });
  await expect.element(page.getByText('Ballymore Creamery')).toBeVisible();
  expect(page.getByRole('button').all()).toEqual([]);
});

it('shows the meaning of a code', async () => {
  // The item's value serves as the code here, so the lookup finds this row and shows its meaning.
  const lovData = [{ LookupCode: 'Ballymore Creamery', Meaning: 'The creamery' }];
  await show('kx-vkm-input-selector', { item: accountField({ isLov: true }), lovData });
  await expect.element(page.getByRole('button', { name: 'Account The creamery' })).toBeVisible();
});

it('has a separate button for choosing a product', async () => {
  const { props } = makeField('', '');
  // `selectorStyle2` selects the product look; with no style the field look would be used.
  const item = accountField({ props: { ...props, selectorStyleType: 'selectorStyle2' } });
  const events = collectEvents(await show('kx-vkm-input-selector', { item }), 'launchPicker');
  await press('Change product');
  // Without a value the button has another label, but it launches the picker just the same, hence
  // two events.
  item.value.value = null;
  await press('Choose a product');
  expect(events).toHaveLength(2);
});
