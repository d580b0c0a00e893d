/*
 * Draws what depends on time in a strip: the axis bar, ticks with labels, filled ranges and the
 * current time. Positions on the time axis come from `getTimePosition`, so these functions share
 * one scale. Ticks and ranges are added to the overview here, while the axis bar and the current
 * time line are only returned, and the caller has to add them.
 */
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Stroke } from '../scene/stroke.ts';
import { Line } from '../shapes/line.ts';
import { Rect } from '../shapes/rect.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { OutputText } from '../text/outputText.ts';
import { TextUtils } from '../text/textUtils.ts';
import type { Overview } from './overview.ts';
import type { OverviewTick, OverviewTimeRange } from './overviewParser.ts';

const LABEL_PADDING = 5;
const OFFSET = { x: 4, y: 2 } as const;
const RANGE_ALPHA = 0.4;

/**
 * Keeps only the leading integer: "12.9" and 12.9 both become 12. Text that doesn't begin with a
 * number gives NaN.
 */
const toTime = (time: number | string) => Number.parseInt(String(time), 10);

/**
 * The line ignores the mouse, so that it doesn't intercept clicks and drags meant for the nodes
 * beneath it.
 */
function createLine(context: Context, id: string, ends: readonly [number, number, number, number], stroke: Stroke) {
  const line = new Line(context, ...ends, id);
  line.setStroke(stroke);
  line.setPixelHinting(true);
  line.setMouseEnabled(false);
  return line;
}

/** Creates the line along the band that contains the labels. */
export function createAxisBar(overview: Overview): Line {
  const { Width: w, Height: h } = overview;
  const { timeAxisBarColor, timeAxisBarAlpha } = overview.getStyleValues();
  const bandSize = overview.getTimeAxisHeight();
  // The band is on the left in a vertical strip read from right to left, and at the top in a
  // horizontal strip placed above. Otherwise it's at the far side: with a height of 60 and a band
  // of 20, the bar is at 40.
  const isAtStart = overview.isVertical() ? overview.isRTL() : overview.isOverviewAbove();
  const position = isAtStart ? bandSize : (overview.isVertical() ? w : h) - bandSize;
  const stroke = new Stroke(timeAxisBarColor, timeAxisBarAlpha);
  return createLine(
    overview.getCtx(),
    'tab',
    overview.isVertical() ? [position, 0, position, h] : [0, position, w, position],
    stroke,
  );
}

/** Adds all ticks. Their labels are truncated or omitted if there isn't enough room before the next tick. */
export function addTicks(overview: Overview, ticks: readonly OverviewTick[]): void {
  const context = overview.getCtx();
  const { Width: width, Height: height } = overview;
  const [isVertical, isRtl] = [overview.isVertical(), overview.isRTL()];
  const { timeIndicatorColor, labelStyle } = overview.getStyleValues();
  const stroke = new Stroke(timeIndicatorColor);
  const bandSize = overview.getTimeAxisHeight();
  const length = isVertical ? height : width;
  // Computed before the loop, because the room for a label depends on the position of the next
  // tick. Ticks are therefore expected in order of time.
  const positions = ticks.map(({ time }) => overview.getTimePosition(toTime(time)));
  for (const [index, { label }] of ticks.entries()) {
    const position = positions[index] ?? 0;
    // The last tick has no successor, so its label may extend to the end of the strip, which is 0
    // if time runs from right to left.
    const end = overview.isHorizontalRTL() ? 0 : length;
    // Ticks at 100 and 180 leave 80 - 2 * 5 = 70 pixels. In a vertical strip, labels lie across it
    // and can use its whole width.
    const availableWidth =
      (isVertical ? width : Math.abs((positions[index + 1] ?? end) - position)) - 2 * LABEL_PADDING;
    const ends = isVertical ? ([0, position, width, position] as const) : ([position, 0, position, height] as const);
    overview.addChild(createLine(context, `tick${index}`, [...ends], stroke));
    if (!label) continue;

    const text = new OutputText(context, label, 0, 0, `label${index}`);
    if (labelStyle) text.setCSSStyle(new CSSStyle(labelStyle));
    // The height is unlimited, so only the width decides. If the text doesn't fit, its tick line
    // remains without a label.
    if (!TextUtils.fitText(text, availableWidth, Number.POSITIVE_INFINITY, overview)) continue;
    const { w } = text.getDimensions();
    // The x-coordinate of a text is its left edge in both reading directions.
    if (isVertical) text.setX(isRtl ? Math.max(OFFSET.x, width - w - OFFSET.x) : OFFSET.x).setY(position);
    else {
      // The label follows its tick in reading direction. From right to left, a text 40 wide at a
      // tick at 200 starts at 155 and ends 5 pixels before the line.
      text.setX(isRtl ? position - w - LABEL_PADDING : position + LABEL_PADDING);
      text.setY(overview.isOverviewAbove() ? OFFSET.y : height - bandSize + OFFSET.y);
    }
  }
}

/** Adds the filled ranges, and returns them, because users can drag the window by them. */
export function addTimeRanges(overview: Overview, ranges: readonly OverviewTimeRange[]): readonly Displayable[] {
  const bandSize = overview.getTimeAxisHeight();
  const { Width: width, Height: height } = overview;
  return ranges.map(({ rs, re, c }) => {
    const ends = [overview.getTimePosition(toTime(rs)), overview.getTimePosition(toTime(re))];
    // The end lies before the start if time is mirrored. Ends of 300 and 250 give a start of 250
    // and a size of 50.
    const [start, size] = [Math.min(...ends), Math.abs((ends[1] ?? 0) - (ends[0] ?? 0))];
    const node = overview.isVertical()
      ? new Rect(overview.getCtx(), 0, start, width - bandSize, size, 'ftr')
      : new Rect(overview.getCtx(), start, overview.isOverviewAbove() ? bandSize : 0, size, height - bandSize, 'ftr');
    // A range without a color still gets a fill, though an invisible one, and is returned like the
    // others.
    if (c) node.setSolidFill(c, RANGE_ALPHA);
    else node.setInvisibleFill();
    node.setCursor('move');
    node.setPixelHinting(true);
    overview.addChild(node);
    return node;
  });
}

/**
 * Takes a number as it is, without the integer parsing that ticks and ranges go through.
 */
export function createCurrentTime(overview: Overview, time: number): Line {
  const position = overview.getTimePosition(time);
  const { Width: w, Height: h } = overview;
  const stroke = new Stroke(overview.getStyleValues().currentTimeIndicatorColor);
  return createLine(
    overview.getCtx(),
    'ocd',
    overview.isVertical() ? [0, position, w, position] : [position, 0, position, h],
    stroke,
  );
}
