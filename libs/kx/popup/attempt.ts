import { Logger } from '../kernel/logger.ts';

/** Runs code of a popup's owner, or of what is in the popup. Its faults must not keep the popup between open and closed. */
export function attempt(message: string, work: () => unknown): unknown {
  try {
    return work();
  } catch (error) {
    Logger.error(message, error);
    return undefined;
  }
}
