import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { hear, press, usePackPage } from '../packPage.ts';
import { makeField } from '../shared/field/testField.ts';
import './index.ts';

const { show } = usePackPage();

const lovData = [...'ABCDEFGHIJ'].map((code) => ({ LookupCode: code, Meaning: `Sector ${code}` }));
const change = (value: unknown, userActionUpdate = true) => [
  'valueChange',
  { name: 'Sectors', value, userActionUpdate },
];
const tick = (code: string) => page.getByRole('checkbox', { name: `Sector ${code}` }).click();

it('adds what the user ticks at the end, and keeps codes that the list no longer has', async () => {
  const item = makeField('Sectors', 'C,OLD,A');
  const heard = hear(await show('kx-vkm-input-select-many', { item, lovData }), 'valueChange');
  await press('Sectors Sector C OLD Sector A');
  await userEvent.fill(page.getByRole('textbox', { name: 'Find' }), 'b');
  await tick('B');
  await userEvent.clear(page.getByRole('textbox', { name: 'Find' }));
  await tick('C');
  await press('Done');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(heard).toEqual([change('C,OLD,A,B'), change('OLD,A,B')]);
  expect(item.value.peek()).toBe('OLD,A,B');
});

it('tells null once nothing is ticked, and follows the record', async () => {
  const item = makeField('Sectors', 'A');
  const heard = hear(await show('kx-vkm-input-select-many', { item, lovData }), 'valueChange');
  await press('Sectors Sector A');
  await tick('A');
  await press('Done');
  item.value.value = 'B,C';
  await expect.element(page.getByRole('button', { name: 'Sectors Sector B Sector C' })).toBeVisible();
  expect(heard).toEqual([change(null), change('B,C', false)]);
});
