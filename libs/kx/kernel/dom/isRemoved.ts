/** Whether an element has left the page, or is in a row that is fading out. */
export const isRemoved = (target: EventTarget | null): boolean =>
  target instanceof Element && (!target.isConnected || target.closest('[inert]') !== null);
