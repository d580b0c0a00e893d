/*
 * Turns the style options of areas, markers and links into fills and strokes. The strokes for
 * hovering and selection are prepared in advance, and the item's state later decides which of them
 * is visible. Where a state has two lines, the first is the inner one and the second the outer
 * one. The theme decides on some widths and colors. Focus rings are the exception, as they're
 * shown at once.
 */
import type { Context } from '../../plx/scene/context.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import type { Path } from '../../plx/shapes/path.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import type { SimpleMarker } from '../../plx/shapes/simpleMarker.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { AreaOptions, LinkOptions, MarkerOptions } from '../mapOptions.ts';

/**
 * Widths of the state lines of areas. In the theme "fernwick", the outer lines are 3 wide instead.
 */
const HOVERED = 2;
const SELECTED_INNER = 2;
const SELECTED_OUTER = 4;

/** Lines keep their width when the map is scaled. */
const line = (color: string | undefined, width: number) => new Stroke(color, 1, width, true);
/** Whether the page uses the theme "fernwick", whose strokes differ from those of older themes. */
const isFernwick = (context: Context) => context.getThemeBehavior() === 'fernwick';

export function paintArea(shape: Path, area: AreaOptions): void {
  const { color = '', opacity, borderColor, hoverColor, selectedInnerColor, selectedOuterColor } = area;
  const isThick = isFernwick(shape.getCtx());
  if (borderColor) shape.setStroke(line(borderColor, 1));
  // An area without a color gets no fill.
  shape.setFill(color ? new SolidFill(color, opacity) : undefined);
  shape.setHoverStroke(line(hoverColor, 1), line(color, isThick ? 3 : HOVERED));
  shape.setSelectedStroke(
    line(selectedInnerColor, SELECTED_INNER),
    line(selectedOuterColor, isThick ? 3 : SELECTED_OUTER),
  );
}

export function paintMarker(shape: SimpleMarker, marker: MarkerOptions, isScaled: boolean): void {
  const { color, opacity, borderStyle, borderColor, _hoverColor: hoverColor, _selectionColor: selectionColor } = marker;
  const hasOwnStrokes = isFernwick(shape.getCtx());
  if (color && !hasOwnStrokes) shape.setDataColor(color);
  if (borderStyle !== 'none') {
    // The width may be a number or a CSS length, so it's parsed as text. A missing width counts as
    // 0.
    const width = CSSStyle.toNumber(String(marker.borderWidth ?? 0));
    shape.setStroke(new Stroke(borderColor, 1, width, isScaled, Stroke.getDefaultDashProps(borderStyle, width)));
    if (hasOwnStrokes) {
      shape.setHoverStroke(line(hoverColor, 1), line(color, 3));
      shape.setSelectedStroke(line(hoverColor, 1), line(selectionColor, 3));
      shape.setSelectedHoverStroke(line(hoverColor, 1), line(selectionColor, 3));
    }
  }
  if (color) shape.setFill(new SolidFill(color, opacity));
}

const RING_WIDTH = 2;

/**
 * Shows a shape as a ring around an area or marker. A wider, bright line behind the ring makes it visible on any
 * background.
 */
export function paintRing(shape: Shape, color: string, bright: string | undefined): void {
  shape.setHoverStroke(line(color, RING_WIDTH), line(bright, RING_WIDTH + 3));
  // The ring borrows the hover effect for its two lines. It stays on, since the ring is attached
  // only while the item has the focus.
  shape.showHoverEffect();
  // Keeps the ring from catching pointer events meant for the item.
  shape.setMouseEnabled(false);
}

export function paintLink(path: Path, { color, width = 1, _hoverColor, _selectedColor }: LinkOptions): void {
  // The outer line shows 1 on each side of the inner one: a link of width 1 gets an outer line of
  // 3.
  const outerWidth = width + 2;
  // A filled path would also color the space between the curve and the straight line through its
  // ends.
  path.setFill();
  path.setStroke(line(color, width));
  path.setHoverStroke(line(_hoverColor, width), line(color, outerWidth));
  path.setSelectedStroke(line(color, width), line(_selectedColor, outerWidth));
  const inner = isFernwick(path.getCtx()) ? color : _hoverColor;
  path.setSelectedHoverStroke(line(inner, width), line(_selectedColor, outerWidth));
}
