/*
 * Runs the memory log on a simulated phone with a fixed memory reading, and compares what each
 * step logs in five simulated seconds. The steps build on each other, since one monitor keeps its
 * state throughout.
 */
import { SimulatedPhone } from 'platform/simulated';
import { expect, it, onTestFinished, vi } from 'vitest';
import { log, startCore, util } from '../index.ts';

it('logs the memory usage from start to stop, but not while the app is in the background', async () => {
  const platform = await new SimulatedPhone().start();
  vi.spyOn(platform.device, 'memory').mockResolvedValue({ used: 12 * 2 ** 20, capacity: 2 ** 30 });
  const runtime = startCore(platform);
  const info = vi.spyOn(log.VKCoreLogger.getLogger(), 'info').mockReturnValue();
  vi.useFakeTimers();
  onTestFinished(() => {
    runtime.end();
    vi.useRealTimers();
  });
  const monitor = util.LogMonitor.getInstance();
  const entriesAfter = async (step: 'start' | 'stop' | 'pause' | 'resume') => {
    info.mockClear();
    monitor[step]();
    // This is one interval, so a running timer fires once. The async variant also lets the awaited
    // memory reading finish before the calls are read.
    await vi.advanceTimersByTimeAsync(5000);
    return info.mock.calls.flat();
  };
  const used = 'CRAMU LogMonitor: used 12.0 MB';

  expect(await entriesAfter('start')).toEqual(['CRAMU LogMonitor: capacity 1024.0 MB', used]);
  // The timer from `start` is still set, so resuming again adds no second one.
  expect(await entriesAfter('resume')).toEqual([used]);
  expect(await entriesAfter('pause')).toEqual([]);
  expect(monitor.isRunning()).toBe(true);
  expect(await entriesAfter('resume')).toEqual([used]);
  expect(await entriesAfter('stop')).toEqual([]);
  expect(await entriesAfter('resume')).toEqual([]);
});
