import { MAX_MB } from './core/attachments.ts';

/** Sent with every message, so that the server knows what this client supports. */
export const SDK_VERSION = '22.06';

export const BYTE_MULTIPLIER = 1024;

export const Constants = {
  ATTACHMENT_MAX_SIZE: MAX_MB * BYTE_MULTIPLIER * BYTE_MULTIPLIER,
  /** Milliseconds. Messages of one sender that are closer together form a block. */
  MESSAGE_BLOCK_THRESOLD: 10_000,
  /** Pixels. Higher attachments are aligned to their top. */
  ATTACHMENT_MAX_HEIGHT: 211,
  CHAT_SCROLL_DELAY: 300,
  MAX_SUGGESTIONS_COUNT: 5,
  MIN_SUGGESTIONS_COUNT: 1,
  /** The lowest score, as the server rates it, at which a suggestion is offered. */
  SUGGESTIONS_COUNT_THRESHOLD: 30,
  /** Milliseconds after which a socket is renewed, before the server ends it. */
  TIME: { MIN_FIFTY: 3_000_000 },
  ATTACHMENT_HEADER: {
    AUTHORIZATION: 'Authorization',
    FILE_AUTH_TYPE: 'x-yelt-meta-file-authType',
    FILE_IS_PROTECTED: 'x-yelt-meta-file-isProtected',
    FILE_SIZE: 'x-yelt-meta-file-size',
  },
  /** Indexed by the socket's state. */
  WEBSOCKET_READY_STATE: ['CONNECTING', 'OPEN', 'CLOSING', 'CLOSED'],
  /** The position service's error code when the user denies access. */
  GEOLOCATION_REQUEST_DENIED: 1,
} as const;
