/** Queued writes are stored with these texts, so they must never change. */
const types = {
  OFFLINE_TRANSACTION_TYPE_CREATE: 'c',
  OFFLINE_TRANSACTION_TYPE_UPDATE: 'u',
  OFFLINE_TRANSACTION_TYPE_DELETE: 'd',
  OFFLINE_TRANSACTION_TYPE_CUSTOM_METHOD: 'm',
  OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD: 'f',
  OFFLINE_TRANSACTION_TYPE_SEND_SUGGESTION: 's',
} as const;

/** Kind of a queued write. `data/replay/queueSender.ts` defines how each kind is sent. */
export type QueuedType = (typeof types)[keyof typeof types];

const states = {
  OFFLINE_TRANSACTION_STATE_PENDING: 'pending',
  OFFLINE_TRANSACTION_STATE_IN_PROGRESS: 'in_progress',
  /** The server rejected the write. The user has to decide what to do. */
  OFFLINE_TRANSACTION_STATE_FAILED: 'failed',
  /** The server has other values. The user has to decide what to do. */
  OFFLINE_TRANSACTION_STATE_CONFLICT: 'conflict',
  /** A local delete that is never sent. */
  OFFLINE_TRANSACTION_STATE_IGNORE_WRITE: 'ignore_write',
} as const;

/** State of a queued write. */
export type QueuedState = (typeof states)[keyof typeof states];

export const queue = {
  ...types,
  ...states,
  /** Used instead of a state to find pending and failed writes with fewer than two attempts. */
  OFFLINE_TRANSACTION_TRY_COUNT: 'try_count',
} as const;
