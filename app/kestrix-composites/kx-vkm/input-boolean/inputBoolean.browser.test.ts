/*
 * Checks that the yes/no field tells changes by the user from changes by a script, and that it
 * shows words instead of a box when it is read-only.
 */
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { collectEvents, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show } = useElementPage();

const change = (value: boolean, userActionUpdate: boolean) => [
  'valueChange',
  { name: 'Critical deal', value, userActionUpdate },
];
const box = () => page.getByRole('checkbox', { name: 'Critical deal' });

it('reports whether the user or a script has changed the value', async () => {
  const item = makeField('Critical deal', null);
  const events = collectEvents(await show('kx-vkm-input-boolean', { item }), 'valueChange');
  await box().click();
  expect([item.value.peek(), item.props.touched.peek()]).toEqual([true, true]);
  // The text "N" clears the box and is reported as false. The event isn't marked as the user's, so
  // the view model doesn't write false over the "N" in the field.
  item.value.value = 'N';
  await vi.waitUntil(() => events.length > 1);
  await expect.element(box()).not.toBeChecked();
  expect(events).toEqual([change(true, true), change(false, false)]);
});

// A missing value counts as unticked, so it reads "No" too.
it.each([
  [true, 'Yes'],
  ['N', 'No'],
  [null, 'No'],
])('shows %j as %s when it is read-only', async (value, answer) => {
  const item = makeField('Critical deal', value);
  item.readonly.value = true;
  await show('kx-vkm-input-boolean', { item });
  await expect.element(page.getByRole('textbox', { name: 'Critical deal' })).toHaveValue(answer);
  // The textbox replaces the checkbox, which isn't just disabled.
  expect(box().elements()).toEqual([]);
});
