import { createSeed, type Seed } from 'crm-server';
import type { Page } from 'playwright';
import { signIn, slowDown, startPhone, stopPhone } from './builtApp.ts';
import { measureOnce } from './harness.ts';
import { median } from './report.ts';

/**
 * Number of appointments in total and per day, starting two weeks ago. With more per day, the calendar would load
 * shorter ranges.
 */
const [appointments, perDay] = [1500, 10];
/** Maximum duration of a frame in milliseconds. Longer frames are visible as stutter, and longer keystrokes as lag. */
const maxFrameTime = 50;
/** Scrolling speed in pixels per frame, as with a fast finger. */
const speed = 30;

function createFullSeed(): Seed {
  const seed = createSeed();
  const { activities } = seed.resources;
  const sample = activities?.records.find(({ ActivityFunctionCode: kind }) => kind === 'APPOINTMENT');
  if (!activities || !sample) throw new Error('The sample company has no appointments');
  const records = Array.from({ length: appointments }, (_, index) => {
    const start = new Date();
    start.setDate(start.getDate() - 14 + Math.floor(index / perDay));
    start.setHours(8 + (index % perDay), 0, 0, 0);
    const end = new Date(start.getTime() + 45 * 60_000);
    const [ActivityStartDate, ActivityEndDate] = [start, end].map((time) => time.toISOString().replace('Z', '+00:00'));
    return { ...sample, ActivityId: index + 1, Subject: `Visit ${index + 1}`, ActivityStartDate, ActivityEndDate };
  });
  return { ...seed, resources: { ...seed.resources, activities: { ...activities, records } } } as Seed;
}

const seed = createFullSeed();

async function withCalendar<Result>(use: (page: Page) => Promise<Result>): Promise<Result> {
  const phone = await startPhone(seed);
  const { page } = phone;
  try {
    await signIn(page, seed);
    await page.getByRole('button', { name: 'Menu', exact: true }).tap();
    await page.locator('#askCorvane').getByText('Appointments', { exact: true }).tap();
    await page.locator('.calendar-vertical-strip-item').first().waitFor();
    // Until the service worker controls the page, the browser is busy caching the app's files.
    await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
    await slowDown(phone);
    return await use(page);
  } finally {
    await stopPhone(phone);
  }
}

/** Runs in the page. Scrolls until a card of the last days is visible, and returns the duration of each frame. */
async function scrollThrough(list: Element, { last, pixels }: { last: string; pixels: number }): Promise<number[]> {
  const frames: number[] = [];
  let previousFrame = await new Promise(requestAnimationFrame);
  while (!list.querySelector('.calendar-day:last-of-type')?.textContent?.includes(last)) {
    // Scrolls further after a late frame, to keep the speed.
    list.scrollTop += (pixels * (frames.at(-1) ?? 16.7)) / 16.7;
    const now = await new Promise(requestAnimationFrame);
    frames.push(now - previousFrame);
    previousFrame = now;
  }
  return frames;
}

/** Runs in the page. Returns the time from pressing Enter until the results have been drawn. */
async function searchFor(field: HTMLElement | SVGElement): Promise<number> {
  const start = performance.now();
  field.closest('form')?.requestSubmit();
  await new Promise(requestAnimationFrame);
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
}

measureOnce(
  { name: `records/late frames through ${appointments} appointments on a slow phone`, unit: 'frames', goal: 0.1 },
  () =>
    withCalendar(async (page) => {
      const list = page.locator('#calendar-vertical-strip-container');
      const frames = await list.evaluate(scrollThrough, { last: `Visit ${appointments - perDay}`, pixels: speed });
      return { work: frames.filter((length) => Math.round(length) > maxFrameTime).length, baseline: frames.length };
    }),
);

// Baseline: another search for the same text, whose results are already visible.
measureOnce({ name: 'records/type a letter in the calendar search on a slow phone', limit: maxFrameTime }, () =>
  withCalendar(async (page) => {
    await page.getByRole('button', { name: 'Search this list', exact: true }).tap();
    const field = page.locator('#slim-header-search-text input');
    const [work, baseline]: [number[], number[]] = [[], []];
    for (const text of ['V', 'Vi', 'Vis', 'Visi', 'Visit']) {
      await field.fill(text);
      work.push(await field.evaluate(searchFor));
      baseline.push(await field.evaluate(searchFor));
    }
    return { work: median(work), baseline: median(baseline) };
  }),
);
