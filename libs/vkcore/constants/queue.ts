/** Queued writes are stored with these texts, so they never change. */
const types = {
  OFFLINE_TRANSACTION_TYPE_CREATE: 'c',
  OFFLINE_TRANSACTION_TYPE_UPDATE: 'u',
  OFFLINE_TRANSACTION_TYPE_DELETE: 'd',
  OFFLINE_TRANSACTION_TYPE_CUSTOM_METHOD: 'm',
  OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD: 'f',
  OFFLINE_TRANSACTION_TYPE_SEND_SUGGESTION: 's',
} as const;

/** What a queued write does. `data/replay/queueSender.ts` says of each how it is sent. */
export type QueuedType = (typeof types)[keyof typeof types];

const states = {
  OFFLINE_TRANSACTION_STATE_PENDING: 'pending',
  OFFLINE_TRANSACTION_STATE_IN_PROGRESS: 'in_progress',
  /** The server rejected it. It waits for the user. */
  OFFLINE_TRANSACTION_STATE_FAILED: 'failed',
  /** The server has other values. It waits for the user. */
  OFFLINE_TRANSACTION_STATE_CONFLICT: 'conflict',
  /** A local delete that is never sent. */
  OFFLINE_TRANSACTION_STATE_IGNORE_WRITE: 'ignore_write',
} as const;

/** Where a queued write stands. */
export type QueuedState = (typeof states)[keyof typeof states];

export const queuedStates: readonly QueuedState[] = Object.values(states);

export const queue = {
  ...types,
  ...states,
  /** In the place of states: the writes that were hardly tried yet. */
  OFFLINE_TRANSACTION_TRY_COUNT: 'try_count',
} as const;
