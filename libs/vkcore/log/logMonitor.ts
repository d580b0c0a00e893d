import type { MemoryUse } from 'platform';
import { Runtime } from '../runtime/runtime.ts';
import { VKCoreLogger } from './vkCoreLogger.ts';

/** Milliseconds between two entries. */
const interval = 5000;

/** The export of the log knows these entries by "CRAMU". A device that does not tell its memory gets none. */
async function logMemory(tag: string, kind: keyof MemoryUse): Promise<void> {
  const logger = VKCoreLogger.getLogger();
  const memory = await Runtime.current.platform.device.memory();
  if (memory) logger.info(`CRAMU ${tag}: ${kind} ${(memory[kind] / 2 ** 20).toFixed(1)} MB`);
}

/** Writes into the log, at the level "info", how much memory the app takes as time goes by. */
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

  /** Also while it pauses. */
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

  /** Starts none that does not run. */
  resume(): void {
    if (this.#isRunning) this.#timer ??= setInterval(() => void LogMonitor.logRAMUsage('LogMonitor'), interval);
  }
}
