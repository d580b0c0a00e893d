/*
 * Draws a business card in the browser, hands the picture to the app as a photo and checks the
 * contact form that results. The drawing runs inside the page and returns the image as text, which
 * the scan helper turns into a file for the file chooser. The test scans a card without text
 * first, and then one with six lines whose values must end up in the right fields.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { journeyTimeout, ListPage } from './support/listPage.ts';
import { acceptLicence, signIn } from './support/signIn.ts';

/** Runs in the page. Draws a card with a logo, slightly rotated on a dark table. */
function photograph(lines: readonly string[]): string {
  const canvas = Object.assign(document.createElement('canvas'), { width: 1600, height: 1200 });
  const pen = canvas.getContext('2d');
  if (!pen) throw new Error('The browser has no 2D canvas');
  pen.fillStyle = '#4a3a2c';
  pen.fillRect(0, 0, 1600, 1200);
  // Moves the origin to the middle of the picture, so the card turns around its centre and spans
  // -650 to 650 and -400 to 400. The angle is in radians and comes to about 4.6 degrees.
  pen.translate(800, 600);
  pen.rotate(0.08);
  pen.fillStyle = '#fbfaf4';
  pen.fillRect(-650, -400, 1300, 800);
  pen.fillStyle = '#d06a20';
  pen.beginPath();
  // An angle of 7 is more than a full turn of about 6.28, so this draws a complete circle.
  pen.arc(500, -270, 80, 0, 7);
  pen.fill();
  pen.fillStyle = '#222';
  pen.font = '46px sans-serif';
  // Lines are 110 pixels apart. The sixth one is at -270 + 5 × 110 = 280, well inside the card,
  // while an eighth would be at 500, below its edge.
  for (const [index, line] of lines.entries()) pen.fillText(line, -580, -270 + index * 110);
  // Removes the prefix of the data URL up to the comma, so that plain Base64 remains.
  return canvas.toDataURL('image/png').replace(/^.*,/, '');
}

/**
 * Without lines, the card has just its logo, which is how the test gets a photo without text.
 */
async function scan(page: Page, ...lines: readonly string[]): Promise<void> {
  const buffer = Buffer.from(await page.evaluate(photograph, lines), 'base64');
  await page.getByRole('button', { name: 'Create Contact' }).click();
  await page.getByText('From a business card').click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByText('Choose a photo').click();
  await (await chooser).setFiles({ name: 'card.png', mimeType: 'image/png', buffer });
}

test(
  'a photo of a business card fills in a new contact, and a photo without text offers to enter it by hand',
  journeyTimeout,
  async () => {
    await runJourney(async ({ page, server }) => {
      const list = new ListPage(page);
      // Uses a host name, because browsers don't support fingerprint sign-in on IP addresses.
      await page.goto(`${server.url.replace('127.0.0.1', 'localhost')}/dev/#screens/wholeApp`);
      await acceptLicence(page);
      await list.press('User name and password');
      await list.press('Continue');
      await signIn(page);
      await list.waitForHome();
      await list.open('Contacts');

      // Passes no lines, so nothing can be read and the app has to offer manual entry.
      await scan(page);
      await page.getByText('or enter the contact yourself').waitFor();

      const nameLines = ['Ballymore Creamery', 'Käthe Böhm', 'Plant Manager'];
      await scan(
        page,
        ...nameLines,
        'Tel: 022 66 102',
        'Mobile: 087 123 4567',
        'kaethe.boehm@ballymorecreamery.example',
      );
      // The first line of the card has to be recognised as an existing account and not just as
      // text.
      await page.getByRole('button', { name: 'Account Ballymore Creamery' }).waitFor();
      for (const [label, value] of [
        ['First name', 'Käthe'],
        ['Last name', 'Böhm'],
        ['Phone', '02266102'],
        ['Mobile', '0871234567'],
        ['Email', 'kaethe.boehm@ballymorecreamery.example'],
      ] as const) {
        // Phone numbers are expected without spaces: "022 66 102" on the card becomes "02266102".
        await expect.poll(() => page.getByRole('textbox', { name: label, exact: true }).inputValue()).toBe(value);
      }
      // The app must ask before it closes the form, since the user may no longer have the card at hand.
      await list.press('Back');
      await list.press('Keep editing');
      await list.press('Save');
      await page.getByText('Käthe Böhm was created').waitFor();
    });
  },
);
