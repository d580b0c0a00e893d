import { localRecords } from '../../definition/hooks.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { FunctionAction } from '../../state/store.ts';

/** Sends the writes that wait. Nobody waits for that, and it never rejects. */
export const processPendingTransactionQ = (): FunctionAction<Promise<void>> => async () => {
  try {
    await localRecords.current.sendWaitingWrites();
  } catch (error) {
    VKCoreLogger.getLogger().error('The waiting writes could not be sent: ', error);
  }
};
