/*
 * Checks with fake timers and a stubbed run how the schedule reacts to new credentials after a
 * failed run.
 */
import { SimulatedPhone } from 'platform/simulated';
import { expect, test, vi } from 'vitest';
import { VKCoreProperties } from '../model/coreProperties.ts';
import { CoreSession } from '../model/coreSession.ts';
import { Runtime } from '../runtime/runtime.ts';
import { type Outcome, Schedule } from './schedule.ts';

test('continues soon after the user has signed in again, but not with credentials that were refused', async () => {
  const runtime = new Runtime(await new SimulatedPhone().start()).start();
  vi.useFakeTimers();
  const outcomes: Outcome[] = ['failed', 'complete'];
  const traverse = vi.fn(async () => outcomes.shift() ?? 'complete');
  const schedule = new Schedule(runtime, traverse);
  // The check at 2 s runs and fails. Those at 62 s and 122 s find the same credentials within the
  // five-minute pause, so they start nothing.
  await vi.advanceTimersByTimeAsync(130_000);
  expect(traverse).toHaveBeenCalledTimes(1);
  CoreSession.current.properties = Object.assign(new VKCoreProperties(), { authHeaders: {} });
  // The check at 182 s sees another `authHeaders` object and skips the pause.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(traverse).toHaveBeenCalledTimes(2);
  schedule.end();
  vi.useRealTimers();
});
