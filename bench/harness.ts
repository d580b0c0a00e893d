/**
 * Measures our work against a baseline in the same run, so that a slow or busy machine slows both.
 *
 *     measure({
 *       name: 'database/write 20,000 rows', // area/what
 *       prepare: (side) => open(side === 'work' ? key : undefined), // runs before every run, not timed; optional
 *       work: (database) => write(database),
 *       baseline: (database) => write(database),
 *       cleanUp: (database) => database.close(), // not timed; optional
 *       goal: 1.6, // the highest accepted work / baseline; `limit: 300` accepts up to 300 ms
 *     });
 *
 * `bench/*.browser.bench.ts` runs in Chromium, each file in a fresh page; every other `bench/*.bench.ts` runs in Node.
 * `npm run bench -- database/` runs the names that contain "database/"; `npm run --silent bench -- --json` prints JSON.
 * A measurement without a goal runs too, and suggests one: the ratio of that run plus 25%.
 * Each run should take some milliseconds, because a browser's clock has a resolution of 0.1 ms. Return the result of the
 * computation, or the JavaScript engine may skip it.
 */

import { median, type Outcome } from './report.ts';

type Side = 'work' | 'baseline';

interface Options {
  readonly name: string;
  /** Number of runs of each side, after the warm-up. */
  readonly rounds?: number;
  /** Highest accepted ratio of work to baseline. */
  readonly goal?: number;
  /** Highest accepted median of the work, in milliseconds. */
  readonly limit?: number;
}

interface Unprepared extends Options {
  work(): unknown;
  baseline(): unknown;
}

interface Prepared<Subject> extends Options {
  prepare(side: Side): Subject | Promise<Subject>;
  work(subject: Subject): unknown;
  baseline(subject: Subject): unknown;
  cleanUp?(subject: Subject): unknown;
}

const warmUps = 2;
const maxRunTime = 120_000;
const measurements = new Map<string, () => Promise<Outcome>>();

export function measure<Subject>(measurement: Prepared<Subject>): void;
export function measure(measurement: Unprepared): void;
export function measure(measurement: Unprepared | Prepared<unknown>): void {
  const { name } = measurement;
  const prepared = 'prepare' in measurement ? measurement : { ...measurement, prepare: () => undefined };
  register(name, () => compare(prepared));
}

/** For measurements that take too long to be repeated, and that measure both sides themselves. */
export function measureOnce(
  { name, goal, limit, unit }: Omit<Options, 'rounds'> & Pick<Outcome, 'unit'>,
  measureBothSides: () => Promise<Record<Side, number>>,
): void {
  register(name, async () => {
    const { work, baseline } = await measureBothSides();
    return { name, median: work, baseline, ratio: work / baseline, goal, limit, unit };
  });
}

function register(name: string, measurement: () => Promise<Outcome>): void {
  if (measurements.has(name)) throw new Error(`Two measurements are named "${name}"`);
  measurements.set(name, measurement);
}

async function time<Subject>(measurement: Prepared<Subject>, side: Side): Promise<number> {
  const subject = await measurement.prepare(side);
  try {
    globalThis.gc?.(); // otherwise one side would always pay for the other's garbage
    const start = performance.now();
    await measurement[side](subject);
    return performance.now() - start;
  } finally {
    await measurement.cleanUp?.(subject);
  }
}

async function compare<Subject>(measurement: Prepared<Subject>): Promise<Outcome> {
  const { name, rounds = 15, goal, limit } = measurement;
  const times: Record<Side, number[]> = { work: [], baseline: [] };
  for (let round = -warmUps; round < rounds; round++) {
    for (const side of ['work', 'baseline'] as const) {
      const duration = await time(measurement, side);
      if (round >= 0) times[side].push(duration);
    }
  }
  // On a busy machine, this is more stable than the ratio of the two medians.
  const ratio = median(times.work.map((duration, round) => duration / (times.baseline[round] ?? Number.NaN)));
  return { name, median: median(times.work), baseline: median(times.baseline), ratio, goal, limit };
}

/** Imports a bench file and returns the names of its measurements. */
export async function load(url: string): Promise<readonly string[]> {
  const earlierNames = new Set(measurements.keys());
  await import(/* @vite-ignore */ url);
  return [...measurements.keys()].filter((name) => !earlierNames.has(name));
}

/** Runs one measurement. If it doesn't end, for example because a worker never answers, it fails after two minutes. */
export async function run(name: string): Promise<Outcome> {
  const measurement = measurements.get(name);
  if (!measurement) throw new Error(`No measurement is named "${name}"`);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new Error(`Timed out after ${maxRunTime / 1000} s`)), maxRunTime);
  });
  try {
    return await Promise.race([measurement(), timeout]);
  } finally {
    clearTimeout(timer);
  }
}
