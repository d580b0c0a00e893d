import type { Json } from 'platform';

/** Keeps records until the server has them. */
export interface RecordLog {
  /** Takes the JSON text of one record and a line break. Never makes its caller wait. */
  delayedWrite(text: string): void;
  /**
   * Sets the records aside and returns them, as texts or parsed. They stay on the device until `endSync` tells that the
   * server has them, which has to be called before the next ones are read.
   */
  readForServerSync(): Promise<readonly Json[] | undefined>;
  /** Removes what was read when the server has it. Else it comes again next time, unless it has grown too large. */
  endSync(received: boolean): Promise<void>;
}
