/*
 * Builds the symbol shown in front of an item's text: a marker, a line, an image or a small box
 * plot. _createLegendSymbol picks the kind from the item's type, or from symbolType if there is
 * none. Lines with markers and box plots are put together from _createLine and _createMarker,
 * which resolve colors, strokes and custom styles, with the legend's options as defaults. A place
 * gives the center of a symbol, not its corner.
 */
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import { PatternFill } from '../../plx/scene/patternFill.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { type DashProps, Stroke } from '../../plx/scene/stroke.ts';
import { ImageMarker } from '../../plx/shapes/imageMarker.ts';
import { Line } from '../../plx/shapes/line.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import { SimpleMarker } from '../../plx/shapes/simpleMarker.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { StyleOption } from '../axis/axisOptions.ts';
import { asStyle } from '../chart/style/levels.ts';
import type { LegendItem, LegendOptions } from './legendOptions.ts';

const LINE_MARKER_SIZE_FACTOR = 0.6;
const DEFAULT_LINE_WIDTH_WITH_MARKER = 2.5;
const OUTLINE_WIDTH = 2;
const CORNER_RADIUS = '3';

/** Center and size of a symbol. */
export interface SymbolPlace {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/**
 * Other line styles, such as 'solid', aren't found here and so add no dash settings to the stroke.
 */
const dashes: ReadonlyMap<string, DashProps> = new Map([
  ['dashed', { dashArray: '4,2,4' }],
  ['dotted', { dashArray: '2' }],
]);

const getOwnStyle = (item: LegendItem) => ({
  style: item.style ?? item.svgStyle,
  className: item.className ?? item.svgClassName,
});

/**
 * Falls back to the item's own style, so on a line with a marker a plain style applies to both the
 * line and the marker.
 */
const getMarkerStyle = (item: LegendItem) => ({
  style: item.markerStyle ?? item.markerSvgStyle ?? getOwnStyle(item).style,
  className: item.markerClassName ?? item.markerSvgClassName ?? getOwnStyle(item).className,
});

function applyStyle(
  shape: Shape,
  { style, className }: { style: StyleOption | undefined; className: string | undefined },
) {
  const css = asStyle(style);
  // The parsed style is turned into a string and then into a plain object of CSS properties. An
  // empty style is skipped and leaves the shape as it is.
  if (css && !css.isEmpty()) shape.setStyle(CSSStyle.cssStringToObject(css.toString()));
  if (className) shape.setClassName(className);
}

/** Settings of the legend that apply to all of its symbols. */
interface SymbolSettings {
  readonly context: Context;
  readonly options: LegendOptions;
  /** Hidden categories have hollow symbols, without the item's own style. */
  readonly isHidden: boolean;
}

const colorOf = ({ options }: SymbolSettings, item: LegendItem) => item.color ?? options._color ?? '#000000';

export function _createMarker(settings: SymbolSettings, item: LegendItem, { x, y, w, h }: SymbolPlace): SimpleMarker {
  const { context, options, isHidden } = settings;
  const shape = item.markerShape ?? options._markerShape ?? 'square';
  const isBox = shape === 'square' || shape === 'rectangle';
  const color = (item.symbolType === 'lineWithMarker' ? item.markerColor : undefined) ?? colorOf(settings, item);
  const pattern = item.pattern === 'none' ? undefined : item.pattern;
  // Half of the outline extends beyond the shape, so the shape shrinks to keep the size of the symbol.
  const inset = isHidden ? OUTLINE_WIDTH : 0;
  // A marker with a pattern is centered on the origin and moved into place by setTranslate below.
  // The two belong together: changing only one would shift the marker twice or leave it at the
  // origin.
  const [cx, cy] = pattern ? [0, 0] : [x, y];
  // A hidden symbol of 12 pixels gets a shape of 10, and the outline of width 2 adds 1 on each
  // side, which makes 12 again.
  const marker = new SimpleMarker(context, shape, cx, cy, w - inset, h - inset, {
    isOnWholePixels: !isHidden,
    borderRadius: isBox ? CORNER_RADIUS : undefined,
  });
  // Has to come before the branch for hidden items, which returns early. A hidden marker with a
  // pattern is centered on the origin as well.
  if (pattern) marker.setTranslate(Math.round(x), Math.round(y));
  // Returns before the fill, the border and the item's own style are applied, since these could
  // make the marker look filled again.
  if (isHidden) {
    marker.setInvisibleFill();
    marker.setStroke(new Stroke(color, 1, OUTLINE_WIDTH));
    return marker;
  }
  marker.setFill(pattern ? new PatternFill(pattern, color, '#FFFFFF') : new SolidFill(color));
  if (item.borderColor) marker.setStroke(new Stroke(item.borderColor, 1, item._borderWidth ?? 1));
  applyStyle(marker, getMarkerStyle(item));
  return marker;
}

export function _createLine(settings: SymbolSettings, item: LegendItem, { x, y, w }: SymbolPlace): Line {
  // Rounds an odd width up to an even one, so 15 becomes 16 and 16 stays. The left end is derived
  // from w, so the added pixel is at the right end.
  const width = w + (w % 2);
  const left = x - w / 2;
  const line = new Line(settings.context, left, Math.round(y), left + width, Math.round(y));
  const hasMarker = item.type === 'lineWithMarker' || (item.type === undefined && item.symbolType === 'lineWithMarker');
  // The item's own lineWidth wins over this. Otherwise a line with a marker is 2.5 wide and a
  // plain one takes the legend's _lineWidth.
  const defaultWidth = hasMarker ? DEFAULT_LINE_WIDTH_WITH_MARKER : settings.options._lineWidth;
  line.setStroke(
    new Stroke(colorOf(settings, item), 1, item.lineWidth ?? defaultWidth, false, dashes.get(item.lineStyle ?? '')),
  );
  applyStyle(line, getOwnStyle(item));
  return line;
}

function createBoxPlot(settings: SymbolSettings, item: LegendItem, place: SymbolPlace, isVertical: boolean): Container {
  const { x, y, w, h } = place;
  // Rounds to a multiple of 4, and to at least 4, so that the halves and their distances from the
  // center are whole numbers. A length of 13 becomes 12, which gives two halves of 6 whose centers
  // are 3 away from the middle.
  const length = Math.max(4 * Math.round((isVertical ? h : w) / 4), 4);
  const box = isVertical ? { w, h: length / 2 } : { w: length / 2, h };
  const isRightToLeft = settings.context.getReadingDirection() === 'rtl';
  // Vertical coordinates grow downwards, so the negative distance puts the Q3 half on top. In a
  // horizontal plot, Q3 is on the right, or on the left when reading from right to left.
  const towardsQ3 = isVertical || isRightToLeft ? -length / 4 : length / 4;
  const getCenter = (distance: number) => (isVertical ? { x, y: y + distance } : { x: x + distance, y });
  const { q2Color, q3Color, q2Style, q3Style } = item._boxPlot ?? {};
  const group = new Container(settings.context);
  const addHalf = (color: string | undefined, style: StyleOption | undefined, distance: number) => {
    // Leaves out the item's style and svgStyle, because getMarkerStyle would otherwise fall back
    // to them for a half without a style of its own.
    const { style: _own, svgStyle: _ownSvg, ...plain } = item;
    // Color and style are added only if the half has them. Without a color of its own, a half
    // keeps the item's color, as an undefined entry would have overwritten it.
    const look = { ...plain, markerShape: 'rectangle', ...(color ? { color } : {}), ...(style ? { style } : {}) };
    group.addChild(_createMarker(settings, look, { ...getCenter(distance), ...box }));
  };
  addHalf(q2Color, q2Style, -towardsQ3);
  addHalf(q3Color, q3Style, towardsQ3);
  return group;
}

/** Creates the symbol in front of the item's text. */
export function _createLegendSymbol(settings: SymbolSettings, item: LegendItem, place: SymbolPlace): Container {
  const { x, y, w, h } = place;
  const type = item.type ?? item.symbolType;
  // A line can't be hollow, so a hidden one becomes a square.
  if (settings.isHidden && (type === 'line' || type === 'lineWithMarker')) {
    return _createMarker(settings, { ...item, markerShape: 'square' }, place);
  }
  // An item with no type, or with one not listed here, gets a marker.
  switch (type) {
    case 'line':
      return _createLine(settings, item, place);
    case 'lineWithMarker': {
      const line = _createLine(settings, item, place);
      // In a symbol of 16 by 12, the marker is 9.6 by 7.2, which leaves 3.2 of the line visible on
      // either side. The marker becomes a child of the line, so the caller handles both as one
      // node.
      const size = { w: w * LINE_MARKER_SIZE_FACTOR, h: h * LINE_MARKER_SIZE_FACTOR };
      line.addChild(_createMarker(settings, item, { x, y, ...size }));
      return line;
    }
    case 'image':
      return new ImageMarker(settings.context, x, y, w, h, { source: item.source ?? '' });
    case '_verticalBoxPlot':
      return createBoxPlot(settings, item, place, true);
    case '_horizontalBoxPlot':
      return createBoxPlot(settings, item, place, false);
    default:
      return _createMarker(settings, item, place);
  }
}
