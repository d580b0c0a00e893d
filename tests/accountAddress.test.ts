import { expect, test } from 'vitest';
import { journeyTimeout, withList } from './support/listPage.ts';

test("a contact can use their account's address, until the account is removed", journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const box = page.getByRole('checkbox', { name: 'Use the account’s primary address' });
    const addresses = page.locator('#edit-view .vkm-strip').filter({ hasText: 'Addresses' }).locator('.card');
    const edit = () => page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
    const sent = () =>
      server.requests.all.filter(({ method, body }) => method !== 'GET' && JSON.stringify(body)?.includes('Address1'));

    await list.open('Contacts');
    const [first = ''] = await list.waitForTitles();
    await list.card(first).click();
    await edit();
    await box.waitFor();
    const before = await addresses.count();
    for (const added of [1, 0, 1]) {
      await box.click();
      await expect.poll(() => addresses.count()).toBe(before + added);
    }
    await list.press('Save');
    await edit();
    await expect.poll(() => box.isChecked()).toBe(true);
    expect([await addresses.count(), sent().length]).toEqual([before + 1, 1]);
    await list.press('Clear Account');
    await expect.poll(() => box.count()).toBe(0);
  }),
);
