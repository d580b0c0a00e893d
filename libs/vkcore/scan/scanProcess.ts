import { Runtime } from '../runtime/runtime.ts';

/** Makes sure that only one card is read at a time. */
export class ScanProcess {
  #current = new AbortController();

  constructor(private readonly runtime: Runtime) {}

  static getInstance(): ScanProcess {
    return Runtime.current.get(ScanProcess);
  }

  /** Stops reading the previous card. The returned signal is aborted when the new one must stop. */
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
