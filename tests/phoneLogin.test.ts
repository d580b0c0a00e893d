/*
 * Goes through the ways to sign in on the simulated phone: a password that is later replaced by
 * fingerprint or PIN, the company's page, OAuth, and a QR code. The login screen reports its
 * result in a heading such as "carry: Basic", and `waitForSignIn` waits for it. The helpers stand
 * in for the phone's hardware, with a virtual authenticator as the fingerprint reader and a file
 * chooser as the camera. Reloading the page plays the part of starting the app again.
 */
import { qrCode } from 'platform/simulated';
import type { BrowserContext, Page } from 'playwright';
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { acceptLicence, sendLogin, signIn } from './support/signIn.ts';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const waitForSignIn = (page: Page, method: string) => page.getByRole('heading', { name: `carry: ${method}` }).waitFor();

/** Uses a host name, because browsers don't support fingerprint sign-in on IP addresses. */
async function openPhone(page: Page, url: string): Promise<void> {
  await page.goto(`${url.replace('127.0.0.1', 'localhost')}/dev/#screens/login`);
  await acceptLicence(page);
}

/** Returns a function that removes the reader. */
async function addFingerprintReader(context: BrowserContext, page: Page): Promise<() => Promise<unknown>> {
  const devtools = await context.newCDPSession(page);
  // The browser refuses to add an authenticator in a session where WebAuthn isn't enabled.
  await devtools.send('WebAuthn.enable');
  // `internal` makes it a reader that is built into the device. With `isUserVerified`, each check
  // succeeds without anybody touching anything.
  const options = {
    protocol: 'ctap2',
    transport: 'internal',
    hasUserVerification: true,
    isUserVerified: true,
  } as const;
  const reader = await devtools.send('WebAuthn.addVirtualAuthenticator', { options });
  // The answer to adding the reader holds its ID, which is just what the command for removing it
  // needs.
  return () => devtools.send('WebAuthn.removeVirtualAuthenticator', reader);
}

async function enterPin(page: Page, pin: string, button = 'Continue'): Promise<void> {
  // The keys go to whatever has the focus, so typing too early would lose digits.
  await page.getByLabel('Digit 1').and(page.locator(':focus')).waitFor();
  await page.keyboard.type(pin);
  await press(page, button);
}

/** Runs in the page. Draws a QR code from lines with "#" for each dark square. */
function drawCode(pattern: string): string {
  // Each character becomes a square of 20 pixels after a margin of 80. The third one in the first
  // line covers x from 120 to 140. Up to 26 fit in a line, since 80 + 26 × 20 = 600.
  const canvas = Object.assign(document.createElement('canvas'), { width: 600, height: 600 });
  const pen = canvas.getContext('2d');
  for (const [y, line] of pattern.split('\n').entries()) {
    for (const [x, dot] of [...line].entries()) if (dot === '#') pen?.fillRect(80 + x * 20, 80 + y * 20, 20, 20);
  }
  // Cuts off everything up to the comma of the data URL, which leaves plain base64.
  return canvas.toDataURL().replace(/^.*,/, '');
}

async function scanCode(page: Page, pattern: string): Promise<void> {
  // Playwright passes `drawCode` to the page as source text, so that function can't use anything
  // defined outside it.
  const buffer = Buffer.from(await page.evaluate(drawCode, pattern), 'base64');
  const camera = page.waitForEvent('filechooser');
  await press(page, 'Scan a QR code');
  await (await camera).setFiles({ name: 'code.png', mimeType: 'image/png', buffer });
}

test('a phone remembers its user, and unlocks by fingerprint or else by PIN, also offline', () =>
  runJourney(async ({ page, context, server }) => {
    const removeReader = await addFingerprintReader(context, page);
    await openPhone(page, server.url);
    await press(page, 'User name and password');
    await press(page, 'Continue');
    await signIn(page);
    await press(page, 'Set up');
    await enterPin(page, '1234');
    // The repeated PIN differs from the first, so setting it up has to start over with two new
    // entries.
    await enterPin(page, '1235');
    await page.getByText('The PINs don’t match').waitFor();
    await press(page, 'Choose another PIN');
    await enterPin(page, '1234');
    await enterPin(page, '1234');
    await page.getByRole('heading', { name: 'All set' }).waitFor();
    await press(page, 'Continue');
    await waitForSignIn(page, 'Basic');

    // No PIN is typed after this reload, because the reader confirms the user by itself.
    await page.reload();
    await waitForSignIn(page, 'Basic');

    // Without the reader, the same phone has to ask for the PIN.
    await removeReader();
    await page.reload();
    await enterPin(page, '4321', 'Sign in');
    await page.getByText('Wrong PIN').waitFor();
    await enterPin(page, '1234', 'Sign in');
    await waitForSignIn(page, 'Basic');

    const lowScreen = { width: 360, height: 640 };
    await page.setViewportSize(lowScreen);
    await page.reload();
    // The third wrong PIN brings up the message about too many attempts. Its bottom edge, y +
    // height, must lie above 640 pixels, so that it's visible without scrolling.
    for (const pin of ['4321', '4322', '4323']) await enterPin(page, pin, 'Sign in');
    const { y = 0, height = 0 } = (await page.locator('p').filter({ hasText: 'Too many' }).boundingBox()) ?? {};
    expect(y + height).toBeLessThan(lowScreen.height);

    // The app's files still have to load, so only the app believes that it's offline.
    await page.addInitScript(() => Object.defineProperty(navigator, 'onLine', { value: false }));
    await page.reload();
    // The right PIN still unlocks the app after the three failures and a reload, but offline the
    // heading says "nothing" instead of "Basic".
    await enterPin(page, '1234', 'Sign in');
    await waitForSignIn(page, 'nothing');
  }));

test("users sign in on the company's page, and later with OAuth", () =>
  runJourney(async ({ page, context, server }) => {
    await openPhone(page, server.url);
    const companyPage = context.waitForEvent('page');
    await press(page, 'Company sign-in');
    await press(page, 'Continue');
    await sendLogin(await companyPage);
    await waitForSignIn(page, 'Bearer');
    const tokenRequests = () => server.requests.to('POST /oauth2/v1/token');
    // The company's page leads to a Bearer sign-in without the token endpoint. Only the reload
    // after choosing OAuth may call it, and just once.
    expect(tokenRequests()).toEqual([]);

    await press(page, 'Use OAuth next time');
    await page.getByText('Done', { exact: true }).waitFor();
    await page.reload();
    await waitForSignIn(page, 'Bearer');
    expect(tokenRequests()).toHaveLength(1);
  }));

test('a QR code opens the sign-in of the server that it contains', () =>
  runJourney(
    async ({ page, context, server }) => {
      await openPhone(page, server.url);
      // A single dark square is a picture without a valid code.
      await scanCode(page, '#');
      await page.getByText('This isn’t a sign-in code').waitFor();
      await press(page, 'OK');

      // This has to be in place before the scan, or the new page would look for the host on the
      // network.
      await context.route('https://a.ie/**', (route) => route.fulfill({ body: 'The company asks who is there' }));
      const companyPage = context.waitForEvent('page');
      await scanCode(page, qrCode);
      await (await companyPage).getByText('The company asks who is there').waitFor();
    },
    { server: { gateway: { hosts: { 'a.ie': 'here' } } }, phone: { permissions: ['camera'] } },
  ));
