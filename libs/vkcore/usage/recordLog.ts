import type { Json } from 'platform';

/** Stores records until the server has them. */
export interface RecordLog {
  /** Adds the JSON text of one record, with a line break at the end. Returns immediately. */
  delayedWrite(text: string): void;
  /**
   * Sets the records aside and returns them, as text or parsed. They stay on the device until `endSync` reports that
   * the server has them. Call `endSync` before you read the next ones.
   */
  readForServerSync(): Promise<readonly Json[] | undefined>;
  /**
   * Deletes the records that were read if the server has received them. If not, keeps them for the next upload, unless
   * there are too many.
   */
  endSync(received: boolean): Promise<void>;
}
