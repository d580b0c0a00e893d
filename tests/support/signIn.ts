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
