/*
 * Runs the multi-choice field in a real browser against a record item. Each test compares what the
 * field shows with the codes in the item, and most also check the unreadable text or the
 * `valueChange` events. Changes go both ways: by mouse and keyboard, or by writing to the item.
 */
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { collectEvents, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show } = useElementPage();

/**
 * Labels differ from codes, so a check can't pass if the field shows a code where it should show a
 * label.
 */
const lovData = [...'ABCDEFGHIJ'].map((code) => ({ LookupCode: code, Meaning: `Sector ${code}` }));
const change = (value: unknown, userActionUpdate = true) => [
  'valueChange',
  { name: 'Sectors', value, userActionUpdate },
];
const field = () => page.getByRole('combobox', { name: 'Sectors' });
const tick = (code: string) => page.getByRole('option', { name: `Sector ${code}` }).click();

it('appends chosen options, and keeps codes that the list no longer contains', async () => {
  // `OLD` has no entry in `lovData`, so the view model adds an option whose label is the code
  // itself.
  const item = makeField('Sectors', 'C,OLD,A');
  const events = collectEvents(await show('kx-vkm-input-select-many', { item, lovData }), 'valueChange');
  await expect.element(field()).toHaveValue('Sector C, OLD, Sector A');
  await userEvent.fill(field(), 'b');
  await tick('B');
  await userEvent.clear(field());
  // `C` is already chosen, so this click removes it. The other codes keep their order: `C,OLD,A,B`
  // becomes `OLD,A,B`.
  await tick('C');
  await userEvent.keyboard('{Escape}');
  await expect.element(field()).toHaveAttribute('placeholder', 'OLD, Sector A, Sector B');
  expect(events).toEqual([change('C,OLD,A,B'), change('OLD,A,B')]);
  expect(item.value.peek()).toBe('OLD,A,B');
});

it('reports typed text that is not in the list, and adds an entry whose whole name was typed', async () => {
  const item = makeField('Sectors', 'A');
  await show('kx-vkm-input-select-many', { item, lovData });
  // The rows share one item, so their order matters: `B` from the second row is still there in the
  // third, where typing the chosen `sector a` neither removes nor repeats `A`.
  for (const [typed, codes, unknown] of [
    ['Sector Z', 'A', 'Sector Z'],
    ['sector b', 'A,B', ''],
    ['sector a', 'A,B', ''],
  ] as const) {
    await field().click();
    await userEvent.keyboard(`${typed}{Tab}`);
    expect([item.value.peek(), item.props.unreadable.peek()]).toEqual([codes, unknown]);
  }
});

it('reports null when nothing is chosen, and follows the record', async () => {
  const item = makeField('Sectors', 'A');
  const events = collectEvents(await show('kx-vkm-input-select-many', { item, lovData }), 'valueChange');
  await field().click();
  await tick('A');
  await userEvent.keyboard('{Tab}');
  // A write from outside is reported too, but with `userActionUpdate` false.
  item.value.value = 'B,C';
  await expect.element(field()).toHaveValue('Sector B, Sector C');
  expect(events).toEqual([change(null), change('B,C', false)]);
});

it('keeps its place in the form while its list is loading', async () => {
  const input = await show('kx-vkm-input-select-many', { item: makeField('Sectors', 'A') });
  await expect.element(page.getByRole('textbox', { name: 'Sectors' })).toBeVisible();
  Object.assign(input, { lovData });
  await expect.element(field()).toHaveValue('Sector A');
});
