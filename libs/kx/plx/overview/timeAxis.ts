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
const OFFSET = { along: 4, across: 2 } as const;
const RANGE_ALPHA = 0.4;

const toTime = (time: number | string) => Number.parseInt(String(time), 10);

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
  const band = overview.getTimeAxisHeight();
  const isAtStart = overview.isVertical() ? overview.isRTL() : overview.isOverviewAbove();
  const at = isAtStart ? band : (overview.isVertical() ? w : h) - band;
  const stroke = new Stroke(timeAxisBarColor, timeAxisBarAlpha);
  return createLine(overview.getCtx(), 'tab', overview.isVertical() ? [at, 0, at, h] : [0, at, w, at], stroke);
}

/** Adds all ticks. Their labels are truncated or omitted if there isn't enough room before the next tick. */
export function addTicks(overview: Overview, ticks: readonly OverviewTick[]): void {
  const context = overview.getCtx();
  const { Width: width, Height: height } = overview;
  const [isVertical, isRtl] = [overview.isVertical(), overview.isRTL()];
  const { timeIndicatorColor, labelStyle } = overview.getStyleValues();
  const stroke = new Stroke(timeIndicatorColor);
  const band = overview.getTimeAxisHeight();
  const length = isVertical ? height : width;
  const places = ticks.map(({ time }) => overview.getTimePosition(toTime(time)));
  for (const [index, { label }] of ticks.entries()) {
    const at = places[index] ?? 0;
    const end = overview.isHorizontalRTL() ? 0 : length;
    const room = (isVertical ? width : Math.abs((places[index + 1] ?? end) - at)) - 2 * LABEL_PADDING;
    const ends = isVertical ? ([0, at, width, at] as const) : ([at, 0, at, height] as const);
    overview.addChild(createLine(context, `tick${index}`, [...ends], stroke));

    const text = new OutputText(context, label, 0, 0, `label${index}`);
    if (labelStyle) text.setCSSStyle(new CSSStyle(labelStyle));
    if (!TextUtils.fitText(text, room, Number.POSITIVE_INFINITY, overview)) continue;
    const { w } = text.getDimensions();
    // The x-coordinate of a text is its left edge in both reading directions.
    if (isVertical) text.setX(isRtl ? Math.max(OFFSET.along, width - w - OFFSET.along) : OFFSET.along).setY(at);
    else {
      text.setX(isRtl ? at - w - LABEL_PADDING : at + LABEL_PADDING);
      text.setY(overview.isOverviewAbove() ? OFFSET.across : height - band + OFFSET.across);
    }
  }
}

/** Adds the filled ranges, and returns them, because users can drag the window by them. */
export function addTimeRanges(overview: Overview, ranges: readonly OverviewTimeRange[]): readonly Displayable[] {
  const band = overview.getTimeAxisHeight();
  const { Width: width, Height: height } = overview;
  return ranges.map(({ rs, re, c }) => {
    const ends = [overview.getTimePosition(toTime(rs)), overview.getTimePosition(toTime(re))];
    const [start, size] = [Math.min(...ends), Math.abs((ends[1] ?? 0) - (ends[0] ?? 0))];
    const node = overview.isVertical()
      ? new Rect(overview.getCtx(), 0, start, width - band, size, 'ftr')
      : new Rect(overview.getCtx(), start, overview.isOverviewAbove() ? band : 0, size, height - band, 'ftr');
    if (c) node.setSolidFill(c, RANGE_ALPHA);
    else node.setInvisibleFill();
    node.setCursor('move');
    node.setPixelHinting(true);
    overview.addChild(node);
    return node;
  });
}

export function createCurrentTime(overview: Overview, time: number): Line {
  const at = overview.getTimePosition(time);
  const { Width: w, Height: h } = overview;
  const stroke = new Stroke(overview.getStyleValues().currentTimeIndicatorColor);
  return createLine(overview.getCtx(), 'ocd', overview.isVertical() ? [0, at, w, at] : [at, 0, at, h], stroke);
}
