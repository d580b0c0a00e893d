/*
 * Reduces the queue of waiting writes to one status per record and shows it on a list's cards or
 * on a page's section. Both updaters call readSyncStatus, which builds a new map each time, so a
 * record without a matching write gets an empty status.
 */
import { type Observable, type ObservableArray, unwrap } from 'kxs/kxobservable';
import { util } from 'vkcore';
import type { FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { keyOf, type SyncStatus, type TemplateItem } from '../templateItem.ts';
import { write } from '../values/liveValue.ts';

/** Pending write, as stored under "ptq.transactions.data". */
export interface WaitingWrite {
  readonly objectType: string;
  readonly primaryKey: unknown;
  readonly transactionStatus: string;
}

const {
  OFFLINE_TRANSACTION_STATE_CONFLICT,
  OFFLINE_TRANSACTION_STATE_FAILED,
  OFFLINE_TRANSACTION_STATE_IN_PROGRESS,
  OFFLINE_TRANSACTION_STATE_PENDING,
} = util.Constants;

/**
 * A transaction status that isn't a key here gives undefined, and readSyncStatus skips that write.
 */
const statuses: Readonly<Record<string, SyncStatus | undefined>> = {
  [OFFLINE_TRANSACTION_STATE_CONFLICT]: 'failed',
  [OFFLINE_TRANSACTION_STATE_FAILED]: 'failed',
  [OFFLINE_TRANSACTION_STATE_IN_PROGRESS]: 'pending',
  [OFFLINE_TRANSACTION_STATE_PENDING]: 'pending',
};

/** By the record's key. */
export type SyncStatuses = ReadonlyMap<string, SyncStatus>;

/**
 * Returns the sync status of each record. A failed write takes precedence over pending ones, since the user has to act.
 */
export function readSyncStatus(writes: readonly WaitingWrite[] | undefined, objectType: string): SyncStatuses {
  const statusesByKey = new Map<string, SyncStatus>();
  for (const { objectType: owner, primaryKey, transactionStatus } of writes ?? []) {
    // Keys are compared as strings, so a write for 12 and one for '12' concern the same record.
    const key = String(primaryKey);
    const status = statuses[transactionStatus];
    // Once a key has failed, later writes can't change it: pending, failed, pending ends as
    // failed.
    if (owner === objectType && status && statusesByKey.get(key) !== 'failed') statusesByKey.set(key, status);
  }
  return statusesByKey;
}

export function updateSyncStatusForList(
  items: ObservableArray<TemplateItem>,
  writes: readonly WaitingWrite[] | undefined,
  objectType: string,
): void {
  const statusesByKey = readSyncStatus(writes, objectType);
  for (const item of items.peek()) item.syncStatus.value = statusesByKey.get(keyOf(item)) ?? '';
}

/** Updates the sync status in the first section of a record's page. */
export function updateSyncStatusForDetail(
  section: FieldSetTemplate & { syncStatus?: Observable<SyncStatus> },
  writes: readonly WaitingWrite[] | undefined,
  objectType: string,
  itemKey: { readonly value?: unknown },
): void {
  // The key's value can be an observable or plain, and it has to become a string like the keys of
  // the map.
  const status = readSyncStatus(writes, objectType).get(String(unwrap(itemKey.value)));
  section.syncStatus = write(section.syncStatus, status ?? '');
}
