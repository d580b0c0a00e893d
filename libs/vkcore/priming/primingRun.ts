import { isInDemoMode } from '../definition/demoMode.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { Line } from './line.ts';
import { isSameSession, markSession } from './sessionMark.ts';

export const hasServer = (): boolean => DeviceInfoProvider.getInstance().isOnline() && !isInDemoMode();

/** One run of priming, which is over for good once it was stopped, the user has left or the network was lost. */
export class PrimingRun {
  /** The run may outlast that of the app. */
  readonly logger = VKCoreLogger.getLogger();
  /** Addresses of the lists of values that it has asked for: many fields share one. */
  readonly lists = new Set<string>();
  /** It ended because the user has to sign in again. Hundreds of further tries could get their account locked. */
  wasRefused = false;
  readonly #end = new AbortController();

  constructor(private readonly line: Line) {
    markSession();
  }

  end(): void {
    this.#end.abort(new Error('Priming was interrupted'));
  }

  isOver(): boolean {
    if (!this.#end.signal.aborted && !(isSameSession() && hasServer())) this.end();
    return this.#end.signal.aborted;
  }

  throwIfOver(): void {
    if (this.isOver()) throw this.#end.signal.reason;
  }

  /** Whether what the present step has read must not be stored. The step is then done again. */
  isOvertaken(): boolean {
    this.throwIfOver();
    return this.line.isOvertaken;
  }

  /** All that asks the server or stores an answer is a step. It must bear being done twice. */
  step<T>(work: () => Promise<T>): Promise<T> {
    return this.line.inTurn(async () => {
      this.throwIfOver();
      const result = await work().finally(() => {
        this.wasRefused ||= this.line.isRefused;
        if (this.wasRefused) this.end();
      });
      // Some readers give nothing instead of failing.
      this.throwIfOver();
      return result;
    }, this.#end.signal);
  }

  /** For work whose failure leaves the rest worth doing. */
  async attempt(failure: string, work: () => Promise<unknown>): Promise<void> {
    try {
      await work();
    } catch (error) {
      this.throwIfOver();
      this.logger.error(failure, error);
    }
  }
}
