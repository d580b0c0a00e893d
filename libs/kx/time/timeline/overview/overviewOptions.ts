/*
 * Turns the state of a timeline into the options of its overview: the whole time range, the
 * viewport as the window within it, and the handles from the timeline's resources.
 */
import type { OverviewOptions } from '../../../plx/overview/overviewOptions.ts';
import type { Timeline } from '../timeline.ts';

const HANDLE_SIZE = 16;

/**
 * Anything but a string becomes undefined, and the spreads below then leave out the handle
 * together with its size.
 */
const toText = (value: unknown) => (typeof value === 'string' ? value : undefined);

/** What the strip draws itself by. Where the user turns pages it only shows where they are. */
export function getOverviewOptions(timeline: Timeline): OverviewOptions {
  const { _resources: resources = {} } = timeline.getOptions();
  const [min, max] = [timeline.getStartTime(), timeline.getEndTime()];
  // Each end falls back separately. Without a viewport, the window covers the whole range.
  const [from, to] = [timeline.getViewportStartTime() ?? min, timeline.getViewportEndTime() ?? max];
  const isVertical = timeline.isVertical();
  const [horizontal, vertical] = [toText(resources.overviewHandleHor), toText(resources.overviewHandleVert)];
  const [currentTime] = timeline.getReferenceDates();
  return {
    ...(isVertical ? { yMin: min, yMax: max, y1: from, y2: to } : { xMin: min, xMax: max, x1: from, x2: to }),
    orientation: isVertical ? 'vertical' : 'horizontal',
    rtl: timeline.isRTL(),
    currentTime,
    animationOnClick: 'off',
    ...(timeline.isDiscreteNavigationMode() && { featuresOff: 'zoom' }),
    ...(horizontal && { _hbc: horizontal, _hs: HANDLE_SIZE }),
    ...(vertical && { _vhbc: vertical, _vhs: HANDLE_SIZE }),
  };
}
