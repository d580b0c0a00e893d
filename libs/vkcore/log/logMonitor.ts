import type { MemoryUse } from 'platform';
import { Runtime } from '../runtime/runtime.ts';
import { VKCoreLogger } from './vkCoreLogger.ts';

/** Milliseconds between two entries. */
const interval = 5000;

/** Logs the memory usage, unless the device doesn't report it. The log export finds these entries by "CRAMU". */
async function logMemory(tag: string, kind: keyof MemoryUse): Promise<void> {
  const logger = VKCoreLogger.getLogger();
  const memory = await Runtime.current.platform.device.memory();
  if (memory) logger.info(`CRAMU ${tag}: ${kind} ${(memory[kind] / 2 ** 20).toFixed(1)} MB`);
}

/** Regularly logs how much memory the app uses, at level "info". */
export class LogMonitor {
  #isRunning = false;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor({ ended }: Runtime) {
    ended.addEventListener('abort', () => this.stop());
  }

  static getInstance(): LogMonitor {
    return Runtime.current.get(LogMonitor);
  }

  static logRAMUsage(tag: string): Promise<void> {
    return logMemory(tag, 'used');
  }

  static logRAMCapacity(tag: string): Promise<void> {
    return logMemory(tag, 'capacity');
  }

  /** Also true while paused. */
  isRunning(): boolean {
    return this.#isRunning;
  }

  start(): void {
    if (this.#isRunning) return;
    this.#isRunning = true;
    void LogMonitor.logRAMCapacity('LogMonitor');
    this.resume();
  }

  stop(): void {
    this.#isRunning = false;
    this.pause();
  }

  pause(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  /** Does nothing unless the monitor was started. */
  resume(): void {
    if (this.#isRunning) this.#timer ??= setInterval(() => void LogMonitor.logRAMUsage('LogMonitor'), interval);
  }
}
