/*
 * Checks the three info cards in a browser: which fields they list, how they follow changes, and
 * which events they emit. Most tests run once per tag with the same sample fields, so the expected
 * rows show where the cards differ. Updates reach the page later, so checks after a change poll
 * until the page matches.
 */
import { observable, observableArray } from 'kxs/kxobservable';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { sampleField } from '../../../dev/cards/samples/sampleItems.ts';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import './index.ts';

const { show } = useElementPage();

const [column, row, icon] = ['kx-vkm-info-column-card', 'kx-vkm-info-row-card', 'kx-vkm-info-icon-card'] as const;

/**
 * Joins label and value with single spaces, whatever the markup between them, as in 'Staff 0'.
 */
const entriesOf = (card: Element) =>
  [...card.querySelectorAll('.info-card-item')].map((entry) => entry.textContent.replace(/\s+/g, ' ').trim());

const flag = (label: string, value: unknown) =>
  sampleField(value, { label, type: 'boolean', rawDisplayType: 'boolean' });

// Zero counts as a value, but an empty string doesn't. The text 'true' sets a flag except in the
// row card, and 'Y' sets none. The icon card has an entry for each of the seven items, even those
// without a value.
test.each([
  [column, ['Staff 0', 'Key true', 'Hot true', 'Site https://a.ie']],
  [row, ['Staff 0', 'Key true', 'Site https://a.ie']],
  [icon, ['', '', 'Key', 'Hot', '', 'flag', 'Site']],
])('%s lists %j', async (tag, entries) => {
  const items = [
    sampleField(0, { label: 'Staff' }),
    sampleField('', { label: 'Empty' }),
    flag('Key', true),
    flag('Hot', 'true'),
    flag('Lost', false),
    { ...flag('Odd', 'Y'), icon: 'flag' },
    sampleField('https://a.ie', { label: 'Site' }),
  ];
  expect(entriesOf(await show(tag, { items }))).toEqual(entries);
});

test.each([
  [column, 'info-column', 'info-column-item-value-truncated'],
  [row, 'info-row', 'info-row-item-value'],
])('%s updates with its list, its values and `collapse`', async (tag, name, collapsed) => {
  // An observable of its own, so the test can change the value without touching the list.
  const value = observable<unknown>('');
  const items = observableArray([{ ...sampleField('', { label: 'Town' }), value }]);
  const card = await show(tag, { items });
  expect(card.checkVisibility()).toBe(false);
  value.value = 'Mallow';
  card.collapse = true;
  await expect.poll(() => card.querySelector(`.${name}-items-container.collapsed dd`)?.className).toBe(collapsed);
  expect(card.checkVisibility()).toBe(true);

  items.value = [];
  await expect.poll(() => entriesOf(card)).toEqual([]);
  // A plain array must work as well as the observable one. `collapse` is still on, yet neither
  // class changes, since flags and links have their own.
  card.items = [flag('Key', true), sampleField('www.a.ie')];
  await expect
    .poll(() => [...card.querySelectorAll('dd')].map(({ className }) => className))
    .toEqual([`${name}-item-value ${name}-item-value-capitalized`, `${name}-item-value kx-vkm-multi-truncate`]);
  card.items = undefined;
  await expect.poll(() => card.children.length).toBe(0);
});

test.each([column, row, icon])('%s forwards taps on values', async (tag) => {
  const phone = sampleField('021', { rawDisplayType: 'phone', label: 'Phone' });
  const owner = sampleField('Niamh', { rawDisplayType: 'selector', label: 'Owner' });
  const events = collectEvents(await show(tag, { items: [phone, owner] }), 'itemAction');
  await page.getByRole('link', { name: 'Call 021' }).click();
  await press('Owner');
  const action = { id: 'CALL', value: 'CALL', actionTargetValue: '021' };
  // The phone's detail pairs the field with the action, while the selector's is the field itself.
  expect(events.map(([, detail]) => detail)).toEqual([{ item: phone, action }, owner]);
});

test('the icon card shows the icon of its action, or otherwise the label, and emits the action', async () => {
  const primaryAction = { icon: 'plus', label: 'Show more' };
  const card = await show(icon, { primaryAction });
  const events = collectEvents(card, 'infoIconCardAction');
  expect(card.textContent.trim()).toBe('plus');
  // The label must still identify the button, though its text is just the icon's name.
  await press('Show more');
  expect(events).toEqual([['infoIconCardAction', primaryAction]]);
  card.primaryAction = { label: 'Show less' };
  await expect.poll(() => card.textContent.trim()).toBe('Show less');
});
