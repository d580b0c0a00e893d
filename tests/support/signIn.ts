import { sampleSeed } from 'crm-server';
import type { Page } from 'playwright';

const [user] = sampleSeed.users;

/** The user who signs in by default. */
export const salesperson = { name: user?.name ?? '', password: user?.password ?? '' };

/** Accepts the license, which leads from the first start to the login. */
export async function acceptLicence(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Accept' }).click();
}

/** Submits the login without waiting for its outcome. */
export async function sendLogin(page: Page, { name, password } = salesperson): Promise<void> {
  await page.getByLabel('User name').fill(name);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
}

/**
 * Resolves when the user is signed in or sees an error. Tries again if the server doesn't answer within the login's 15
 * seconds, which can be too short on a busy machine.
 */
export async function signIn(page: Page, user = salesperson): Promise<void> {
  const message = page.locator('#login-message');
  const isAnswered = async () => {
    await page.waitForFunction(() => {
      const [field, message] = ['username', 'login-message'].map((id) => document.getElementById(id));
      return !field || message?.textContent?.trim();
    });
    return !(await message.filter({ hasText: 'isn’t responding' }).isVisible());
  };
  do {
    await sendLogin(page, user);
    // The previous message disappears with the next frame.
    await page.evaluate(() => new Promise(requestAnimationFrame));
  } while (!(await isAnswered()));
}

/** Waits for the greeting of the home page. */
export async function waitForGreeting(page: Page): Promise<void> {
  await page.getByRole('heading', { name: ', Niamh' }).waitFor();
}

/** Waits for the dialogs, which load after the first screen. They can't load while the phone is offline. */
export async function waitForDialogs(page: Page): Promise<void> {
  await page.locator('kx-vkm-alert-box.kx-complete').waitFor({ state: 'attached' });
}
