import { Runtime } from '../runtime/runtime.ts';

/** The one card that is read at a time. */
export class ScanProcess {
  #current = new AbortController();

  constructor(private readonly runtime: Runtime) {}

  static getInstance(): ScanProcess {
    return Runtime.current.get(ScanProcess);
  }

  /** Stops the card before, and returns what reports the end of this one. */
  begin(): AbortSignal {
    this.stop();
    this.#current = new AbortController();
    return AbortSignal.any([this.#current.signal, this.runtime.ended]);
  }

  stop(): void {
    this.#current.abort();
  }
}

export const stopScanProcess = (): void => ScanProcess.getInstance().stop();
