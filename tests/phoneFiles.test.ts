/*
 * Brings files into the app on a simulated phone: a recorded sound, files shared by another app,
 * and a contact's picture. The tests operate the interface by its visible labels and then look
 * into the requests that the server recorded, which shows what was sent and how often. `openPhone`
 * stops where `signIn` can take over, so a test can do something in between, such as sharing files
 * before anyone is signed in.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { type Journey, runJourney } from './support/journey.ts';
import { journeyTimeout } from './support/listPage.ts';
import { acceptLicence, signIn } from './support/signIn.ts';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/** Opens the whole app in the workbench, which simulates a phone with the browser's features. */
async function openPhone({ page, server }: Journey): Promise<void> {
  await page.goto(`${server.url.replace('127.0.0.1', 'localhost')}/dev/#screens/wholeApp?alone`);
  await acceptLicence(page);
  await press(page, 'User name and password');
  await press(page, 'Continue');
}

/** Runs in the page. Replaces the microphone, which test machines don't have, with a tone. */
function simulateMicrophone(): void {
  // This replaces the method for the current document only, so it has to run again after each
  // load, as an init script does. The constraints that the app passes are ignored.
  navigator.mediaDevices.getUserMedia = async () => {
    const context = new AudioContext();
    const destination = context.createMediaStreamDestination();
    const tone = context.createOscillator();
    tone.connect(destination);
    tone.start();
    return destination.stream;
  };
}

/**
 * A request without a status counts too, because 0 is below 300. `JSON.stringify` returns
 * undefined for a missing body, so callers use `body?.`.
 */
const acceptedBodies = ({ server }: Journey) =>
  server.requests.all
    .filter(({ method, status = 0 }) => method === 'POST' && status < 300)
    .map(({ body }) => JSON.stringify(body));

test('sound can be recorded on the phone, attached, and played', journeyTimeout, () =>
  runJourney(async (journey) => {
    const { page, context } = journey;
    await context.grantPermissions(['microphone']);
    // Init scripts only affect documents that are loaded later, so this must come before
    // `openPhone`.
    await page.addInitScript(simulateMicrophone);
    await openPhone(journey);
    await signIn(page);
    // The name is matched as a part of the heading, so the words before the comma can vary.
    await page.getByRole('heading', { name: ', Niamh' }).waitFor();
    await press(page, 'Menu');
    await page.locator('#askCorvane').getByText('Accounts', { exact: true }).click();
    await page.locator('.record-list > li').first().click();
    const strip = page.locator('#summary-page .vkm-strip').filter({ hasText: 'Attachments' }).first();
    await strip.getByRole('button', { name: 'Add', exact: true }).click();
    await press(page, 'Add a photo, file or link');
    await page.getByText('Record audio', { exact: true }).click();
    await press(page, 'Record');
    // At least a second must be recorded, or the check of the duration below could fail.
    await page.getByText('00:01').waitFor();
    await press(page, 'Stop');
    await page.getByLabel('Title').fill('What they said');
    await press(page, 'Save');
    await strip.getByText('What they said').first().click();
    // The duration is NaN until the browser has read the file's metadata, so the check has to be
    // repeated.
    const length = () => page.locator('audio').evaluate((audio) => audio instanceof HTMLAudioElement && audio.duration);
    await expect.poll(length).toBeGreaterThan(0.5);
    expect(acceptedBodies(journey).filter((body) => body?.includes('What they said'))).toHaveLength(1);
  }),
);

test(
  'if several files are shared before the app is ready, the last one can be attached to a record',
  journeyTimeout,
  () =>
    runJourney(async (journey) => {
      const { page, context } = journey;
      await openPhone(journey);
      // Each file's content includes its name, so a request body reveals which of them was sent.
      const share = (name: string) =>
        page
          .getByLabel('Share from another app')
          .setInputFiles({ name, mimeType: 'application/pdf', buffer: Buffer.from(`This is ${name}`) });
      // Both files arrive before the sign-in, so the app has to keep the last one until a user is
      // there.
      await share('first.pdf');
      await share('second.pdf');
      await signIn(page);
      await page.getByRole('heading', { name: 'Choose records' }).waitFor();
      // The connection is only cut for this search, to see the hint that the results may be
      // incomplete. The next search runs online again.
      await context.setOffline(true);
      await page.getByPlaceholder('Search all records').fill('nobody at all');
      await page.getByText('Only records on this phone were searched. There may be more on the server.').waitFor();
      await context.setOffline(false);
      await page.getByPlaceholder('Search all records').fill('Adare Creamery');
      const found = page.locator('.picker-list > li').filter({ hasText: 'Accounts' });
      await found.first().click();
      await press(page, 'Continue');
      await page.getByRole('heading', { name: 'Attach to Adare Creamery' }).waitFor();
      await page.getByText('second.pdf').waitFor();
      // `count` doesn't wait. Without the wait for the second file, this would also pass on a page
      // that shows no files yet.
      expect(await page.getByText('first.pdf').count()).toBe(0);
      // The double click must not attach the file twice. The last check therefore expects exactly
      // one request with this content.
      await page.getByRole('button', { name: 'Attach', exact: true }).dblclick();
      await page.getByText('Attached to Adare Creamery').waitFor();
      const content = Buffer.from('This is second.pdf').toString('base64');
      expect(acceptedBodies(journey).filter((body) => body?.includes(content))).toHaveLength(1);
    }),
);

test("a contact's picture that was added in the form on a phone is visible on the web", journeyTimeout, () =>
  runJourney(async (journey) => {
    const { page } = journey;
    // Runs once in the workbench and once on the web, with a sign-in each time.
    const openContact = async () => {
      await signIn(page);
      await page.getByRole('heading', { name: ', Niamh' }).waitFor();
      await press(page, 'Menu');
      await page.locator('#askCorvane').getByText('Contacts', { exact: true }).click();
      await page.locator('.record-list > li').first().click();
    };
    // The same text is decoded to make the file and searched for in the request, so the picture's
    // bytes must arrive unchanged.
    const picture = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
    await openPhone(journey);
    await openContact();
    await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
    await press(page, 'Add photo');
    // Waiting starts before the click, because an event that fires earlier would be missed.
    const chooser = page.waitForEvent('filechooser');
    await page.getByText('Choose a photo', { exact: true }).click();
    await (await chooser).setFiles({ name: 'kim.png', mimeType: 'image/png', buffer: Buffer.from(picture, 'base64') });
    await page.getByRole('img', { name: 'Attachment' }).waitFor();
    await press(page, 'Save');
    // Leaving the page could abort the upload, so the request must have reached the server before
    // the page changes.
    await expect.poll(() => acceptedBodies(journey).filter((body) => body?.includes(picture))).toHaveLength(1);
    // Leaves the workbench for the app itself, which has to get the picture from the server.
    await page.goto('/');
    await acceptLicence(page);
    await openContact();
    await page.locator('#summary-page img[src^="data:image/png"]').waitFor();
  }),
);
