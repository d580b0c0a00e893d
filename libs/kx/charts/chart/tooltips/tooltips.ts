import { HtmlTooltipManager, type TooltipContent } from '../../../plx/overlay/htmlTooltipManager.ts';
import type { ReferenceObject } from '../../axis/axisOptions.ts';
import type { ChartView } from '../contract.ts';
import { getItemRecord, getNestedRecord, getSeriesItem } from '../data/items.ts';
import type { AxisName } from '../data/referenceObjects.ts';
import { getDataContext, getShortDescContext } from '../style/contexts.ts';
import { getDefaultDataLabel } from '../style/dataLabels.ts';
import { getOtherTipRows, getRefObjTipRows, getTipRows, type TipRow } from './tipRows.ts';

const plainText = (rows: readonly TipRow[]) => rows.map(({ name, value }) => `${name}: ${value}`).join('; ');

/** Returns a table with names and values. */
function tableOf(rows: readonly TipRow[]): TooltipContent | undefined {
  if (!rows.length) return undefined;
  const { createElement } = HtmlTooltipManager;
  const lines = rows.map(({ name, value }) =>
    createElement('tr', { content: [createElement('td', { content: name }), createElement('td', { content: value })] }),
  );
  return createElement('table', { content: lines });
}

/** Returns the application's description of an item or a series. The tooltip shows it instead of the values. */
function getShortDesc(chart: ChartView, series: number, group: number, item?: number): string | undefined {
  const itemOptions = getNestedRecord(chart, series, group, item) ?? getItemRecord(chart, series, group);
  const shortDesc = group < 0 ? getSeriesItem(chart, series)?.shortDesc : itemOptions?.shortDesc;
  if (typeof shortDesc !== 'function') return shortDesc || undefined;
  const label = getDefaultDataLabel(chart, series, group, item);
  try {
    return shortDesc(getShortDescContext(chart, series, group, label) ?? {}) || undefined;
  } catch (error) {
    chart.reportError("Failed to get an item's description from the application:", error);
    return undefined;
  }
}

/** Returns the content from the application's tooltip renderer, or the given content if there is none. */
function customized(
  chart: ChartView,
  context: Readonly<Record<string, unknown>>,
  content: TooltipContent | undefined,
): TooltipContent | undefined {
  const renderer = chart.getOptions().tooltip?.renderer;
  if (!renderer) return content;
  try {
    return (
      chart
        .getCtx()
        .getTooltipManager()
        .getCustomTooltip(renderer, { ...context }) ?? content
    );
  } catch (error) {
    chart.reportError('Failed to render a tooltip:', error);
    return content;
  }
}

/**
 * Returns the tooltip of an item, or of a whole series if the group is -1. A series without a description from the
 * application has no tooltip.
 */
export function getDatatip(chart: ChartView, series: number, group: number, item?: number): TooltipContent | undefined {
  const isOfItem = series >= 0 && group >= 0;
  const content =
    getShortDesc(chart, series, group, item) ??
    (isOfItem ? tableOf(getTipRows(chart, series, group, item)) : undefined);
  if (!isOfItem) return content;
  return customized(chart, { ...getDataContext(chart, series, group, item) }, content);
}

/** Returns the tooltip as plain text, for screen readers: "Stage: Proposal; Amount: 396,000". */
export function getDatatipText(chart: ChartView, series: number, group: number, item?: number): string | undefined {
  const shortDesc = getShortDesc(chart, series, group, item);
  if (shortDesc || series < 0 || group < 0) return shortDesc;
  return plainText(getTipRows(chart, series, group, item)) || undefined;
}

/** Returns the tooltip of the slice that combines a pie's small series. */
export const getOtherSliceDatatip = (chart: ChartView, value: number): TooltipContent | undefined =>
  customized(chart, getDataContext(chart, -1), tableOf(getOtherTipRows(chart, value)));

export const getOtherSliceText = (chart: ChartView, value: number): string => plainText(getOtherTipRows(chart, value));

/** `index` refers to the reference object's item under the pointer. Undefined if it has no items. */
export function getRefObjTooltip(
  chart: ChartView,
  refObj: ReferenceObject,
  axis: AxisName,
  index?: number,
): TooltipContent | undefined {
  return refObj.shortDesc || tableOf(getRefObjTipRows(chart, refObj, axis, index));
}
