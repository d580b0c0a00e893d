import { sampleSeed } from 'crm-server';
import type { Page } from 'playwright';

const [user] = sampleSeed.users;

/** Who signs in unless a journey says otherwise. */
export const salesperson = { name: user?.name ?? '', password: user?.password ?? '' };

/** From the first opening of the app to the login. */
export async function acceptLicence(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Accept' }).click();
}

export async function signIn(page: Page, { name, password } = salesperson): Promise<void> {
  await page.getByLabel('User name').fill(name);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
}

/**
 * Waits for the greeting of the home page. The login gives its server 15 seconds, which can be too short on a busy machine:
 * then it asks the user to try again.
 */
export async function isGreeted(page: Page): Promise<void> {
  const greeting = page.getByRole('heading', { name: ', Niamh' });
  const silence = page.locator('#login-message', { hasText: 'gives no answer' });
  for (;;) {
    await greeting.or(silence).waitFor();
    if (await greeting.isVisible()) return;
    await page.getByRole('button', { name: 'Sign in', exact: true }).click();
    await silence.waitFor({ state: 'hidden' });
  }
}
