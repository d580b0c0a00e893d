import { Rectangle } from '../../../plx/geom/rectangle.ts';

export type Side = 'top' | 'bottom' | 'left' | 'right';
/** Position of a label, beside an item or inside it. */
export type LabelPlace = Side | 'center' | 'inTop' | 'inBottom' | 'inLeft' | 'inRight';

const inside = { top: 'inTop', bottom: 'inBottom', left: 'inLeft', right: 'inRight' } as const;
const opposite = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const;
const GAP = 4;

export const isLabelPlace = (text: string | undefined): text is LabelPlace =>
  text === 'center' || (text !== undefined && (text in inside || Object.values<string>(inside).includes(text)));

/** Returns the bounds of a label at an item. */
export function placeLabel(item: Rectangle, { w, h }: Pick<Rectangle, 'w' | 'h'>, place: LabelPlace): Rectangle {
  const box = new Rectangle(item.x + (item.w - w) / 2, item.y + (item.h - h) / 2, w, h);
  const [right, bottom] = [item.x + item.w, item.y + item.h];
  if (place === 'top') box.y = item.y - GAP - h;
  else if (place === 'bottom') box.y = bottom + GAP;
  else if (place === 'left') box.x = item.x - GAP - w;
  else if (place === 'right') box.x = right + GAP;
  else if (place === 'inTop') box.y = item.y + GAP;
  else if (place === 'inBottom') box.y = bottom - GAP - h;
  else if (place === 'inLeft') box.x = item.x + GAP;
  else if (place === 'inRight') box.x = right - GAP - w;
  return box;
}

const contains = (outer: Rectangle, inner: Rectangle) =>
  inner.x >= outer.x &&
  inner.y >= outer.y &&
  inner.x + inner.w <= outer.x + outer.w &&
  inner.y + inner.h <= outer.y + outer.h;

/**
 * Chooses a position if the options don't set one: beyond the end of the item, inside the item, or on its opposite
 * side.
 */
export function findPlace(
  item: Rectangle,
  size: Pick<Rectangle, 'w' | 'h'>,
  side: Side,
  plotArea: Rectangle,
  isSolid: boolean,
): LabelPlace {
  if (contains(plotArea, placeLabel(item, size, side))) return side;
  const insidePlace = inside[side];
  if (isSolid && contains(item, placeLabel(item, size, insidePlace))) return insidePlace;
  return contains(plotArea, placeLabel(item, size, opposite[side])) ? opposite[side] : side;
}

/** Accepts labels in order, and rejects those that would overlap an earlier one. */
export class LabelSpace {
  readonly #taken: Rectangle[] = [];

  take(box: Rectangle): boolean {
    if (this.#taken.some((other) => other.intersects(box))) return false;
    this.#taken.push(box);
    return true;
  }
}
