/** Stages of a popup between closed and open. Its owner sets the two that begin with "before". */
export const STATUS = {
  UNKNOWN: 'unknown',
  BEFORE_OPEN: 'beforeOpen',
  OPENING: 'opening',
  OPEN: 'open',
  BEFORE_CLOSE: 'beforeClose',
  CLOSING: 'closing',
  CLOSE: 'close',
} as const;

export type PopupStatus = (typeof STATUS)[keyof typeof STATUS];

const statuses = new WeakMap<Element, PopupStatus>();

export function getStatus(popup: Element): PopupStatus {
  return statuses.get(popup) ?? STATUS.UNKNOWN;
}

export function setStatus(popup: Element, status: PopupStatus): void {
  statuses.set(popup, status);
}

/**
 * Asks listeners whether to continue. The popup has the status `statusWhileAsking` while they run, and returns to its
 * previous status if they refuse.
 */
export function askListeners(popup: Element, statusWhileAsking: PopupStatus, ask: () => boolean): boolean {
  const previousStatus = getStatus(popup);
  let isAllowed = false;
  setStatus(popup, statusWhileAsking);
  try {
    isAllowed = ask();
  } finally {
    if (!isAllowed) setStatus(popup, previousStatus);
  }
  return isAllowed;
}
