/*
 * Draws the whole range of a timeline as a strip, with a labelled time axis and a shape for each
 * item in range. Parse adds the ticks, which depend on the strip's size and orientation, and
 * renderData then rebuilds the item shapes. Two maps connect shapes and items: one finds the shape
 * of an id when the timeline reports a state, the other finds the item under the mouse. Mouse
 * handlers only dispatch events with the item's id. The resulting look comes back through
 * showState.
 */
import type { EventCallback, Id } from '../../../plx/component/contract.ts';
import { EventFactory } from '../../../plx/input/eventFactory.ts';
import type { ToolkitMouseEvent } from '../../../plx/input/pointer/mouseEvent.ts';
import { Overview } from '../../../plx/overview/overview.ts';
import { getOverviewStyle, type OverviewOptions } from '../../../plx/overview/overviewOptions.ts';
import type { OverviewProperties, OverviewTick } from '../../../plx/overview/overviewParser.ts';
import type { Context } from '../../../plx/scene/context.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import { SimpleMarker } from '../../../plx/shapes/simpleMarker.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import { KeyMap } from '../../../providers/keys/keyMap.ts';
import { getDivisions } from '../../axis/divisions.ts';
import type { TimelineItem } from '../items/timelineItem.ts';
import { getDurationLevels } from '../layout/durationLevels.ts';
import type { Timeline } from '../timeline.ts';
import { getMarkerLook, MarkerPaints } from './markerLook.ts';
import { placeMarkers } from './markerPlaces.ts';

/** Minimum distance between labels that are below each other, in pixels. */
const LEAST_DISTANCE = 32;
/** Space on both sides of a label. */
const LABEL_PADDING = 5;

/**
 * What the choice of ticks depends on. Time runs along the height if the strip is vertical,
 * otherwise along the width.
 */
interface Strip {
  readonly width: number;
  readonly height: number;
  readonly isVertical: boolean;
  readonly labelStyle: CSSStyle;
}

/** Returns the ticks of the major axis, or as many of them as the strip has room for. */
function getOverviewTicks(
  timeline: Timeline,
  { width, height, isVertical, labelStyle }: Strip,
): readonly OverviewTick[] {
  const axis = timeline.getMajorAxis();
  if (!axis?.hasValidOptions()) return [];
  const [start, end] = [timeline.getStartTime(), timeline.getEndTime()];
  const length = Math.max(1, isVertical ? height : width);
  // The callback says how many pixels an interval of the given scale needs. In a vertical strip,
  // labels are below each other, so their width matters only as a limit: a label wider than the
  // strip asks for infinite length, which no strip has.
  const { scale, ticks } = getDivisions(axis, { from: start, to: end }, length, (name) => {
    const labelWidth = axis.getLabelWidth(name, labelStyle) + 2 * LABEL_PADDING;
    if (!isVertical) return labelWidth;
    return labelWidth > width ? Number.POSITIVE_INFINITY : LEAST_DISTANCE;
  });
  const dates = ticks.filter((time) => time < end).map((time) => new Date(time));
  const labels = axis.getDateLabelTexts(dates, scale);
  // The first interval can begin before the range, so its tick moves to the start. The labels are
  // made from the uncut dates above, and therefore still name the whole interval.
  const times = dates.map((date) => Math.max(start, date.getTime()));
  const context = timeline.getCtx();
  return times.map((time, index) => {
    const label = labels[index] ?? '';
    // The range may contain only a part of the first and the last interval. A label that doesn't fit there is omitted,
    // since a cut date could be misread.
    const room = (((times[index + 1] ?? end) - time) * length) / (end - start);
    // For example, if a horizontal strip of 600 pixels shows 30 days and the last interval has 2
    // of them, its room is 40 pixels. A label of 35 pixels needs 45 with its padding, so it
    // becomes empty, but the tick stays.
    const needed = isVertical
      ? TextUtils.getTextStringHeight(context, labelStyle)
      : TextUtils.getTextStringWidth(context, label, labelStyle) + 2 * LABEL_PADDING;
    return { time, label: needed <= room ? label : '' };
  });
}

/** Size of markers in a vertical strip, which has no room to stack them. */
const VERTICAL_MARKER_SIZE = 4;
const [BAR_SIZE, BAR_LEVEL_SIZE] = [9, 5];
/** Keeps short bars visible, such as an hour in a year. */
const LEAST_BAR_LENGTH = 2;

/** Shows the whole range of a timeline in a strip. Items are markers, or bars if they have a duration. */
export class TimelineOverview extends Overview {
  readonly #timeline: Timeline;
  readonly #shapes = new KeyMap<Id, SimpleMarker | Rect>();
  readonly #items = new Map<Displayable, TimelineItem>();

  constructor(context: Context, callback: EventCallback, timeline: Timeline) {
    super(context, callback);
    // Parse and renderData read this field, which doesn't exist until super returns. The base
    // constructor must therefore call neither of them.
    this.#timeline = timeline;
  }

  showState(id: Id, className: string, isOn: boolean): void {
    const shape = this.#shapes.get(id);
    if (isOn) shape?.addClassName(className);
    else shape?.removeClassName(className);
  }

  override HandleShapeMouseOver(event: ToolkitMouseEvent): Displayable | undefined {
    const shape = super.HandleShapeMouseOver(event);
    const item = shape && this.#items.get(shape);
    if (!item) return shape;
    // An empty markerShortDesc counts as given: it suppresses the tooltip instead of falling back
    // to the datatip. The item is highlighted either way.
    const text = item.record.markerShortDesc ?? item.getDatatip();
    if (text) this.getCtx().getTooltipManager().showDatatip(event.pageX, event.pageY, text);
    this.#dispatch('highlight', item);
    return shape;
  }

  override HandleShapeMouseOut(event: ToolkitMouseEvent): Displayable | undefined {
    const shape = super.HandleShapeMouseOut(event);
    const item = shape && this.#items.get(shape);
    if (item) this.#dispatch('unhighlight', item);
    return shape;
  }

  override HandleShapeClick(event: ToolkitMouseEvent): Displayable | undefined {
    const shape = super.HandleShapeClick(event);
    const item = shape && this.#items.get(shape);
    if (item) this.#dispatch('select', item, event.ctrlKey);
    return shape;
  }

  protected override Parse(options: OverviewOptions): OverviewProperties {
    // Has to come first, because the ticks need the parsed orientation. Width, Height and Options
    // must also be set by now.
    const properties = super.Parse(options);
    const strip = {
      width: this.Width,
      height: this.Height,
      isVertical: properties.orientation === 'vertical',
      labelStyle: new CSSStyle(getOverviewStyle(this.Options).labelStyle),
    };
    return { ...properties, timeAxisInfo: { ticks: getOverviewTicks(this.#timeline, strip) } };
  }

  /** Adds the markers to the window, so that users can also drag the window by its markers. */
  protected override renderData(width: number, height: number): void {
    // Shapes are made anew each time. Without clearing, items that have left the range would keep
    // their old shapes in the maps.
    this.#shapes.clear();
    this.#items.clear();
    super.renderData(width, height);
    const items = this.#timeline.getItems().filter((item) => item.isInRange());
    // Each item gets either a bar or a marker. Bars are added first, so that markers lie in front
    // of them.
    this.#addBars(items.filter((item) => item.hasDuration()));
    this.#addMarkers(items.filter((item) => !item.hasDuration()));
  }

  #addMarkers(items: readonly TimelineItem[]): void {
    const context = this.getCtx();
    const isVertical = this.isVertical();
    const markers = items.map((item) => ({
      item,
      at: this.getTimePosition(item.getTimes().start),
      ...getMarkerLook(item.record, isVertical),
    }));
    // A vertical strip leaves the offsets empty, so that each marker below falls back to the same
    // fixed offset.
    const { size, offsets } = isVertical
      ? { size: VERTICAL_MARKER_SIZE, offsets: [] }
      : placeMarkers(markers, this.Height - this.getTimeAxisHeight());
    const paints = new MarkerPaints(isVertical);
    for (const [index, { item, at, shape, scaleX, scaleY }] of markers.entries()) {
      const [width, height] = [size * scaleX, size * scaleY];
      // Measured from the top, or from a side edge if the strip is vertical. There, a marker with
      // a scale of 1 has its center at 4 + 4 / 2 = 6 pixels: at x = 54 in a strip 60 wide, or at x
      // = 6 from right to left.
      const across = (offsets[index] ?? VERTICAL_MARKER_SIZE) + height / 2;
      const [x, y] = isVertical ? [this.isRTL() ? across : this.Width - across, at] : [at, across];
      const marker = new SimpleMarker(context, shape, x, y, width, height);
      marker.setClassName('kx-timeline-marker');
      const { fill, stroke } = paints.get(item.record, shape === 'circle');
      marker.setFill(fill);
      marker.setStroke(stroke);
      this.#add(item, marker);
    }
  }

  /** Draws bars of higher levels behind the others. */
  #addBars(items: readonly TimelineItem[]): void {
    const ordered = items.toSorted((one, other) => one.getTimes().start - other.getTimes().start);
    const spans = ordered.map((item) => {
      // An item without an end counts as ending at its start.
      const { start, end = start } = item.getTimes();
      return { start, end };
    });
    const levels = getDurationLevels(spans);
    // Sorts indexes instead of items, since the items, spans and levels belong together by index.
    // Levels 1, 2, 1 give the order 1, 0, 2.
    const order = [...ordered.keys()].sort((one, other) => (levels[other] ?? 0) - (levels[one] ?? 0));
    const bottom = (this.isVertical() ? this.Width : this.Height) - this.getTimeAxisHeight();
    for (const index of order) {
      const [item, span] = [ordered[index], spans[index]];
      if (!item || !span) continue;
      const ends = [this.getTimePosition(span.start), this.getTimePosition(span.end)];
      // If times run from right to left, the end can have the smaller position. Ends at 80 and 50
      // give a bar from 50 with a length of 30.
      const [from, length] = [Math.min(...ends), Math.max(LEAST_BAR_LENGTH, Math.abs((ends[1] ?? 0) - (ends[0] ?? 0)))];
      // Level 1 is 14 pixels thick and level 2 is 19, so a higher level still shows beyond the
      // bars drawn in front of it.
      const thickness = BAR_SIZE + BAR_LEVEL_SIZE * (levels[index] ?? 1);
      const bar = this.isVertical()
        ? new Rect(this.getCtx(), this.isRTL() ? 0 : this.Width - thickness, from, thickness, length)
        : new Rect(this.getCtx(), from, bottom - thickness, length, thickness);
      bar.setClassName('kx-timeline-marker');
      // The bar at the axis gets its color from the same method, so both match.
      bar.setStyle({ fill: item.series.getBarColor(item) });
      this.#add(item, bar);
    }
  }

  #add(item: TimelineItem, shape: SimpleMarker | Rect): void {
    this.#shapes.set(item.getId(), shape);
    this.#items.set(shape, item);
    this.addToWindow(shape);
    // showState only reaches shapes that already exist, so a new shape has to take over the
    // selection itself.
    if (item.isSelected()) shape.addClassName('kx-selected');
  }

  #dispatch(subtype: 'highlight' | 'unhighlight' | 'select', item: TimelineItem, isMultiSelect?: boolean): void {
    this.dispatchEvent(EventFactory.newTimelineOverviewEvent(subtype, item.getId(), isMultiSelect));
  }
}
