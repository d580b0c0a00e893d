/*
 * Checks how the app starts when the server can't be reached, when the phone seems offline, and
 * when a link to another server is waiting. Both tests steer the next start through `window.name`,
 * because it survives a reload, while an init script runs again before the app's own scripts and
 * can act on it.
 */
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { acceptLicence, salesperson, sendLogin, signIn } from './support/signIn.ts';

test('a user who has signed in before can open the app offline, or while the server is unreachable', () =>
  runJourney(async ({ page, server }) => {
    // The app's files still have to load, so only the app believes that it's offline.
    await page.addInitScript(() => {
      Object.defineProperty(navigator, 'onLine', { get: () => window.name !== 'offline' });
    });
    const greeting = page.getByRole('heading', { name: ', Niamh' });
    await page.goto('/');
    await acceptLicence(page);
    await signIn(page);
    await greeting.waitFor();
    const scripts = await page.evaluate(
      () => performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('.js')).length,
    );
    expect(scripts, 'scripts that the home page needs').toBeLessThan(40);

    // Stays in force until `endFault` is called, so the login sent below fails as well, and
    // working offline must still be possible after it.
    const endFault = server.fail({ on: '* /*', drop: 'before the work', times: Number.POSITIVE_INFINITY });
    await page.reload();
    const workOffline = page.getByRole('button', { name: 'Work offline' });
    await workOffline.waitFor();
    await sendLogin(page);
    await workOffline.click();
    await greeting.waitFor();
    endFault();

    await page.evaluate(() => {
      window.name = 'offline';
    });
    await page.reload();
    await greeting.waitFor();
  }));

test('a link to another server changes nothing until the user agrees', () =>
  runJourney(async ({ page }) => {
    await page.addInitScript(() => {
      // An empty name leaves the variable unset, so the first start is an ordinary one.
      if (window.name) Object.assign(window, { _savedOpenURL: window.name });
    });
    await page.goto('/');
    await acceptLicence(page);
    await signIn(page);
    await page.getByRole('heading', { name: ', Niamh' }).waitFor();

    await page.evaluate(() => {
      window.name = 'vkm://?host=elsewhere.example';
    });
    await page.reload();
    await page.getByRole('heading', { name: 'Sign in at elsewhere.example?' }).waitFor();

    await page.evaluate(() => {
      // Otherwise the next reload would deliver the link again. The old user name then shows that
      // the unanswered question changed nothing.
      window.name = '';
    });
    await page.reload();
    expect(await page.getByLabel('User name').inputValue()).toBe(salesperson.name);
  }));
