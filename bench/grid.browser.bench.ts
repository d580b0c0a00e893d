import { draw, type ShownGrid, type Side } from './gridSides.ts';
import { measure, measureOnce } from './harness.ts';
import { median } from './report.ts';

const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve));
let drawn: ShownGrid | undefined;

measure({
  name: 'grid/draw 100,000 rows of 50 columns',
  goal: 1,
  rounds: 7,
  prepare: () => undefined,
  work: async () => {
    drawn = await draw('work');
  },
  baseline: async () => {
    drawn = await draw('baseline');
  },
  cleanUp: () => drawn?.end(),
});

/** Returns the duration of the next frame: scroll handlers, layout and painting. */
async function timeFrame(): Promise<number> {
  const start = await nextFrame();
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port2.onmessage = () => {
      port1.close();
      resolve(performance.now() - start);
    };
    port1.postMessage(undefined);
  });
}

/** Alternates between both sides several times, and compares the total duration of their frames. */
function measureFrames(name: string, move: (grid: ShownGrid, time: () => Promise<void>) => Promise<void>): void {
  measureOnce({ name, goal: 1 }, async () => {
    const times: Record<Side, number[]> = { work: [], baseline: [] };
    for (let round = -1; round < 3; round++) {
      for (const side of ['work', 'baseline'] as const) {
        const grid = await draw(side);
        let sum = 0;
        await move(grid, async () => {
          sum += await timeFrame();
        });
        if (!grid.isFilled()) throw new Error(`The grid of the ${side} is empty`);
        grid.end();
        if (round >= 0) times[side].push(sum);
      }
    }
    return { work: median(times.work), baseline: median(times.baseline) };
  });
}

measureFrames('grid/100 steps down and to the side', async ({ scroller }, time) => {
  for (let step = 1; step <= 100; step++) {
    scroller.scrollTo({ top: step * 150, left: step * 35, behavior: 'instant' });
    await time();
  }
  await time();
});

measureFrames('grid/a jump to the middle', async ({ scroller, isFilled }, time) => {
  scroller.scrollTo({ top: 1_500_000, left: 2000, behavior: 'instant' });
  await time();
  while (!isFilled()) await time();
  await time();
});

/** Returns the size of the heap after garbage collection, in megabytes. */
function readHeap(): number {
  globalThis.gc?.();
  const memory: unknown = Reflect.get(performance, 'memory');
  return Number(Reflect.get(Object(memory), 'usedJSHeapSize')) / 1_000_000;
}

measureOnce({ name: 'grid/memory for 100,000 rows of 50 columns', unit: 'MB', goal: 1 }, async () => {
  const measureMemory = async (side: Side) => {
    // Draws a grid in advance, because code that is loaded only once isn't part of the memory for the rows.
    (await draw(side)).end();
    const before = readHeap();
    const grid = await draw(side);
    const after = readHeap();
    grid.end();
    return Math.round((after - before) * 10) / 10;
  };
  return { work: await measureMemory('work'), baseline: await measureMemory('baseline') };
});
