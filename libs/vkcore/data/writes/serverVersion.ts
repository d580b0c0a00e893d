import { Constants } from '../../constants/index.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import type { RecordValues } from '../../util/values.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { RecordDeletedError, withRecord } from '../remote/writes/presence.ts';
import { findCreatedRecord } from './sentBefore.ts';

/**
 * Returns the record of a pending write as the server has it now. Undefined if it doesn't exist there. `first` must be
 * the record's first pending write. Rejects if the server can't tell.
 */
export async function readServerVersion(first: PendingTransactionQDescrip): Promise<RecordValues | undefined> {
  const { row, type } = first;
  if (!row) return undefined;
  if (type === Constants.OFFLINE_TRANSACTION_TYPE_CREATE)
    return (await findCreatedRecord(row, first.getChanges() ?? {}))?.currentValues;
  try {
    const read = () => new RemoteDataProvider().refetchObject(row);
    return (await withRecord(row, await getRequestHandler(), read)).currentValues;
  } catch (error) {
    if (error instanceof RecordDeletedError) return undefined;
    throw error;
  }
}
