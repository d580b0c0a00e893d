import { Constants } from '../../constants/index.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { findLinkedFiles } from '../../util/attachmentLinks.ts';
import { copiesRecord } from './hooks.ts';

export type Entry = PendingTransactionQDescrip;

const {
  OFFLINE_TRANSACTION_TYPE_CUSTOM_METHOD: call,
  OFFLINE_TRANSACTION_TYPE_CREATE: create,
  OFFLINE_TRANSACTION_TYPE_UPDATE: update,
  OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD: favorite,
  OFFLINE_TRANSACTION_TYPE_SEND_SUGGESTION: suggestion,
} = Constants;

export const isSave = ({ type }: Entry) => type === create || type === update;

/** Whether saves of the same record can be sent before this write, even if the user made them later. */
const canBeOvertaken = ({ type }: Entry) => type === favorite || type === suggestion;

/** Writes with another status wait for the user's decision. */
export const canBeSent = ({ transactionStatus }: Entry) =>
  transactionStatus === 'pending' || transactionStatus === 'in_progress';

/** Whether the server may have received the write, because the connection was lost or the app ended. */
export const wasSent = ({ mayBeReceived }: Entry) => mayBeReceived;

/** Like `wasSent`, but false for writes that are sent again even if the server can't tell whether it has them. */
export const isUnsure = ({ transactionStatus, delivery }: Entry) =>
  transactionStatus === 'in_progress' || delivery === 'possibly received';

/**
 * Returns the writes that can be sent in one request with the record's first one. `recordWrites` are all pending writes
 * of the record, in order. Writes that were sent before aren't combined with new ones, so that the server has either
 * all changes of a request or none. Neither are files and records that were saved together, unless `isBlocked`: the
 * first write then refers to a record that the server doesn't know, and a later one may replace this reference.
 */
export function findBatch(first: Entry, recordWrites: readonly Entry[], isBlocked = false): readonly Entry[] {
  const isSentAlone = ({ groupNumber }: Entry) => groupNumber > 0 && !isBlocked;
  const batch = [first];
  if (isSentAlone(first)) return batch;
  for (const entry of recordWrites.slice(recordWrites.indexOf(first) + 1)) {
    if (canBeOvertaken(entry)) continue;
    if (batch.slice(-1).some(hasFiles) && !isBlocked) break;
    const isSameState =
      entry.originalEtag === first.originalEtag &&
      entry.delivery === first.delivery &&
      wasSent(entry) === wasSent(first);
    if (!isSave(entry) || !canBeSent(entry) || !isSameState || isSentAlone(entry)) break;
    batch.push(entry);
  }
  return batch;
}

/**
 * Whether a call must use the record's latest values: the user repeats it after the server has refused it, or its
 * method copies the record.
 */
const usesLaterChanges = ({ type, transactionStatus, refusedStatus, delivery, modifiedPayload }: Entry) =>
  type === call &&
  transactionStatus === 'pending' &&
  (refusedStatus !== null || (delivery === 'not sent' && copiesRecord.current(String(modifiedPayload?.method))));

/**
 * Moves some calls behind the changes that the user has made to the record since. These may correct what the server has
 * refused, or complete a lead that will become an opportunity.
 */
export function moveCalls(entries: readonly Entry[]): readonly Entry[] {
  const ordered = [...entries];
  for (const entry of entries.filter(usesLaterChanges).reverse()) {
    const later = ordered.slice(ordered.indexOf(entry) + 1).filter(({ objId }) => objId === entry.objId);
    const end = later.findIndex((other) => !isSave(other));
    const lastSave = (end < 0 ? later : later.slice(0, end)).at(-1);
    if (!lastSave || entry.objId <= 0) continue;
    ordered.splice(ordered.indexOf(entry), 1);
    ordered.splice(ordered.indexOf(lastSave) + 1, 0, entry);
  }
  return ordered;
}

export const hasFiles = (entry: Entry) => findLinkedFiles(entry.getChanges() ?? {}).length > 0;
