import { createSeed, type Seed } from 'crm-server';
import type { Page } from 'playwright';
import { signIn, slowDown, turnOff, turnOn } from './builtApp.ts';
import { measureOnce } from './harness.ts';
import { median } from './report.ts';

/** From a fortnight ago on, as many a day as one range of the calendar can hold. */
const [appointments, perDay] = [1500, 10];
/** Milliseconds. A frame that takes longer is seen as a jolt, and a letter that takes longer lags. */
const lateFrame = 50;
/** Pixels a frame: a brisk finger. */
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
  const phone = await turnOn(seed);
  const { page } = phone;
  try {
    await signIn(page, seed);
    await page.getByRole('button', { name: 'Menu', exact: true }).tap();
    await page.locator('#askCorvane').getByText('Appointments', { exact: true }).tap();
    await page.locator('.calendar-vertical-strip-item').first().waitFor();
    // Until then the browser is busy keeping the app's files.
    await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
    await slowDown(phone);
    return await use(page);
  } finally {
    await turnOff(phone);
  }
}

/** Runs in the page. Scrolls until a card of the last days is there, and returns the length of each frame. */
async function scrollThrough(list: Element, { last, pixels }: { last: string; pixels: number }): Promise<number[]> {
  const frames: number[] = [];
  let before = await new Promise(requestAnimationFrame);
  while (!list.querySelector('.calendar-day:last-of-type')?.textContent?.includes(last)) {
    // A late frame has to make up the way.
    list.scrollTop += (pixels * (frames.at(-1) ?? 16.7)) / 16.7;
    const now = await new Promise(requestAnimationFrame);
    frames.push(now - before);
    before = now;
  }
  return frames;
}

/** Runs in the page. From the Enter key until what was found has been drawn. */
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
      return { work: frames.filter((length) => Math.round(length) > lateFrame).length, baseline: frames.length };
    }),
);

// Against a search for the same text again, which finds what is shown already.
measureOnce({ name: 'records/a letter more in the search of the calendar on a slow phone', limit: lateFrame }, () =>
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
