import { expect, test } from 'vitest';
import { journeyTimeout, withList } from './support/listPage.ts';

test(
  'a form keeps the results of its scripts while the user tries to add a contact that is already linked',
  journeyTimeout,
  () =>
    withList(async (list, { page, server }) => {
      const form = page.locator('#edit-view');
      const field = (label: string) => form.getByLabel(label, { exact: true });
      const contacts = form.locator('.vkm-strip').filter({ hasText: 'Contacts' });
      const names = () => contacts.locator('.card-primary-item').allInnerTexts();
      const expectScriptResults = async () => {
        await expect.poll(() => field('Status').inputValue()).toBe('Won');
        await field('Reason').waitFor();
        expect(await field('Win probability').count()).toBe(0);
      };

      await list.open('Opportunities');
      const [first = ''] = await list.waitForTitles();
      await list.card(first).click();
      await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
      await field('Comments').fill('They signed');
      await field('Status').click();
      await page.getByText('Won', { exact: true }).click();
      await expectScriptResults();
      const [linked = ''] = await names();

      await form.getByRole('button', { name: 'Add contacts' }).click();
      await list.press('Choose from a list');
      await page.locator('#picker-view').getByRole('button', { name: 'Create Contact' }).click();
      const [firstName = '', lastName = ''] = linked.split(' ');
      await field('First name').fill(firstName);
      await field('Last name').fill(lastName);
      await list.press('Save');
      await page.locator('.edit-duplicates').getByRole('button', { name: linked, exact: true }).press('Enter');
      await page.getByText(`${linked} is already linked`).waitFor();

      await list.press('Back');
      await expectScriptResults();
      expect([await field('Comments').inputValue(), await names()]).toEqual(['They signed', [linked]]);
      expect(server.requests.to('POST /crmRestApi/resources/latest/contacts')).toEqual([]);
    }),
);
