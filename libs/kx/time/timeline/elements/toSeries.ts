/*
 * Turns a flat list of items into series records. Items are first collected per seriesId, then the
 * caller's makeSeries builds the series from its complete items, and finally both series and items
 * are reduced to the fields listed here.
 */
import { KeyMap } from '../../../providers/keys/keyMap.ts';
import { pickFields, type TemplateItem } from '../../elements/itemFields.ts';
import type { TimelineItemRecord, TimelineSeriesRecord } from '../timelineOptions.ts';

/**
 * A field missing from this list is silently dropped from the result; seriesId is one, since the
 * grouping already expresses it.
 */
const itemFields = [
  'id',
  'start',
  'end',
  'itemType',
  'title',
  'description',
  'thumbnail',
  'shortDesc',
  'durationFillColor',
  'svgClassName',
  'svgStyle',
  'markerShape',
  'markerFillColor',
  'markerGradientFill',
  'markerOpacity',
  'markerScaleX',
  'markerScaleY',
  'markerShortDesc',
  'markerSD',
  '_itemData',
  '_noTemplate',
] as const satisfies readonly (keyof TimelineItemRecord)[];

const seriesFields = [
  'label',
  'emptyText',
  'itemLayout',
  'svgStyle',
  '_itemData',
] as const satisfies readonly (keyof TimelineSeriesRecord)[];

export interface SeriesItems {
  readonly id: unknown;
  readonly index: number;
  readonly items: readonly TemplateItem[];
}

/** Groups items into series, in the order in which the series first appear. */
export function groupItems(
  items: readonly TemplateItem[],
  makeSeries: (series: SeriesItems) => TemplateItem,
): readonly TimelineSeriesRecord[] {
  const groups = new KeyMap<unknown, TemplateItem[]>();
  for (const item of items) {
    const group = groups.get(item.seriesId);
    if (group) group.push(item);
    else groups.set(item.seriesId, [item]);
  }
  // Items with the seriesIds b, a, b give series b at index 0 with two items, then a at index 1.
  // The grouping key comes after the spread, so it is the id whatever makeSeries returns.
  return [...groups].map(([id, members], index) => ({
    ...pickFields(makeSeries({ id, index, items: members }), seriesFields),
    id,
    items: members.map((item): TimelineItemRecord => pickFields(item, itemFields)),
  }));
}
