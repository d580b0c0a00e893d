/*
 * Builds what the outside world learns about an item: the data for applications and drags, the
 * tooltip, and the description in sentences. These all use the shown times, so they follow an item
 * while it's being dragged. Tooltip and description both prefer the application's own short
 * description, which can be calculated from the item's data, and otherwise put together translated
 * labels, formatted dates and texts.
 */
import { HtmlTooltipManager, type TooltipContent } from '../../../plx/overlay/htmlTooltipManager.ts';
import { Displayable } from '../../../plx/scene/displayable.ts';
import { ToolkitUtils } from '../../../plx/scene/toolkitUtils.ts';
import { ResourceUtils } from '../../../plx/util/resourceUtils.ts';
import { sanitizeData } from '../../component/sanitizeData.ts';
import type { Timeline } from '../timeline.ts';
import type { TimelineItem } from './timelineItem.ts';

export type DataContext = Readonly<Record<string, unknown>>;

/**
 * `toISOString` throws an error for NaN, so the time has to be a valid number.
 */
const toIso = (time: number) => new Date(time).toISOString();

/** Returns the data that applications get about an item. For a dragged item, it contains the new times. */
export function getItemContext(timeline: Timeline, item: TimelineItem): DataContext {
  const { record, series } = item;
  const { start, end } = item.getShownTimes();
  return {
    data: {
      ...sanitizeData({ ...record }, 'item'),
      start: toIso(start),
      ...(end === undefined ? undefined : { end: toIso(end) }),
    },
    seriesData: series.getData(),
    itemData: record._itemData ?? null,
    component: timeline.getOptions()._widgetConstructor,
  };
}

/** Returns the data that a drag carries about an item. */
export const getDragContext = (timeline: Timeline, item: TimelineItem): DataContext =>
  ToolkitUtils.cleanDragDataContext(getItemContext(timeline, item));

const getShortDesc = (timeline: Timeline, item: TimelineItem) =>
  Displayable.resolveShortDesc(item.record.shortDesc, () => getItemContext(timeline, item));

function formatDate(timeline: Timeline, time: number, key: 'date' | 'start' | 'end'): string {
  const converter = timeline.getOptions().valueFormats?.[key]?.converter;
  return timeline.getTimeAxis().formatDate(time, converter, 'general', timeline.getEventManager().getFineStep());
}

export function getItemTooltip(timeline: Timeline, item: TimelineItem): TooltipContent | undefined {
  const { translations = {}, tooltip } = timeline.getOptions();
  const renderer = tooltip?.renderer;
  const manager = timeline.getCtx().getTooltipManager();
  const custom = renderer && manager.getCustomTooltip(renderer, { ...getItemContext(timeline, item) });
  // The short description only steps in if the custom tooltip is null or undefined. An empty
  // custom text skips it and leads straight to the table below.
  const text = custom ?? getShortDesc(timeline, item);
  if (text) return text;
  const { start, end } = item.getShownTimes();
  const { title, description } = item.record;
  // An item whose end equals its start counts as a moment and gets a single date row.
  const dates = item.hasDuration()
    ? [
        [translations.labelStart, formatDate(timeline, start, 'start')],
        [translations.labelEnd, formatDate(timeline, end ?? start, 'end')],
      ]
    : [[translations.labelDate, formatDate(timeline, start, 'date')]];
  const rows = [
    [translations.labelSeries, item.series.getLabel()],
    ...dates,
    [translations.labelTitle, title],
    [translations.labelDescription, description],
  ].filter(([, value]) => value);
  const { createElement } = HtmlTooltipManager;
  // A label without a translation leaves its cell empty, but the row stays, because the filter
  // above only looks at the value.
  const lines = rows.map((cells) =>
    createElement('tr', { content: cells.map((content = '') => createElement('td', { content })) }),
  );
  return createElement('table', { content: lines });
}

/** Describes an item and its times in sentences. */
export function getItemText(timeline: Timeline, item: TimelineItem): string {
  const shortDesc = getShortDesc(timeline, item);
  if (shortDesc) return shortDesc;
  const { translations = {} } = timeline.getOptions();
  const { start, end } = item.getShownTimes();
  const { title, description } = item.record;
  const parts = [
    [translations.accessibleItemStart, formatDate(timeline, start, 'start')],
    [translations.accessibleItemEnd, item.hasDuration() && formatDate(timeline, end ?? start, 'end')],
    [translations.accessibleItemTitle, title],
    [translations.accessibleItemDesc, description],
  ] as const;
  // Each value is put into its own translated sentence. An item with a start and a title but no
  // duration or description gives two sentences, joined by a space.
  return parts.flatMap(([text, value]) => (value ? (ResourceUtils.format(text, [value]) ?? '') : [])).join(' ');
}
