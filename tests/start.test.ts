import { sampleHost, sampleSeed } from 'crm-server';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { travel } from './support/journey.ts';

const [user] = sampleSeed.users;

const signIn = (page: Page) => page.getByRole('button', { name: 'Sign in' }).click();
const isTold = (page: Page, text: string) => page.getByRole('alert').filter({ hasText: text }).waitFor();

test('a salesperson signs in with user name and password, and hears what to do when that fails', () =>
  travel(async ({ page, context, server }) => {
    await page.goto('/');
    expect(await page.title()).toBe('Corvane Sales');
    await page.getByText(sampleHost).waitFor();
    await page.getByLabel('User name').fill(user?.name ?? '');
    await page.getByLabel('Password', { exact: true }).fill('wrong');
    await signIn(page);
    await isTold(page, 'Check both');

    await page.getByLabel('Password', { exact: true }).fill(user?.password ?? '');
    await context.setOffline(true);
    await signIn(page);
    await isTold(page, 'Connect to the internet');
    await context.setOffline(false);

    server.fail({ on: 'GET /crmRestApi/resources/latest/userSettings', drop: 'before the work' });
    await signIn(page);
    await isTold(page, `${sampleHost} gives no answer`);

    await signIn(page);
    await page.getByRole('heading', { name: `Signed in as ${user?.settings?.PartyName}` }).waitFor();
  }));
