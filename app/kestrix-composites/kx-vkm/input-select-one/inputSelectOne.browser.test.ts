/*
 * Exercises the single-choice field in a real browser, through typing, clicking and writes to the
 * record item. The tests compare the displayed name, the stored code, the unreadable text and the
 * reported events, which can differ from each other. Several of them replace `lovData` on the live
 * element, since a list may arrive or change after the field is shown.
 */
import { Config } from 'kxs/kxconfig';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { collectEvents, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show, phone } = useElementPage();

const stages = ['Analysis', 'Proposal', 'Won'].map((Meaning) => ({ LookupCode: Meaning.toUpperCase(), Meaning }));
const change = (value: unknown, userActionUpdate: boolean) => [
  'valueChange',
  { name: 'Stage', value, userActionUpdate },
];
const field = () => page.getByRole('combobox', { name: 'Stage' });

it('reports the code of the chosen option, and null when the user clears it', async () => {
  const item = makeField('Stage', 'PROPOSAL');
  const events = collectEvents(await show('kx-vkm-input-select-one', { item, lovData: stages }), 'valueChange');
  await expect.element(field()).toHaveValue('Proposal');
  await field().click();
  await page.getByRole('row', { name: 'Won' }).click();
  // The event may come after the click has resolved, so reading the item at once could still give
  // the old code.
  await vi.waitUntil(() => events.length > 0);
  expect([item.value.peek(), item.props.touched.peek()]).toEqual(['WON', true]);
  await userEvent.clear(field());
  await userEvent.tab();
  await vi.waitUntil(() => events.length > 1);
  expect(events).toEqual([change('WON', true), change(null, true)]);
});

it('reports typed text that is not in the list, and chooses an entry whose whole name was typed', async () => {
  const item = makeField('Stage', 'PROPOSAL');
  await show('kx-vkm-input-select-one', { item, lovData: stages });
  // Forms focus a field with an error when the user tries to save.
  const saveAgain = () => {
    field().element().focus();
    field().element().blur();
  };
  field().element().focus();
  // Each row continues from the state that the previous one left. `prop` with Tab picks the
  // matching entry, while `pro` without a key stays unknown text and the code remains `WON`. A
  // whole name such as `won` is chosen on blur alone, whatever its case. The empty text with
  // Escape removes the note that `Lost` left.
  for (const [typed, key, code, name, unknown] of [
    ['Lost', '{Tab}', 'PROPOSAL', 'Proposal', 'Lost'],
    ['prop', '{Tab}', 'PROPOSAL', 'Proposal', ''],
    ['Lost', '{Tab}', 'PROPOSAL', 'Proposal', 'Lost'],
    ['', '{Escape}', 'PROPOSAL', 'Proposal', ''],
    ['Lost', '{Tab}', 'PROPOSAL', 'Proposal', 'Lost'],
    ['Proposal', '{Enter}{Tab}', 'PROPOSAL', 'Proposal', ''],
    ['won', '', 'WON', 'Won', ''],
    ['pro', '', 'WON', 'Won', 'pro'],
  ] as const) {
    await field().click();
    await userEvent.keyboard(typed + key);
    field().element().blur();
    await expect.element(field()).toHaveValue(name);
    saveAgain();
    // `typed` is on both sides so that a failure shows which row it belongs to.
    expect([typed, item.value.peek(), item.props.unreadable.peek()]).toEqual([typed, code, unknown]);
    const note = page.getByText('isn’t in the list');
    if (unknown) await expect.element(note).toHaveTextContent(`“${unknown}” isn’t in the list`);
    else await expect.element(note).not.toBeInTheDocument();
  }
});

it('keeps showing the value when its list arrives, and offers an empty option', async () => {
  // With this value and a list that has no such entry, the view model puts an option with an empty
  // label before the three stages.
  const item = makeField('Stage', '(none)');
  const select = await show('kx-vkm-input-select-one', { item });
  const events = collectEvents(select, 'valueChange');
  Object.assign(select, { lovData: stages });
  await field().click();
  await vi.waitUntil(() => page.getByRole('row').all().length > 0);
  expect(
    page
      .getByRole('row')
      .all()
      .map((option) => option.element().textContent?.trim()),
  ).toEqual(['', 'Analysis', 'Proposal', 'Won']);
  await userEvent.keyboard('{Escape}');
  item.value.value = 'ANALYSIS';
  await expect.element(field()).toHaveValue('Analysis');
  // The shorter list still contains `ANALYSIS`, so replacing the options must neither blank the
  // field nor raise another event.
  Object.assign(select, { lovData: stages.slice(0, 2) });
  await expect.element(field()).toHaveValue('Analysis');
  // Opening the list and closing it with Escape isn't a choice, so the write from outside is the
  // sole event and the field stays untouched.
  expect([events, item.props.touched.peek()]).toEqual([[change('ANALYSIS', false)], false]);
});

it('shows the previous value if a script reverts the choice immediately', async () => {
  const item = makeField('Stage', 'PROPOSAL');
  const select = await show('kx-vkm-input-select-one', { item, lovData: stages });
  select.addEventListener('valueChange', () => {
    if (item.value.peek() === 'WON') item.value.value = 'PROPOSAL';
  });
  await field().click();
  await page.getByRole('row', { name: 'Won' }).click();
  // The assertion below passes on its first match, so without this wait it could miss the control
  // putting `Won` back later.
  await new Promise((resolve) => setTimeout(resolve, 500));
  await expect.element(field()).toHaveValue('Proposal');
});

it('is marked as required on a phone until it has a value, even after its list was opened', async () => {
  // Has to come before `show`, so that the field is already rendered for a phone the first time.
  vi.spyOn(Config, 'getDeviceRenderMode').mockReturnValue('phone');
  const item = makeField('Stage', null);
  item.mandatory.value = true;
  await show('kx-vkm-input-select-one', { item, lovData: stages });
  const required = page.getByText('Required');
  await expect.element(required).toBeVisible();
  const [noteEnd = 0, inputEnd] = [required, field()].map((each) => each.element().getBoundingClientRect().right);
  expect(noteEnd, 'the note does not overlap the arrow').toBeLessThanOrEqual(inputEnd ?? 0);
  await field().click();
  await page.getByRole('row', { name: 'Won' }).click();
  await expect.element(field()).toHaveValue('Won');
  await userEvent.tab();
  await expect.element(required).not.toBeVisible();
});

it.for([
  ['offline', 'when you’re back online'],
  ['online', 'still loading'],
] as const)('does not claim that a list is empty if the phone has not loaded it yet: %s', async ([network, text]) => {
  // The network state is set before the field opens because the note's text depends on it.
  if (network === 'offline') phone().network.goOffline();
  const select = await show('kx-vkm-input-select-one', { item: makeField('Stage', null), lovData: [] });
  await field().click();
  const note = page.getByText(text);
  await expect.element(note).toBeVisible();
  // The arriving list replaces the undefined options. The field then opens by itself, which is why
  // the row can be clicked without another click on the field.
  Object.assign(select, { lovData: stages });
  await expect.element(note).not.toBeInTheDocument();
  await page.getByRole('row', { name: 'Won' }).click();
  await expect.element(field()).toHaveValue('Won');
});
