import { measureOnce } from './harness.ts';
import { median } from './report.ts';
import { accounts, open, openAccounts, withPhone } from './slowPhone.ts';

/** Milliseconds. A frame that takes longer is seen as a jolt. */
const lateFrame = 50;
/** Pixels a frame: a brisk finger, some 14 cards a second. */
const speed = 30;

/** Runs in the page. Scrolls until so many cards are there, and returns the length of each frame. */
async function scrollThrough(list: Element, { count, pixels }: { count: number; pixels: number }): Promise<number[]> {
  const frames: number[] = [];
  const rows = list.querySelector('ul');
  let before = await new Promise(requestAnimationFrame);
  while ((rows?.childElementCount ?? count) < count) {
    // A late frame has to make up the way.
    list.scrollTop += (pixels * (frames.at(-1) ?? 16.7)) / 16.7;
    const now = await new Promise(requestAnimationFrame);
    frames.push(now - before);
    before = now;
  }
  return frames;
}

measureOnce({ name: `lists/late frames through ${accounts} accounts on a slow phone`, unit: 'frames', goal: 0.1 }, () =>
  withPhone(async ({ page }) => {
    await openAccounts(page);
    const list = page.locator('#list-vertical-strip-container');
    const frames = await list.evaluate(scrollThrough, { count: accounts, pixels: speed });
    // Three beats of the screen are 50 ms, give or take the clock's last digit.
    return { work: frames.filter((length) => Math.round(length) > lateFrame).length, baseline: frames.length };
  }),
);

// The server does not answer in time, so the cards are the device's. Against the settings, which have no records.
measureOnce({ name: 'lists/first cards out of the cache on a slow phone', goal: 3 }, () =>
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
