import { expect, test } from 'vitest';
import { journeyTimeout, withList } from './support/listPage.ts';

test('an account that may already exist is only created if the user confirms it', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const shot = (name: string) =>
      process.env.SHOTS &&
      page.screenshot({ path: `${process.env.SHOTS}/duplicates-${name}.png`, animations: 'disabled' });
    const heading = (name: string) => page.getByRole('heading', { level: 1, name, exact: true }).waitFor();
    const created = () => server.requests.to('POST /crmRestApi/resources/latest/accounts').length;

    await list.open('Accounts');
    const [known = ''] = await list.waitForTitles();
    await list.press(/^Create/);
    const name = page.locator('#edit-view').getByLabel('Name', { exact: true });
    await name.fill(known);
    await list.press('Save');
    await heading('Possible duplicates');
    await shot('1-list');

    await page.goBack();
    await expect.poll(() => name.inputValue()).toBe(known);
    await list.press('Save');
    await page.locator('.edit-duplicates').getByRole('button', { name: known, exact: true }).press('Enter');
    await heading(known);
    await shot('2-existing');
    await list.press('Back');
    await heading('Possible duplicates');
    expect(created()).toBe(0);

    await list.press('Create anyway');
    await list.waitForScreen('Accounts');
    expect(created()).toBe(1);
  }),
);
