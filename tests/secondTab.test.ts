import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { acceptLicence, signIn, waitForGreeting } from './support/signIn.ts';

test('a second tab works online without the database, and refers the user to the first tab when offline', () =>
  runJourney(async ({ context, page }) => {
    await page.goto('/');
    await acceptLicence(page);
    await signIn(page);
    await page.locator('.task-text').first().waitFor();

    const second = await context.newPage();
    await second.goto('/');
    await signIn(second);
    await waitForGreeting(second);
    await second.locator('.task-text').first().waitFor();
    expect(await second.getByText('gave no answer').count()).toBe(0);
    await context.setOffline(true);
    await second.getByText('Go on in the other tab').waitFor();
    await second.getByRole('button', { name: 'OK' }).click();

    await context.setOffline(false);
    await second.getByRole('button', { name: 'Act on this' }).click();
    const save = second.getByRole('button', { name: 'Save' });
    await save.waitFor();
    await context.setOffline(true);
    await second.getByText('Offline', { exact: true }).first().waitFor({ state: 'attached' });
    await save.click();
    await second.getByText('Try again when you are back online').waitFor();
  }));
