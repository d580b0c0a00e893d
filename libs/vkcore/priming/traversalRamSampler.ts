/*
 * Samples memory usage at an interval and raises the log level meanwhile. `start` adds a time
 * limit to the monitor, and `stop` undoes both, whether the caller, the time limit or the end of
 * the runtime triggers it. A stopped sampler is replaced in the runtime, so callers should get the
 * instance again for each use.
 */
import type { LogLevel } from '../log/logLevel.ts';
import { LogMonitor } from '../log/logMonitor.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';

const tag = 'Traversal';

/** Logs the memory usage of priming. While it runs, the log level is "info". */
export class TraversalRamSampler {
  static readonly MaxRunTimeInMs = 10 * 60_000;

  readonly #logger = VKCoreLogger.getLogger();
  #previousLogLevel: LogLevel | undefined;
  #sampleTimer: ReturnType<typeof setInterval> | undefined;
  #stopTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly runtime: Runtime) {}

  static getInstance(): TraversalRamSampler {
    return Runtime.current.get(TraversalRamSampler);
  }

  start(): void {
    // A second start while sampling neither adds timers nor extends the time limit.
    if (this.#stopTimer) return;
    this.#stopTimer = setTimeout(this.stop, TraversalRamSampler.MaxRunTimeInMs);
    this.startRAMMonitor(1000);
    this.#logger.info('Ram Usage log Monitor Process start here');
  }

  /**
   * Called directly, it has no time limit and samples until `stop` is called or the runtime ends.
   */
  startRAMMonitor(interval: number): void {
    if (this.#sampleTimer) return;
    this.runtime.ended.addEventListener('abort', this.stop);
    // Must be read before the level changes, or `stop` would restore "info". It also marks the
    // sampler as running.
    this.#previousLogLevel = this.#logger.logLevel;
    this.#logger.setLogLevel('info');
    const sample = () => void LogMonitor.logRAMUsage(tag);
    void LogMonitor.logRAMCapacity(tag);
    sample();
    this.#sampleTimer = setInterval(sample, interval);
  }

  /** Replaces the sampler, so that the next caller gets a new one. */
  readonly stop = (): void => {
    // Makes repeated calls harmless, since the level is only set while sampling.
    if (this.#previousLogLevel === undefined) return;
    clearInterval(this.#sampleTimer);
    clearTimeout(this.#stopTimer);
    this.#logger.logLevel = this.#previousLogLevel;
    this.#logger.getLogWriter().setLogLevel(this.#previousLogLevel);
    this.#previousLogLevel = this.#sampleTimer = this.#stopTimer = undefined;
    this.runtime.ended.removeEventListener('abort', this.stop);
    // Once the runtime has ended, no new sampler is registered.
    if (!this.runtime.ended.aborted) this.runtime.set(TraversalRamSampler, new TraversalRamSampler(this.runtime));
  };
}
