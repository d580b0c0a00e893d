// Actions on pending writes.

export const RETRY_SYNC = 'retrySync';
export const RETRY_SYNC_FOR_ALL = 'retrySyncForAll';
export const CANCEL_SYNC_FOR_ALL = 'cancelSyncForAll';
export const CANCEL_SYNC = 'cancelSync';
export const EXPORT_ALL = 'exportAll';
/** Status of a write that failed. */
export const PTQTXN_FAILED = 'failed';
/** Status of a write that conflicts with another user's changes. The user decides which values to keep. */
export const PTQTXN_CONFLICT = 'conflict';
/** Writes with these statuses need a decision by the user. They aren't sent again automatically. */
export const PTQTXN_REFUSED: readonly string[] = [PTQTXN_FAILED, PTQTXN_CONFLICT];
