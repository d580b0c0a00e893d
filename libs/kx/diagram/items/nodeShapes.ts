/*
 * Builds the visible parts of a node: its background box, its icon, the strokes for hovering and
 * selection, and the outline shown during a drag. Styles that a shape can draw itself become
 * fills, strokes and corner radii, and what remains is passed on as CSS. The functions keep no
 * state and don't add their results to a parent, so the caller inserts the shapes and moves the
 * icon to the place computed here.
 */
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Context } from '../../plx/scene/context.ts';
import { PatternFill } from '../../plx/scene/patternFill.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { ImageMarker } from '../../plx/shapes/imageMarker.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import { SimpleMarker } from '../../plx/shapes/simpleMarker.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { DiagramIcon, DiagramNodeOptions, DiagramStyle } from '../diagramOptions.ts';

/** Styles that the shape itself applies. The browser applies all others. */
const BOX_STYLES = [
  CSSStyle.WIDTH,
  CSSStyle.HEIGHT,
  CSSStyle.BACKGROUND_COLOR,
  CSSStyle.BORDER_COLOR,
  CSSStyle.BORDER_WIDTH,
  CSSStyle.BORDER_RADIUS,
] as const;

export type NodeMarker = SimpleMarker | ImageMarker;

/**
 * Returns a copy even if the style is already parsed, so changes to the result don't reach the
 * application's object.
 */
export const toCssStyle = (style: DiagramStyle | undefined): CSSStyle =>
  style instanceof CSSStyle ? style.clone() : new CSSStyle(style);

const toNumber = (value: number | string | undefined) =>
  typeof value === 'number' ? value : CSSStyle.toNumber(value ?? '');

/** Creates a box of the given size. A size in the style is ignored. */
export function createBox(
  context: Context,
  style: CSSStyle,
  { width, height }: { readonly width: number; readonly height: number },
  className?: string,
): Rect {
  const box = new Rect(context, 0, 0, width, height);
  const [fill, borderColor] = [style.getStyle(CSSStyle.BACKGROUND_COLOR), style.getStyle(CSSStyle.BORDER_COLOR)];
  if (fill) box.setSolidFill(fill);
  else box.setInvisibleFill();
  const radius = style.getBorderRadius();
  if (radius) box.setCornerRadius(radius, radius);
  // The border needs a color, and a width alone draws nothing. If the width is missing or zero, a
  // colored border is 1 wide.
  if (borderColor) box.setStroke(new Stroke(borderColor, 1, style.getBorderWidth() || 1));
  // The clone keeps the caller's style intact while the properties handled above are cleared. If
  // they stayed, they would be applied a second time as CSS. Padding is cleared too, so it never
  // reaches the box.
  const otherStyles = style.clone();
  for (const name of BOX_STYLES) otherStyles.setStyle(name);
  for (const side of ['top', 'right', 'bottom', 'left']) otherStyles.setStyle(`padding-${side}`);
  otherStyles.setStyle('padding');
  if (!otherStyles.isEmpty()) box.setStyle(CSSStyle.cssStringToObject(otherStyles.toString()));
  if (className) box.setClassName(className);
  return box;
}

/** Undefined if the style has no visible properties. */
export function createBackground(context: Context, data: DiagramNodeOptions): Rect | undefined {
  // The SVG style replaces the other one as a whole; the two aren't merged.
  const style = toCssStyle(data.backgroundSvgStyle ?? data.backgroundStyle);
  // One of the box properties is enough: a style with just a width creates a box, while one with
  // just an opacity doesn't.
  if (!BOX_STYLES.some((name) => style.getStyle(name))) return undefined;
  const [width, height] = [CSSStyle.toNumber(style.getWidth() ?? ''), CSSStyle.toNumber(style.getHeight() ?? '')];
  return createBox(context, style, { width, height }, data.backgroundSvgClassName ?? data.backgroundClassName);
}

/**
 * Centers the marker at half its size, so that its top left corner is at the origin. An icon of 10
 * by 10 has its center at 5, 5. The result can then be moved by the offsets from `getIconPlace`.
 */
export function createIcon(context: Context, icon: DiagramIcon): NodeMarker {
  const { width = 10, height = 10, source, borderColor, opacity, pattern, color = 'currentColor' } = icon;
  const borderRadius = icon.borderRadius === undefined ? undefined : String(icon.borderRadius);
  const { sourceSelected, sourceHover, sourceHoverSelected } = icon;
  const marker = source
    ? new ImageMarker(context, width / 2, height / 2, width, height, {
        source,
        sourceSelected,
        sourceHover,
        sourceHoverSelected,
        borderRadius,
      })
    : new SimpleMarker(context, icon.shape, width / 2, height / 2, width, height, { borderRadius });
  // Images bring their own colors, so only shapes get a fill. The pattern 'none' counts as no
  // pattern.
  if (!source) marker.setFill(pattern && pattern !== 'none' ? new PatternFill(pattern, color) : new SolidFill(color));
  // Compares with undefined because an opacity of 0 is valid and has to be applied.
  if (opacity !== undefined) marker.setAlpha(opacity);
  if (borderColor) marker.setStroke(new Stroke(borderColor, 1, icon.borderWidth));
  const [style, name] = [icon.svgStyle ?? icon.style, icon.svgClassName ?? icon.className];
  if (style) marker.setStyle(style);
  if (name) marker.setClassName(name);
  return marker;
}

/** Returns the position of an icon on its background. In right-to-left layouts, `positionX` counts from the right. */
export function getIconPlace(
  icon: DiagramIcon,
  size: { readonly w: number; readonly h: number },
  isRightToLeft: boolean,
): { readonly x: number; readonly y: number } {
  const { width: w = 0, height: h = 0, halign, valign, positionX, positionY } = icon;
  const [start, end] = isRightToLeft ? ['right', 'left'] : ['left', 'right'];
  // Only 'start' and 'end' depend on the reading direction. 'left' and 'right' stay as they are,
  // and any other value centers the icon.
  const side = halign === 'start' ? start : halign === 'end' ? end : halign;
  // The space left beside the icon. With a background 100 wide and an icon 20 wide it is 80, so
  // the icon is at 0 on the left, 40 in the center and 80 on the right. A `positionX` of 10
  // overrides the alignment and gives 10, or 70 in right-to-left layouts.
  const [freeWidth, freeHeight] = [size.w - w, size.h - h];
  const fixedX = positionX === undefined ? undefined : toNumber(positionX);
  return {
    x:
      fixedX === undefined
        ? side === 'left'
          ? 0
          : side === 'right'
            ? freeWidth
            : freeWidth / 2
        : isRightToLeft
          ? freeWidth - fixedX
          : fixedX,
    y:
      positionY === undefined
        ? valign === 'top'
          ? 0
          : valign === 'bottom'
            ? freeHeight
            : freeHeight / 2
        : toNumber(positionY),
  };
}

type Pair = readonly [inner: number, outer: number];

/**
 * Without `both`, no separate stroke is set for a node that is selected and hovered at once.
 */
interface StrokeWidths {
  readonly hover: Pair;
  readonly selected: Pair;
  readonly both?: Pair;
}

/**
 * Where `both` is given, it equals the widths for hovering, so a selected node under the pointer
 * gets the hover widths in the selection color.
 */
const WIDTHS: Readonly<Record<'shape' | 'frame', Readonly<Record<'fernwick' | 'other', StrokeWidths>>>> = {
  shape: {
    fernwick: { hover: [1, 3], selected: [1, 3] },
    other: { hover: [4, 8], selected: [2, 6], both: [4, 8] },
  },
  frame: {
    fernwick: { hover: [1, 3], selected: [1, 3] },
    other: { hover: [2, 2], selected: [1, 2], both: [2, 2] },
  },
};

/**
 * Sets the strokes that show whether the node is hovered or selected. A frame surrounds nodes without a suitable shape.
 */
export function addStateStrokes(shape: Shape, data: DiagramNodeOptions, kind: 'shape' | 'frame'): void {
  const isFernwick = shape.getCtx().getThemeBehavior() === 'fernwick';
  const { hover, selected, both } = WIDTHS[kind][isFernwick ? 'fernwick' : 'other'];
  const { hoverInnerColor, hoverOuterColor, selectionColor, icon } = data;
  // Prefers the border color, since a white node may be on a white background.
  const ownColor = icon?.borderColor ?? icon?.color;
  // The node's own color is used only for shapes in this theme. Frames, other themes and icons
  // without a color use the outer hover color.
  const hoverColor = (isFernwick && kind === 'shape' && ownColor) || hoverOuterColor;
  // The inner stroke has the same color in all states, so only the outer color and the widths tell
  // them apart.
  const createStrokes = ([inner, outer]: Pair, color: string | undefined) =>
    [new Stroke(hoverInnerColor, 1, inner, true), new Stroke(color, 1, outer, true)] as const;
  shape.setHoverStroke(...createStrokes(hover, hoverColor));
  shape.setSelectedStroke(...createStrokes(selected, selectionColor));
  if (both) shape.setSelectedHoverStroke(...createStrokes(both, selectionColor));
}

/**
 * Creates a copy of the node's shape, or a box of the same size. Style sheets color it while an item is dragged over
 * the node.
 */
export function createDropEffect(
  context: Context,
  className: string,
  bounds: Rectangle | undefined,
  { icon, radius }: { readonly icon?: SimpleMarker | undefined; readonly radius?: number | string | undefined },
): Shape | undefined {
  // The copied icon takes precedence over the bounds. With neither, there is nothing to outline
  // and the result is undefined.
  const shape = icon ? icon.copyShape() : bounds && new Rect(context, bounds.x, bounds.y, bounds.w, bounds.h);
  if (!shape) return undefined;
  // The check covers a copied icon as well as the box made from the bounds. Other shapes have no
  // corners to round.
  if (shape instanceof Rect) shape.setCornerRadius(radius, radius);
  shape.setInvisibleFill();
  shape.setClassName(className);
  // The effect lies over the node's area, so it must not receive the pointer events of the drag
  // itself.
  shape.setMouseEnabled(false);
  return shape;
}
