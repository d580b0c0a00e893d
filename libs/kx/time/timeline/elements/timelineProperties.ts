import { element } from '../../../elements/element.ts';
import {
  anything,
  either,
  list,
  number,
  object,
  oneOf,
  onlyBound,
  record,
  string,
} from '../../../elements/property.ts';
import { plxMethods } from '../../../plx/base/index.ts';
import type { DataProvider } from '../../../providers/contract.ts';
import { register } from '../../../widget/bridge/customElementBridge.ts';
import { timeProperties } from '../../elements/timeWidget.ts';
import { strings } from '../timelineTexts.ts';

const time = either(string, number);
const onOff = oneOf('on', 'off');
const ability = oneOf('enabled', 'disabled');
const format = record({ converter: object() });
const renderer = onlyBound<(context: object) => unknown>();

const axis = {
  /** Name of a scale, or a custom scale. */
  scale: anything(),
  converter: object(),
  style: anything(),
  svgStyle: anything(),
};

export const kxTimeline = element(
  'kx-timeline',
  {
    ...timeProperties,
    /** Items, described by "itemTemplate". Items with the same `seriesId` form a series. */
    data: object<DataProvider>(),
    /** One or two series with their items, used without a data provider. */
    series: list(anything()).or([]),
    /** With "discrete", users turn pages. This requires both times of the viewport. */
    viewportNavigationMode: oneOf('continuous', 'discrete').or('continuous'),
    orientation: oneOf('horizontal', 'vertical').or('horizontal'),
    majorAxis: record(axis).or({}).writeback(),
    /** The zoom order is coarsest first. Without it, the user can't zoom to other scales. */
    minorAxis: record({ ...axis, zoomOrder: list(anything()) })
      .or({})
      .writeback(),
    /**
     * Whether users can move items with a duration and change their start and end. The application has to update its
     * data when it's notified.
     */
    dnd: record({
      move: record({ items: ability }),
      resize: record({ items: ability }),
      drag: record({ event: object(), 'resize-handle': object() }),
      drop: record({ canvas: object() }),
    }).or({}),
    dragMode: oneOf('pan', 'off').or('pan'),
    itemDefaults: record({ feelers: onOff }).or({}),
    itemBubbleContentRenderer: renderer,
    overview: record({ rendered: onOff, style: anything(), svgStyle: anything() }).or({}),
    scrollbars: record({ horizontal: onOff, vertical: onOff }).or({}),
    /** Style of the background behind the series. */
    svgStyle: anything(),
    styleDefaults: record({
      borderColor: string,
      animationDuration: anything(),
      minorAxis: object(),
      majorAxis: object(),
      item: object(),
      series: object(),
    }).or({}),
    tooltip: record({ renderer }).or({}),
    valueFormats: record({ date: format, start: format, end: format }).or({}),
    translations: record(Object.fromEntries(Object.keys(strings).map((key) => [key, string]))).or({}),
  },
  {
    methods: plxMethods,
    slots: ['itemTemplate', 'seriesTemplate', 'itemBubbleContentTemplate', 'tooltipTemplate'],
    events: { kxViewportChange: {}, kxMove: {}, kxResize: {} },
  },
);

// Only templates use these elements, to describe the parts of a timeline. They are never created.

const kxTimelineItem = element('kx-timeline-item', {
  /** Items with the same value form a series. */
  seriesId: anything(),
  start: time,
  end: time,
  itemType: oneOf('event', 'duration-bar', 'duration-event', 'auto'),
  title: string,
  description: string,
  thumbnail: string,
  shortDesc: anything(),
  durationFillColor: string,
  svgClassName: string,
  svgStyle: anything(),
  markerShape: string,
  markerFillColor: string,
  markerGradientFill: string,
  markerOpacity: number,
  markerScaleX: number,
  markerScaleY: number,
  markerShortDesc: string,
  markerSD: string,
});

const kxTimelineSeries = element('kx-timeline-series', {
  label: string,
  emptyText: string,
  itemLayout: oneOf('auto', 'bottomToTop', 'topToBottom'),
  svgStyle: anything(),
});

for (const { tag, metadata } of [kxTimelineItem, kxTimelineSeries]) register(tag, { metadata });
