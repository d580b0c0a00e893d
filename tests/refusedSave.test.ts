import { expect, test } from 'vitest';
import { patience, withList } from './support/listPage.ts';

test('a form that was left during its save comes back with every word when the server refuses it', patience, () =>
  withList(async (list, { page, server }) => {
    const opportunity = 'PATCH /crmRestApi/resources/latest/opportunities/*';
    const summary = page.locator('#summary-page');
    const field = (label: string) => page.locator('#edit-view').getByLabel(label, { exact: true });
    const isOpen = (name: string) => expect.poll(() => page.locator('main h1:visible').innerText()).toBe(name);

    await list.open('Opportunities');
    const [name = ''] = await list.filled();
    await list.card(name).click();
    await summary.getByRole('button', { name: 'Edit', exact: true }).first().click();
    await field('Name').fill('Ice for the ferry');
    await field('Comments').fill('They want it before the summer');

    server.fail({ on: opportunity, delay: 3000 });
    server.fail({ on: opportunity, status: 400 });
    await list.press('Save');
    await expect.poll(() => server.requests.all.some(({ method }) => method === 'PATCH')).toBe(true);
    await list.press('Back');
    await summary.waitFor();
    const offer = page.locator('kx-message').getByRole('button', { name: 'Edit', exact: true });
    await offer.waitFor();
    await isOpen(name);

    await list.press('Back');
    await list.isShown('Opportunities');
    await offer.click();
    await expect.poll(() => field('Name').inputValue()).toBe('Ice for the ferry');
    expect(await field('Comments').inputValue()).toBe('They want it before the summer');
    await list.press('Save');
    await list.isShown('Opportunities');
    await list.card('Ice for the ferry').waitFor();
  }),
);
