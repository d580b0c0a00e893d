import type { BrowserContext, Page } from 'playwright';
import { test } from 'vitest';
import { travel } from './support/journey.ts';
import { acceptLicence, salesperson, signIn } from './support/signIn.ts';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const isSignedInBy = (page: Page, way: string) => page.getByRole('heading', { name: `carry: ${way}` }).waitFor();

/** Browsers know their users only on pages of a name. */
async function openPhone(page: Page, url: string): Promise<void> {
  await page.goto(`${url.replace('127.0.0.1', 'localhost')}/dev/#screens/login`);
  await acceptLicence(page);
}

async function addFingerprintReader(context: BrowserContext, page: Page): Promise<void> {
  const devtools = await context.newCDPSession(page);
  await devtools.send('WebAuthn.enable');
  const options = {
    protocol: 'ctap2',
    transport: 'internal',
    hasUserVerification: true,
    isUserVerified: true,
  } as const;
  await devtools.send('WebAuthn.addVirtualAuthenticator', { options });
}

async function enterPin(page: Page, pin: string): Promise<void> {
  await page.getByLabel('Digit 1').and(page.locator(':focus')).waitFor();
  await page.keyboard.type(pin);
  await press(page, 'Continue');
}

test('a phone remembers its user, and opens the next time when he shows his finger', () =>
  travel(async ({ page, context, server }) => {
    await addFingerprintReader(context, page);
    await openPhone(page, server.url);
    await press(page, 'User name and password');
    await press(page, 'Continue');
    await signIn(page);
    await press(page, 'Set up');
    await enterPin(page, '1234');
    await enterPin(page, '1235');
    await page.getByText('another PIN than before').waitFor();
    await press(page, 'Choose another PIN');
    await enterPin(page, '1234');
    await enterPin(page, '1234');
    await page.getByRole('heading', { name: 'All set' }).waitFor();
    await press(page, 'Continue');
    await isSignedInBy(page, 'Basic');

    await page.reload();
    await isSignedInBy(page, 'Basic');
  }));

test('the company signs its people in, and later OAuth does', () =>
  travel(async ({ page, context, server }) => {
    await openPhone(page, server.url);
    const companyPage = context.waitForEvent('page');
    await press(page, 'Company sign-in');
    await press(page, 'Continue');
    await signIn(await companyPage, salesperson);
    await isSignedInBy(page, 'Bearer');

    await press(page, 'Use OAuth next time');
    await page.getByText('Done', { exact: true }).waitFor();
    await page.reload();
    await isSignedInBy(page, 'Bearer');
  }));
