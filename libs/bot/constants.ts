import { MAX_MB } from './core/attachments.ts';

/** Sent with every message, so that the server knows what this client supports. */
export const SDK_VERSION = '22.06';

export const BYTE_MULTIPLIER = 1024;

export const Constants = {
  ATTACHMENT_MAX_SIZE: MAX_MB * BYTE_MULTIPLIER * BYTE_MULTIPLIER,
  /** Maximum time between messages of one sender that are shown as a block, in milliseconds. */
  MESSAGE_BLOCK_THRESOLD: 10_000,
  /** In pixels. Taller attachments only show their upper part. */
  ATTACHMENT_MAX_HEIGHT: 211,
  CHAT_SCROLL_DELAY: 300,
  MAX_SUGGESTIONS_COUNT: 5,
  MIN_SUGGESTIONS_COUNT: 1,
  /** Minimum score of an offered suggestion, as rated by the server. */
  SUGGESTIONS_COUNT_THRESHOLD: 30,
  /** Time after which the socket is renewed, before the server closes it. In milliseconds. */
  TIME: { MIN_FIFTY: 3_000_000 },
  ATTACHMENT_HEADER: {
    AUTHORIZATION: 'Authorization',
    FILE_AUTH_TYPE: 'x-yelt-meta-file-authType',
    FILE_IS_PROTECTED: 'x-yelt-meta-file-isProtected',
    FILE_SIZE: 'x-yelt-meta-file-size',
  },
  /** Names of the socket's states, indexed by state. */
  WEBSOCKET_READY_STATE: ['CONNECTING', 'OPEN', 'CLOSING', 'CLOSED'],
  /** Error code of the location service when the user denies access. */
  GEOLOCATION_REQUEST_DENIED: 1,
} as const;
