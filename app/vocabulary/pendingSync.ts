// What can be done with writes that wait for the server.

export const RETRY_SYNC = 'retrySync';
export const RETRY_SYNC_FOR_ALL = 'retrySyncForAll';
export const CANCEL_SYNC_FOR_ALL = 'cancelSyncForAll';
export const CANCEL_SYNC = 'cancelSync';
export const EXPORT_ALL = 'exportAll';
/** Status of a write that failed. */
export const PTQTXN_FAILED = 'failed';
