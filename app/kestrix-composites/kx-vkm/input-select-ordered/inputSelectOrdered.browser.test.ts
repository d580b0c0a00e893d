/*
 * Checks in one pass how the step buttons follow the record item, and how a press writes back to
 * it.
 */
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show } = useElementPage();

const lovData = ['A', 'B', 'C'].map((code) => ({ LookupCode: code, Meaning: `Step ${code}` }));
/** Returns a number for each step: 2 for the current one, 1 for those before it, and 0 for the others. */
const marks = () =>
  page
    .getByRole('button')
    .all()
    .map((step) => ['selected', 'last-selected'].filter((name) => step.element().classList.contains(name)).length);

it('marks the current step and all steps before it, and is disabled when it is read-only', async () => {
  const item = makeField('Stage', 'B');
  const events = collectEvents(await show('kx-vkm-input-select-ordered', { item, lovData }), 'valueChange');
  // `B` is at index 1: step A has `selected` alone, step B has both classes and step C has
  // neither.
  expect(marks()).toEqual([1, 2, 0]);
  await press('Step C');
  // `previousValue` is read before the item is overwritten, so it is `B` and not `C`.
  expect(events).toEqual([['valueChange', { name: 'Stage', value: 'C', previousValue: 'B', userActionUpdate: true }]]);
  await expect.poll(marks).toEqual([1, 1, 2]);
  // No step has the value null, so the position is -1 and no index is low enough to be marked.
  item.value.value = null;
  await expect.poll(marks).toEqual([0, 0, 0]);
  item.readonly.value = true;
  await expect.element(page.getByRole('button', { name: 'Step A' })).toBeDisabled();
});
