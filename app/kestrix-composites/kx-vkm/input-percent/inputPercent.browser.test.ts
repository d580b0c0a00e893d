/*
 * Checks that the percent slider shows a record's value in percent, and reports a step in the unit
 * that the record uses.
 */
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { collectEvents, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show } = useElementPage();

// 0.3 is shown as 30, and a step to 35 is stored as 0.35. Values between the steps, such as 13,
// are shown without moving to the nearest step. The cases without a last value check only the
// text.
it.each([
  ['Percentage', 0.3, '30%', 0.35],
  ['Percentage', 0.145, '14%', undefined],
  ['Number', 30, '30%', 35],
  ['Number', 13, '13%', undefined],
])('shows a %s of %d as %s', async (attributeType, value, shown, valueAfterStep) => {
  const item = makeField('Share', value, { attributeType });
  const events = collectEvents(await show('kx-vkm-input-percent', { item }), 'valueChange');
  await expect.element(page.getByText(shown)).toBeVisible();
  if (valueAfterStep === undefined) return;
  page.getByRole('slider', { name: 'Share' }).element().focus();
  await userEvent.keyboard('{ArrowRight}');
  expect(events).toEqual([['valueChange', { name: 'Share', value: valueAfterStep, userActionUpdate: true }]]);
  expect(item.value.peek()).toBe(valueAfterStep);
});
