// What can be done with writes that wait for the server.

export const RETRY_SYNC = 'retrySync';
export const RETRY_SYNC_FOR_ALL = 'retrySyncForAll';
export const CANCEL_SYNC_FOR_ALL = 'cancelSyncForAll';
export const CANCEL_SYNC = 'cancelSync';
export const EXPORT_ALL = 'exportAll';
/** Status of a write that failed. */
export const PTQTXN_FAILED = 'failed';
/** Status of a write that has met somebody else's values. The user decides whose stand. */
export const PTQTXN_CONFLICT = 'conflict';
/** Writes of these statuses wait for the user, not for the server. */
export const PTQTXN_REFUSED: readonly string[] = [PTQTXN_FAILED, PTQTXN_CONFLICT];
