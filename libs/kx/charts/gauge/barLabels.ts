/*
 * Writes the value and the label of a bar, in two phases. The first runs before the bar is laid
 * out: it writes a value that belongs outside and returns the space that remains. The second runs
 * after the layout, because it needs the coordinates of the indicator and the plot area. Both ask
 * the same function whether the value belongs outside, so it's written in one phase or the other,
 * not in both. A style without a font size gets a calculated one.
 */
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { HorizontalAlignment } from '../../plx/text/alignment.ts';
import { MultilineText } from '../../plx/text/multilineText.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import { ResourceUtils } from '../../plx/util/resourceUtils.ts';
import type { StyleOption } from '../axis/axisOptions.ts';
import { type BarLayout, isPlotAreaShown } from './barLayout.ts';
import { calcLabelFontSize, renderMetricLabel, TEXT_COLOR, type TextAlignment } from './gaugeLabels.ts';
import type { MetricLabelPosition, StatusMeterOptions } from './gaugeOptions.ts';
import { asStyle, getTextColorOn } from './gaugeStyle.ts';
import { getFormattedMetricLabel } from './gaugeTexts.ts';

/**
 * Typed as a list of unknown values so that includes accepts a missing position too, while
 * satisfies still checks the entries. A position that isn't listed here, or is missing, counts as
 * outside.
 */
const inside: readonly unknown[] = [
  'center',
  'insideIndicatorEdge',
  'outsideIndicatorEdge',
] satisfies MetricLabelPosition[];

/** Minimum height of a bar for the usual font size, in pixels. Lower bars get smaller texts. */
const MIN_HEIGHT = 18;
/**
 * Equals 13 pixels if the root font size is 16 pixels. It grows with the root font size, unlike
 * the minimum height, so the height of the text has to be measured as well.
 */
const FONT_SIZE = '0.8125rem';

/** Height of a text on a bar, as a share of the bar's thickness. */
const TEXT_SHARE = 0.6;

/**
 * With this paint order the fill is drawn over the stroke. Only the outer half of the stroke, 1.5
 * pixels, shows around the letters, and they don't get thinner.
 */
const HALO = { stroke: 'var(--surface, #fff)', strokeWidth: '3px', strokeLinejoin: 'round', paintOrder: 'stroke' };

const textStyleOf = (style: StyleOption | undefined): CSSStyle =>
  new CSSStyle({ color: TEXT_COLOR }).merge(asStyle(style));

const isMetricLabelShown = ({ metricLabel }: StatusMeterOptions) => metricLabel?.rendered === 'on';

export const hasMetricLabelOutsidePlotArea = (options: StatusMeterOptions): boolean =>
  isMetricLabelShown(options) && !inside.includes(options.metricLabel?.position);

/** Renders the value beside a horizontal bar or below a vertical one. Returns the space that is left for the bar. */
export function renderMetricLabelOutside(
  container: Container,
  options: StatusMeterOptions,
  space: Rectangle,
  isRightToLeft: boolean,
): Rectangle {
  if (!hasMetricLabelOutsidePlotArea(options)) return space;
  // A value below the bar is centered, so writeBelow has no use for the reading direction.
  const draw = options.orientation === 'vertical' ? writeBelow : writeBeside;
  return draw(container, options, space, isRightToLeft);
}

const gapOf = ({ __layout }: StatusMeterOptions) => __layout?.labelGap ?? 0;

function writeBelow(container: Container, options: StatusMeterOptions, { x, y, w, h }: Rectangle): Rectangle {
  const context = container.getCtx();
  const style = textStyleOf(options.metricLabel?.style);
  const { min, max } = options;
  const value = getFormattedMetricLabel(options);
  if (!style.getFontSize()) {
    // Measures the texts of the minimum and maximum as well, so that the font size depends less on
    // the current value. The box is the lowest fifth of the space, 40 pixels for a height of 200.
    const texts = [value, ...[min, max].map((end) => getFormattedMetricLabel(options, end))];
    const lowestFifth = new Rectangle(x, y + 0.8 * h, w, 0.2 * h);
    style.setStyle(CSSStyle.FONT_SIZE, calcLabelFontSize(context, texts, style, lowestFifth));
  }
  const height = TextUtils.getTextStringHeight(context, style);
  const text = new OutputText(context, value, x + w / 2, y + h - height);
  text.setCSSStyle(style);
  text.alignCenter();
  TextUtils.fitText(text, w, height, container, value.length);
  // With a height of 200, a text height of 30 and a gap of 5, the bar keeps 165 pixels. If the
  // text needs more than there is, the height is 0 instead of negative.
  return new Rectangle(x, y, w, Math.max(0, h - height - gapOf(options)));
}

/** Returns the same font size for all bars, so that they line up, unless a bar is too low or too short for it. */
function getSizeBeside(context: Context, texts: readonly string[], style: CSSStyle, w: number, h: number): string {
  // Works on a clone, because the caller's style must stay without a font size for the calculation
  // below.
  const usualStyle = style.clone().setStyle(CSSStyle.FONT_SIZE, FONT_SIZE);
  const hasRoom =
    h >= Math.max(MIN_HEIGHT, TextUtils.getTextStringHeight(context, usualStyle)) &&
    TextUtils.getMaxTextStringWidth(context, texts, usualStyle) <= w;
  return hasRoom ? FONT_SIZE : calcLabelFontSize(context, texts, style, new Rectangle(0, 0, w, h));
}

/**
 * Reserves a column for the value at the end of the bar, and another at its start if the bar can
 * extend to negative values. Take a width of 300, a gap of 10, the range -50 to 50 without a plot
 * area, and the value -20. If -50 and -20 are 30 pixels wide and 50 is 20 pixels wide, the columns
 * take 40 and 30 pixels with their gaps. The bar keeps 230 pixels, starting at 40, and the value
 * ends at 30.
 */
function writeBeside(
  container: Container,
  options: StatusMeterOptions,
  { x, y, w, h }: Rectangle,
  isRightToLeft: boolean,
): Rectangle {
  const context = container.getCtx();
  const { min = 0, max = 100, value } = options;
  const [text = '', first = '', last = ''] = [value ?? undefined, min, max].map((number) =>
    getFormattedMetricLabel(options, number),
  );
  const style = textStyleOf(options.metricLabel?.style);
  if (!style.getFontSize())
    style.setStyle(CSSStyle.FONT_SIZE, getSizeBeside(context, [text, first, last], style, w, h));
  const gap = gapOf(options);
  const widthOf = (...labels: readonly string[]) =>
    Math.min(w, TextUtils.getMaxTextStringWidth(context, labels, style));
  // A bar that can extend in both directions shows negative values at its negative end.
  const hasStartLabel = min < 0 && !isPlotAreaShown(options);
  // If the range has no positive values, even a missing value or zero belongs at the start.
  const isAtStart = hasStartLabel && ((value ?? 0) < 0 || max <= 0);
  // A value such as 12.5 can be wider than both the minimum and the maximum.
  const startWidth = hasStartLabel ? widthOf(first, isAtStart ? text : '') : 0;
  // The end column stays reserved while the value is at the start, so there is room on both sides
  // whatever the sign. Without a positive maximum, the text of the minimum sets its width: for -90
  // to -10, that is -90.
  const endWidth = widthOf(max > 0 ? last : first, isAtStart ? '' : text);
  const [spaceBefore, spaceAfter] = [hasStartLabel ? startWidth + gap : 0, endWidth + gap];
  const left = isRightToLeft ? spaceAfter : spaceBefore;
  const bounds = new Rectangle(x + left, y, Math.max(0, w - spaceBefore - spaceAfter), h);
  // The start is on the left only when reading from left to right, so the two conditions cancel
  // each other out: a value at the start is on the right in a right-to-left layout.
  const isLeft = isAtStart !== isRightToLeft;
  const width = isAtStart ? startWidth : endWidth;
  // The coordinate is the right edge of the column on either side, since the text is aligned
  // right.
  const label = new OutputText(context, text, isLeft ? x + width : x + w, y + h / 2);
  label.setCSSStyle(style);
  label.alignRight();
  label.alignMiddle();
  // Allows at least the height of the text, so that a bar lower than its text doesn't limit it.
  TextUtils.fitText(label, width, Math.max(h, TextUtils.getTextStringHeight(context, style)), container, text.length);
  return bounds;
}

/** Renders the label and the value on the bar. */
export function renderBarTexts(
  container: Container,
  options: StatusMeterOptions,
  layout: BarLayout,
  bounds: Rectangle,
  indicator: Shape,
  isRightToLeft: boolean,
): void {
  const hasValue = isMetricLabelShown(options) && !hasMetricLabelOutsidePlotArea(options);
  // With a label, the value becomes part of the label's text, and its own position has no effect.
  if (options.label?.text) renderLabel(container, options, bounds, hasValue, isRightToLeft);
  else if (hasValue) renderValue(container, options, layout, indicator);
}

/** Alternative position of the value if it doesn't fit. */
const alternativePositions = {
  center: 'outsideIndicatorEdge',
  insideIndicatorEdge: 'outsideIndicatorEdge',
  outsideIndicatorEdge: 'insideIndicatorEdge',
} as const;

/**
 * Tries the requested position first and then its alternative, and stops at the first one where
 * the text is rendered. If neither works, the bar has no value text.
 */
function renderValue(container: Container, options: StatusMeterOptions, layout: BarLayout, indicator: Shape): void {
  const position = options.metricLabel?.position;
  // The caller has already sorted out other positions. The check narrows the type for the lookup
  // below.
  if (position !== 'center' && position !== 'insideIndicatorEdge' && position !== 'outsideIndicatorEdge') return;
  for (const candidate of [position, alternativePositions[position]]) {
    const { box, alignment } = placeValue(options, layout, candidate);
    const color = candidate === 'outsideIndicatorEdge' ? undefined : getTextColorOn(indicator);
    if (renderMetricLabel(container, options, box, color, alignment)) return;
  }
}

interface ValueLayout {
  readonly box: Rectangle;
  readonly alignment: TextAlignment;
}

/**
 * Calculates the box for the value within the indicator, or between its tip and the end of the
 * plot area. Take a horizontal indicator from 0.5 to 39.5 with a thickness of 9, and a plot area
 * that ends at 100. The box inside starts at 5 and is 30 long, the one outside starts at 44 and is
 * 51.5 long.
 */
function placeValue(
  options: StatusMeterOptions,
  { indicator: { x1, x2, y1, y2 }, plotArea }: BarLayout,
  position: keyof typeof alternativePositions,
): ValueLayout {
  const isVertical = options.orientation === 'vertical';
  const thickness = isVertical ? Math.abs(x2 - x1) : Math.abs(y2 - y1);
  const [base, tip] = isVertical ? [y2, y1] : [x1, x2];
  // Forward means toward greater coordinates, so a vertical bar that grows upward isn't growing
  // forward. An indicator without length counts as growing to the right or upward.
  const isGrowingForward = tip > base || (tip === base && !isVertical);
  const isOutside = position === 'outsideIndicatorEdge';
  const limit = isVertical
    ? isGrowingForward
      ? plotArea.y2
      : plotArea.y1
    : isGrowingForward
      ? plotArea.x2
      : plotArea.x1;
  const [from, to] = isOutside ? [tip, limit] : [base, tip];
  // Leaves half the thickness free at both ends, which keeps the text away from rounded corners.
  const [start, length] = [Math.min(from, to) + thickness / 2, Math.abs(to - from) - thickness];
  const box = isVertical
    ? new Rectangle(Math.min(x1, x2), start, thickness, length)
    : new Rectangle(start, (y1 + y2 - thickness * TEXT_SHARE) / 2, length, thickness * TEXT_SHARE);
  // Aligns the text with the end of the indicator, inside or outside it.
  const isAtFarSide = isGrowingForward !== isOutside;
  // For a bar that grows to the right, text inside is aligned right and text outside is aligned
  // left, so both stay next to the tip.
  const aligned: TextAlignment = isVertical
    ? { vertical: isAtFarSide ? 'bottom' : 'top' }
    : { horizontal: isAtFarSide ? 'right' : 'left' };
  return { box, alignment: position === 'center' ? {} : aligned };
}

function renderLabel(
  container: Container,
  options: StatusMeterOptions,
  { x, y, w, h }: Rectangle,
  hasValue: boolean,
  isRightToLeft: boolean,
): void {
  const context = container.getCtx();
  const { label = {}, orientation, translations } = options;
  const isVertical = orientation === 'vertical';
  // The translated pattern determines how the label and the value are combined.
  const text = hasValue
    ? ResourceUtils.format(translations?.labelAndValue, [label.text, getFormattedMetricLabel(options)])
    : label.text;
  // Leaves out one thickness along the bar, half of it for each end. A bar of 200 by 20 offers 180
  // by 20, and a text aligned left starts 10 pixels in.
  const [width, height] = isVertical ? [w, h - w] : [w - h, h];
  const style = textStyleOf(label.style);
  if (!style.getFontSize()) {
    // Only the thickness limits the font size. A text that is too long for the bar is left to
    // fitText below, instead of getting tiny.
    const unlimited = Number.POSITIVE_INFINITY;
    const box = isVertical
      ? new Rectangle(0, 0, width, unlimited)
      : new Rectangle(0, 0, unlimited, height * TEXT_SHARE);
    style.setStyle(CSSStyle.FONT_SIZE, TextUtils.getOptimalFontSize(context, text ?? '', style, box));
  }
  const node = new MultilineText(context, text);
  node.setCSSStyle(style);
  // Also has the task of adding the node to the container, as nothing else here does. The position
  // is set afterwards, because the height depends on how the text was fitted.
  if (!TextUtils.fitText(node, width, height, container)) return;
  // The outline keeps the text readable on both the indicator and the empty part of the bar.
  for (const line of node.getTextLines()) line.setStyle(HALO);
  // The default differs by direction: a vertical bar centers its label unless the position is
  // "start", a horizontal one only does so for "center".
  const isCentred = label.position === 'center' || (isVertical && label.position !== 'start');
  const alignment: HorizontalAlignment = isCentred || isVertical ? 'center' : isRightToLeft ? 'right' : 'left';
  const xByAlignment = { center: x + w / 2, left: x + h / 2, right: x + w - h / 2 };
  node.setX(xByAlignment[alignment]);
  node.setHorizAlignment(alignment);
  const textHeight = node.getDimensions().h;
  // At the start of a vertical bar, the text stands half a bar width above the lower end. With a
  // height of 200, a width of 40 and a text height of 30, it begins at 150, and a centered one at
  // 85.
  node.setY(isVertical && !isCentred ? y + h - textHeight - w / 2 : y + (h - textHeight) / 2);
}
