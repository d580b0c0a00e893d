import type { LogLevel } from '../log/logLevel.ts';
import { LogMonitor } from '../log/logMonitor.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';

const tag = 'Traversal';

/** Logs the memory usage of priming. While it runs, the log level is "info". */
export class TraversalRamSampler {
  static readonly MaxRunTimeInMs = 10 * 60_000;

  readonly #logger = VKCoreLogger.getLogger();
  #level: LogLevel | undefined;
  #samples: ReturnType<typeof setInterval> | undefined;
  #limit: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly runtime: Runtime) {}

  static getInstance(): TraversalRamSampler {
    return Runtime.current.get(TraversalRamSampler);
  }

  start(): void {
    if (this.#limit) return;
    this.#limit = setTimeout(this.stop, TraversalRamSampler.MaxRunTimeInMs);
    this.startRAMMonitor(1000);
    this.#logger.info('Ram Usage log Monitor Process start here');
  }

  startRAMMonitor(interval: number): void {
    if (this.#samples) return;
    this.runtime.ended.addEventListener('abort', this.stop);
    this.#level = this.#logger.logLevel;
    this.#logger.setLogLevel('info');
    const sample = () => void LogMonitor.logRAMUsage(tag);
    void LogMonitor.logRAMCapacity(tag);
    sample();
    this.#samples = setInterval(sample, interval);
  }

  /** Replaces the sampler, so that the next caller gets a new one. */
  readonly stop = (): void => {
    if (this.#level === undefined) return;
    clearInterval(this.#samples);
    clearTimeout(this.#limit);
    this.#logger.logLevel = this.#level;
    this.#logger.getLogWriter().setLogLevel(this.#level);
    this.#level = this.#samples = this.#limit = undefined;
    this.runtime.ended.removeEventListener('abort', this.stop);
    if (!this.runtime.ended.aborted) this.runtime.set(TraversalRamSampler, new TraversalRamSampler(this.runtime));
  };
}
