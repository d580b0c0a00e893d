import { equals } from '../../../kernel/keyUtils.ts';
import type { Id } from '../../../plx/component/contract.ts';
import type { ChartView } from '../contract.ts';
import { ChartDataItem } from './chartDataItem.ts';
import { getDataItemId, getGroup, getNestedDataItemId, getSeries, hasTimeAxis, isNested, toTime } from './items.ts';

export interface SelectedItem {
  readonly id?: Id;
  readonly series?: Id;
  readonly group?: Id;
}

const isMissing = (value: unknown) => value === undefined || value === null;

function asItem(entry: Id): SelectedItem {
  const isItem =
    typeof entry === 'object' && entry !== null && ('id' in entry || 'series' in entry || 'group' in entry);
  return isItem ? entry : { id: entry };
}

/** On a time axis, an application can refer to a group by its date. */
function asItemOf(chart: ChartView, entry: Id): SelectedItem {
  const item = asItem(entry);
  const isDate = typeof item.group === 'string' || item.group instanceof Date;
  return isDate && hasTimeAxis(chart) ? { ...item, group: toTime(item.group) ?? item.group } : item;
}

/** Returns the selection of the options, with the series and group of each item that the chart contains. */
export function getInitialSelection(chart: ChartView): SelectedItem[] {
  return (chart.getOptions().selection ?? []).map((entry) => {
    const item = asItemOf(chart, entry);
    if (!(isMissing(item.series) || isMissing(item.group))) return item;
    // The entry can also be the item's ID itself, if that is an object with an `id` property.
    const isMatch = (id: Id) => !isMissing(id) && (equals(id, item.id) || equals(id, entry));
    const peer = chart.getChartObjPeers().find((candidate) => isMatch(candidate.getDataItemId()));
    return peer ? { ...item, series: peer.getSeries(), group: peer.getGroup() } : item;
  });
}

export function isDataSelected(chart: ChartView, series: number, group: number, item?: number): boolean {
  const id = isNested(item) ? getNestedDataItemId(chart, series, group, item) : getDataItemId(chart, series, group);
  return (chart.getOptions().selection ?? [])
    .map((entry) => asItemOf(chart, entry))
    .some((entry) =>
      isMissing(entry.id)
        ? equals(entry.series, getSeries(chart, series)) && equals(entry.group, getGroup(chart, group))
        : equals(entry.id, id),
    );
}

/** Returns the items for the IDs that the user has selected. */
export function getCurrentSelection(selectedIds: readonly Id[]): SelectedItem[] {
  return selectedIds.map((id) =>
    id instanceof ChartDataItem ? { id: id.id, series: id.series, group: id.group } : asItem(id),
  );
}
