import { measureOnce } from './harness.ts';
import { median } from './report.ts';
import { accounts, open, openAccounts, withPhone } from './slowPhone.ts';

/** Maximum duration of a frame in milliseconds. Longer frames are visible as stutter. */
const maxFrameTime = 50;
/** Scrolling speed in pixels per frame, as with a fast finger. This is about 14 cards per second. */
const speed = 30;

/** Runs in the page. Scrolls until `count` cards are loaded, and returns the duration of each frame. */
async function scrollThrough(list: Element, { count, pixels }: { count: number; pixels: number }): Promise<number[]> {
  const frames: number[] = [];
  const rows = list.querySelector('ul');
  let previousFrame = await new Promise(requestAnimationFrame);
  while ((rows?.childElementCount ?? count) < count) {
    // Scrolls further after a late frame, to keep the speed.
    list.scrollTop += (pixels * (frames.at(-1) ?? 16.7)) / 16.7;
    const now = await new Promise(requestAnimationFrame);
    frames.push(now - previousFrame);
    previousFrame = now;
  }
  return frames;
}

measureOnce({ name: `lists/late frames through ${accounts} accounts on a slow phone`, unit: 'frames', goal: 0.1 }, () =>
  withPhone(async ({ page }) => {
    await openAccounts(page);
    const list = page.locator('#list-vertical-strip-container');
    const frames = await list.evaluate(scrollThrough, { count: accounts, pixels: speed });
    // Three refreshes of the screen take 50 ms. Rounding compensates for the inaccuracy of the clock.
    return { work: frames.filter((length) => Math.round(length) > maxFrameTime).length, baseline: frames.length };
  }),
);

// The server doesn't respond in time, so the cards come from the device. Baseline: opening the settings, which don't
// contain records.
measureOnce({ name: 'lists/first cards from the cache on a slow phone', goal: 3 }, () =>
  withPhone(async ({ page, server }) => {
    server.fail({ on: '* /searchApi/*', delay: 30_000, times: Number.POSITIVE_INFINITY });
    const work: number[] = [];
    const baseline: number[] = [];
    for (let round = 0; round < 5; round++) {
      baseline.push(await open(page, 'Settings', '.settings'));
      work.push(await openAccounts(page));
    }
    return { work: median(work), baseline: median(baseline) };
  }),
);
