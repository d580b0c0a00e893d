/** Where a popup stands between closed and open. Its owner sets the two that begin with "before". */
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
