import { Logger } from '../kernel/logger.ts';

/**
 * Runs a callback of a popup's owner or content. Logs errors instead of throwing them, so that the popup isn't left
 * half open.
 */
export function attempt(message: string, work: () => unknown): unknown {
  try {
    return work();
  } catch (error) {
    Logger.error(message, error);
    return undefined;
  }
}
