/** From the upper edge to the lower one, in pixels. */
export interface Span {
  readonly top: number;
  readonly bottom: number;
}

export interface Room {
  readonly side: 'bottom' | 'top';
  readonly height: number;
}

/** How high a list gets where there is room. */
const full = 320;
/** Two rows. A list that shows less is of no use, even if it has to leave the window. */
const least = 96;
/** Between the field and its list. */
export const gap = 4;
const margin = 8;

/**
 * On which side of its field a list lies, and how high it can be there. That doesn't depend on the rows, so that the list
 * stays on its side while the user types.
 */
export function findRoom(field: Span, view: Span): Room {
  const below = view.bottom - field.bottom - gap - margin;
  const above = field.top - view.top - gap - margin;
  const side = below >= Math.min(full, above) ? 'bottom' : 'top';
  return { side, height: Math.round(side === 'bottom' ? below : above) };
}

/** The height that a list may have there, clear of the phone's own bars. */
export function limitHeight({ side, height }: Room): string {
  return `clamp(${least}px, ${height}px - var(--safe-${side}, 0px), ${full}px)`;
}
