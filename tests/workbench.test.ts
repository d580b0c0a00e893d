/*
 * Opens the pieces of the workbench in a real browser, and checks them for errors, accessibility
 * problems and focus handling. The folders are read when the tests are collected, and each one
 * that qualifies becomes a test of its own; a further test goes through the table of popups. Both
 * load the workbench, which also puts axe into the page, and then switch pieces through the
 * address's hash. Every test has its own server and browser context from `runJourney`, so they can
 * run concurrently.
 */
import { readdirSync } from 'node:fs';
import axe from 'axe-core';
import { devices, type Page } from 'playwright';
import { type ExpectStatic, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { salesperson } from './support/signIn.ts';

declare global {
  interface Window {
    /**
     * Exists only in the page, once `load` has evaluated the source of axe there. The import above
     * can't be used in functions that are passed to `evaluate`.
     */
    readonly axe: typeof axe;
  }
}

type Role = Parameters<Page['getByRole']>[0];

/**
 * Controls that open something: the piece of the workbench, the control's name, the role of the opened element, and the
 * control's role unless it is a button.
 */
const popupSamples: readonly (readonly [piece: string, name: string, shows: Role, opener?: Role])[] = [
  ['assistant/chatWindow', 'Show Options', 'menu'],
  ['assistant/chatWindow', 'Share popup', 'menu'],
  ['assistant/chatWindow', 'End Conversation', 'alertdialog'],
  ['controls/buttons', 'More', 'menu'],
  ['controls/buttons', 'Sheet', 'menu'],
  ['controls/dialogs', 'Short', 'dialog'],
  ['controls/dialogs', 'Much text', 'dialog'],
  ['controls/drawers', 'From the start', 'dialog'],
  ['controls/drawers', 'End', 'dialog'],
  ['inputs/dateFields', 'Choose a date', 'dialog'],
  ['inputs/dateFields', 'Choose a date and time', 'dialog'],
  ['inputs/dateFields', 'Choose a time', 'dialog'],
  ['layouts/masonry', 'Menu of Open pipeline', 'menu'],
  ['layouts/navigation', 'More', 'menu', 'tab'],
  ['popups/popup', 'Modal', 'dialog'],
  ['popups/drawers', 'Cover the content, modal', 'navigation'],
  ['dialogs/alertBox', 'Question', 'alertdialog'],
  ['dialogs/alertBox', 'Long texts', 'alertdialog'],
  ['dialogs/actionSheet', 'With a card', 'dialog'],
  ['dialogs/actionSheet', 'Long texts', 'dialog'],
  ['dialogs/cardMenu', 'Open the menu', 'dialog'],
  ['page/dock', 'Menu', 'dialog'],
  ['page/dock', 'Search everything', 'dialog'],
  ['selects/single', 'Stage', 'dialog', 'combobox'],
  ['selects/single', 'Groups', 'dialog', 'combobox'],
  ['selects/older', '40 options', 'dialog', 'combobox'],
  ['selects/search', 'Search accounts', 'dialog', 'combobox'],
];

/** Shows all colors, including those that aren't meant for text. */
const colorsPiece = 'theme/colours';

/**
 * The slash at the end matters: without it, `new URL(entry.name, folder)` would replace `dev`
 * instead of looking inside it.
 */
const folder = new URL('../app/dev/', import.meta.url);
/** Other folders contain files that the workbench only serves. */
const areas = readdirSync(folder, { withFileTypes: true })
  .filter(
    (entry) => entry.isDirectory() && readdirSync(new URL(entry.name, folder)).some((file) => file.endsWith('.ts')),
  )
  .map(({ name }) => name);

/** Only ends tests that hang. The others take seconds. */
const slowTimeout = 300_000;

/** Runs in the page. Waits for animations first, since colors are checked as they are at that moment. */
async function findAccessibilityProblems(): Promise<readonly string[]> {
  // An animation that repeats forever never finishes, so waiting for it would hang the test.
  const ending = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations !== Infinity);
  // `finished` rejects if an animation is cancelled, which mustn't fail the check.
  await Promise.allSettled(ending.map(({ finished }) => finished));
  const { violations } = await window.axe.run(document, {
    runOnly: ['wcag2a', 'wcag2aa'],
    resultTypes: ['violations'],
  });
  // Names just the first element that breaks a rule, so one line can stand for several elements.
  return violations.map(({ id, nodes }) => `${id}: ${nodes[0]?.html}`);
}

async function load(page: Page): Promise<void> {
  await page.goto('/dev/');
  await page.evaluate(axe.source);
  await page.locator('#pieces a').first().waitFor();
}

/** With this user agent, elements use their phone layout. */
const { userAgent } = devices['Pixel 7'] ?? {};

const onNarrowPhone = (walk: (page: Page) => Promise<void>) =>
  runJourney(
    ({ page }) => {
      // Takes precedence over the context's timeout. A stuck step fails after 150 seconds, before
      // the test's 300 are over, so `runJourney` can still describe the page.
      page.setDefaultTimeout(slowTimeout / 2);
      return walk(page);
    },
    { phone: { reducedMotion: 'reduce', viewport: { width: 360, height: 640 }, userAgent } },
  );

async function show(page: Page, piece: string, expect: ExpectStatic): Promise<void> {
  // Changing only the hash keeps the document, and with it the axe that `load` has added.
  await page.evaluate((hash) => location.assign(hash), `#${piece}`);
  await page.locator(`#stage[data-drawn="${piece}"]`).waitFor({ state: 'attached' });
  expect(await page.locator('.workbench-failure').allTextContents(), piece).toEqual([]);
}

/**
 * Leaves the page on `core/bootstrap`, so the caller has to show its own piece again.
 */
async function startCore(page: Page, expect: ExpectStatic): Promise<void> {
  await show(page, 'core/bootstrap', expect);
  await page.getByLabel('Password').fill(salesperson.password);
  await page.getByRole('button', { name: 'Start', exact: true }).click();
  expect(await page.locator('.workbench-log li').textContent()).toContain('Niamh');
}

test.concurrent.for(areas)(
  'all pieces of %s open without errors, and are accessible',
  { timeout: slowTimeout },
  (area, { expect }) =>
    onNarrowPhone(async (page) => {
      await load(page);
      const links = page.locator(`#pieces a[href^="#${area}/"]`);
      // Collects plain strings before the first piece is opened. A link to `#controls/buttons`
      // gives `controls/buttons`.
      const pieces = await links.evaluateAll((all: HTMLAnchorElement[]) => all.map(({ hash }) => hash.slice(1)));
      // `evaluateAll` doesn't wait and accepts an empty list, with which the loop would pass
      // without checking anything.
      expect(pieces).not.toEqual([]);
      for (const piece of pieces) {
        await show(page, piece, expect);
        if (await page.getByText('Start the core first:').isVisible()) {
          await startCore(page, expect);
          await show(page, piece, expect);
        }
        // A soft failure is recorded and the loop goes on, so one run reports the problems of all
        // pieces it reaches.
        if (piece !== colorsPiece) expect.soft(await page.evaluate(findAccessibilityProblems), piece).toEqual([]);
      }
    }),
);

test.concurrent(
  'elements opened with the keyboard take the focus, are accessible, and return the focus on Escape',
  { timeout: slowTimeout },
  ({ expect }) =>
    onNarrowPhone(async (page) => {
      for (const [piece, name, role, openerRole = 'button'] of popupSamples) {
        // The previous element may still move the focus while it closes.
        await load(page);
        await show(page, piece, expect);
        const opener = page.getByRole(openerRole, { name, exact: true }).first();
        await opener.press('Enter');
        // The focus may be on the opened element itself or on anything inside it.
        await page.getByRole(role).and(page.locator(':focus-within')).waitFor();
        expect.soft(await page.evaluate(findAccessibilityProblems), `${piece}: ${name}`).toEqual([]);
        // A popup ignores keys until it has opened completely.
        const closeAndCheckFocus = () =>
          page.keyboard.press('Escape').then(() => opener.and(page.locator(':focus')).count());
        // Each attempt presses Escape again, until the focused element is the opener, which makes
        // the count 1.
        await expect.poll(closeAndCheckFocus, { message: `${piece}: ${name}`, timeout: slowTimeout / 2 }).toBe(1);
      }
    }),
);
