/** Pixels of the window below the menu's top edge that its list may not take: the first row needs them. */
const headRoom = 50;
const rowHeight = 48;

export interface Placement {
  readonly top: number;
  readonly maxListHeight: number;
}

/**
 * The menu begins at its card's top edge. Over a card that is partly scrolled out of the window, it moves just so far that
 * its first row and this many entries can be reached.
 */
export function placeMenu(
  cardTop: number,
  rows: number,
  room: { readonly top: number; readonly bottom: number },
): Placement {
  const top = Math.max(room.top, Math.min(cardTop, room.bottom - headRoom - rows * rowHeight));
  return { top, maxListHeight: room.bottom - top - headRoom };
}
