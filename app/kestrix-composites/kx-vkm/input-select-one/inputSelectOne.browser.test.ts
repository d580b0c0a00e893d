import { Config } from 'kxs/kxconfig';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { hear, usePackPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show, phone } = usePackPage();

const stages = ['Analysis', 'Proposal', 'Won'].map((Meaning) => ({ LookupCode: Meaning.toUpperCase(), Meaning }));
const change = (value: unknown, userActionUpdate: boolean) => [
  'valueChange',
  { name: 'Stage', value, userActionUpdate },
];
const field = () => page.getByRole('combobox', { name: 'Stage' });

it('tells the code of what the user chooses, and null once they clear it', async () => {
  const item = makeField('Stage', 'PROPOSAL');
  const heard = hear(await show('kx-vkm-input-select-one', { item, lovData: stages }), 'valueChange');
  await expect.element(field()).toHaveValue('Proposal');
  await field().click();
  await page.getByRole('row', { name: 'Won' }).click();
  await vi.waitUntil(() => heard.length > 0);
  expect([item.value.peek(), item.props.touched.peek()]).toEqual(['WON', true]);
  await userEvent.clear(field());
  await userEvent.tab();
  await vi.waitUntil(() => heard.length > 1);
  expect(heard).toEqual([change('WON', true), change(null, true)]);
});

it('goes on showing the value when its list arrives, and leaves a way back to none', async () => {
  const item = makeField('Stage', '(none)');
  const select = await show('kx-vkm-input-select-one', { item });
  const heard = hear(select, 'valueChange');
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
  Object.assign(select, { lovData: stages.slice(0, 2) });
  await expect.element(field()).toHaveValue('Analysis');
  expect([heard, item.props.touched.peek()]).toEqual([[change('ANALYSIS', false)], false]);
});

it('shows a value that a script takes back while the user looks on', async () => {
  const item = makeField('Stage', 'PROPOSAL');
  const select = await show('kx-vkm-input-select-one', { item, lovData: stages });
  select.addEventListener('valueChange', () => {
    if (item.value.peek() === 'WON') item.value.value = 'PROPOSAL';
  });
  await field().click();
  await page.getByRole('row', { name: 'Won' }).click();
  await new Promise((resolve) => setTimeout(resolve, 500));
  await expect.element(field()).toHaveValue('Proposal');
});

it('asks for a value on a phone until there is one, also after its list was opened', async () => {
  vi.spyOn(Config, 'getDeviceRenderMode').mockReturnValue('phone');
  const item = makeField('Stage', null);
  item.mandatory.value = true;
  await show('kx-vkm-input-select-one', { item, lovData: stages });
  const required = page.getByText('Required');
  await expect.element(required).toBeVisible();
  const [noteEnd = 0, inputEnd] = [required, field()].map((each) => each.element().getBoundingClientRect().right);
  expect(noteEnd, 'the note keeps off the arrow').toBeLessThanOrEqual(inputEnd ?? 0);
  await field().click();
  await page.getByRole('row', { name: 'Won' }).click();
  await expect.element(field()).toHaveValue('Won');
  await userEvent.tab();
  await expect.element(required).not.toBeVisible();
});

it('does not call a list empty that the phone has never had', async () => {
  phone().network.goOffline();
  const select = await show('kx-vkm-input-select-one', { item: makeField('Stage', null), lovData: [] });
  await field().click();
  const note = page.getByText('as soon as you are back online');
  await expect.element(note).toBeVisible();
  Object.assign(select, { lovData: stages });
  await expect.element(note).not.toBeInTheDocument();
  await field().click();
  await page.getByRole('row', { name: 'Won' }).click();
  await expect.element(field()).toHaveValue('Won');
});
