import { VKCoreLogger } from '../../log/vkCoreLogger.ts';

/** Logs a failure under the operation's name, and gives `otherwise`. */
export async function orElse<T, Otherwise>(
  operation: string,
  otherwise: Otherwise,
  work: () => Promise<T>,
): Promise<T | Otherwise> {
  try {
    return await work();
  } catch (error) {
    VKCoreLogger.getLogger().error(`${operation} ERROR: `, error);
    return otherwise;
  }
}
