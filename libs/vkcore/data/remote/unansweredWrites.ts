import { orElse } from '../../log/attempts.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';

/**
 * Whether answers of the server may contain records, items and totals with changes that the device still shows as
 * pending.
 */
export const hasUnansweredWrites = (): Promise<boolean> =>
  orElse('Failed to look for unanswered writes: ', false, () =>
    withRecordsOr(false, async (manager) =>
      (await manager.getPendingTransactionQ()).some(({ mayBeReceived }) => mayBeReceived),
    ),
  );
