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
 * Asks listeners whether to continue. The popup has the status `meanwhile` while they run, and returns to its previous
 * status if they refuse.
 */
export function askListeners(popup: Element, meanwhile: PopupStatus, ask: () => boolean): boolean {
  const before = getStatus(popup);
  let goesOn = false;
  setStatus(popup, meanwhile);
  try {
    goesOn = ask();
  } finally {
    if (!goesOn) setStatus(popup, before);
  }
  return goesOn;
}
