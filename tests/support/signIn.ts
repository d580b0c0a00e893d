import { sampleSeed } from 'crm-server';
import type { Page } from 'playwright';

const [user] = sampleSeed.users;

/** Who signs in unless a journey says otherwise. */
export const salesperson = { name: user?.name ?? '', password: user?.password ?? '' };

/** From the first opening of the app to the login. */
export async function acceptLicence(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Accept' }).click();
}

/** Signs in, and does not wait for what comes of it. */
export async function sendLogin(page: Page, { name, password } = salesperson): Promise<void> {
  await page.getByLabel('User name').fill(name);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
}

/**
 * Resolves when the user is let in or told why not. The login gives its server 15 seconds, which can be too short on a
 * busy machine: then it asks the user to try again.
 */
export async function signIn(page: Page, who = salesperson): Promise<void> {
  const message = page.locator('#login-message');
  const isAnswered = async () => {
    await page.waitForFunction(() => {
      const [field, message] = ['username', 'login-message'].map((id) => document.getElementById(id));
      return !field || message?.textContent?.trim();
    });
    return !(await message.filter({ hasText: 'gives no answer' }).isVisible());
  };
  do {
    await sendLogin(page, who);
    // What it said before goes with the next frame.
    await page.evaluate(() => new Promise(requestAnimationFrame));
  } while (!(await isAnswered()));
}

/** Waits for the greeting of the home page. */
export async function isGreeted(page: Page): Promise<void> {
  await page.getByRole('heading', { name: ', Niamh' }).waitFor();
}
