/*
 * Runs the email input in a real browser with one field whose value changes by click, typing,
 * removal and a write from the host. The test checks both the reported events and the value stored
 * in the field.
 */
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show } = useElementPage();

/**
 * Seven addresses contain "example", but only five options are shown, so the hint to type more
 * appears.
 */
const lovData = ['ann', 'ben', 'cleo', 'dan', 'eve', 'finn', 'gus'].map((name) => `${name}@example.com`);
const change = (value: unknown, userActionUpdate = true) => ['valueChange', { name: 'To', value, userActionUpdate }];
const field = () => page.getByRole('combobox', { name: 'To' });

it('accepts typed, pasted and suggested addresses, and removes them one by one', async () => {
  const item = makeField('To', ['kim@example.com']);
  const events = collectEvents(await show('kx-vkm-input-email-combobox-many', { item, lovData }), 'valueChange');
  await userEvent.fill(field(), 'example');
  await expect.element(page.getByText('Type more to see other matches').first()).toBeVisible();
  expect(page.getByRole('option').all()).toHaveLength(5);
  await page.getByRole('option', { name: 'ben@example.com' }).click();
  await userEvent.fill(field(), 'new@dairy.ie; KIM@example.com, ');
  // The comma splits the name: "Doyle" is dropped, and the address is taken from the rest.
  await userEvent.fill(field(), 'Doyle, Niamh <last@dairy.ie>');
  await userEvent.tab();
  const all = ['kim@example.com', 'ben@example.com', 'new@dairy.ie', 'last@dairy.ie'];
  expect(events.slice(0, 2)).toEqual([change(all.slice(0, 2)), change(all.slice(0, 3))]);
  // The name may be reported for a moment, until the address after it is complete.
  await expect.poll(() => events).toContainEqual(change(all));
  // Until users can have noticed the last address, taps are for what was there before.
  await new Promise((resolve) => setTimeout(resolve, 350));
  // Removing the last address must report and store null, not an empty list.
  for (const address of all) await press(`Remove ${address}`);
  await expect.poll(() => [events.at(-1), item.value.peek()]).toEqual([change(null), null]);
  item.value.value = ['ann@example.com'];
  await expect.element(page.getByText('ann@example.com')).toBeVisible();
  expect(events.at(-1)).toEqual(change(['ann@example.com'], false));
});
