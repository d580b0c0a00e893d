/** Upper and lower edge, in pixels. */
export interface Span {
  readonly top: number;
  readonly bottom: number;
}

/** Space that is available for a list beside its field. */
export interface Room {
  readonly side: 'bottom' | 'top';
  readonly height: number;
}

/** Maximum height of a list. */
const maxHeight = 320;
/**
 * Minimum height, enough for two rows. If there is less room, the list extends beyond the window, since a smaller one
 * would be useless.
 */
const minHeight = 96;
/** Distance between the field and its list. */
export const gap = 4;
/** Distance between the list and the edge of the visible page. */
const margin = 8;

/**
 * Returns the side of its field on which a list opens, and the available height. Neither depends on the number of rows,
 * so that the list stays on its side while the user types.
 */
export function findRoom(field: Span, view: Span): Room {
  const below = view.bottom - field.bottom - gap - margin;
  const above = field.top - view.top - gap - margin;
  const side = below >= Math.min(maxHeight, above) ? 'bottom' : 'top';
  return { side, height: Math.round(side === 'bottom' ? below : above) };
}

/** Returns the maximum height of the list, without the area of the phone's own bars. */
export function limitHeight({ side, height }: Room): string {
  return `clamp(${minHeight}px, ${height}px - var(--safe-${side}, 0px), ${maxHeight}px)`;
}
