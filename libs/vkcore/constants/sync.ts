/**
 * Values of a company's `conflictPolicy`, which decides whose values are kept if another user has changed the record.
 */
const policies = {
  SERVER_WIN_POLICY: 'serverWin',
  CONFLICT_RESOLUTION_POLICY: 'conflictResolution',
  CLIENT_WIN_IF_OWNER_POLICY: 'clientWinIfOwner',
} as const;

/** The transaction log is stored with these texts, so they must never change. */
const results = {
  SYNCLOG_RESULT_SUCCESS: 'success',
  SYNCLOG_RESULT_SUCCESS_SERVER_WINS: 'success_server_wins',
  SYNCLOG_RESULT_FAILED: 'failed',
  /** The user withdrew the write before it was sent. */
  SYNCLOG_RESULT_CANCELLED: 'cancelled',
} as const;

export const sync = { ...policies, ...results } as const;
