import { test } from 'vitest';
import { travel } from './support/journey.ts';
import { acceptLicence, signIn } from './support/signIn.ts';

test('who has signed in once can open the app offline', () =>
  travel(async ({ page }) => {
    // The app's files have to come all the same, so the app alone believes that it is offline.
    await page.addInitScript(() => {
      Object.defineProperty(navigator, 'onLine', { get: () => window.name !== 'offline' });
    });
    const greeting = page.getByRole('heading', { name: ', Niamh' });
    await page.goto('/');
    await acceptLicence(page);
    await signIn(page);
    await greeting.waitFor();

    await page.evaluate(() => {
      window.name = 'offline';
    });
    await page.reload();
    await greeting.waitFor();
  }));
