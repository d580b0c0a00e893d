import { Logger } from '../kernel/logger.ts';

/** Runs code of a popup's owner or content, and logs its errors, which must not leave the popup half open. */
export function attempt(message: string, work: () => unknown): unknown {
  try {
    return work();
  } catch (error) {
    Logger.error(message, error);
    return undefined;
  }
}
