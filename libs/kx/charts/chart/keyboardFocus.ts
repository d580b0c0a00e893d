/*
 * Carries keyboard focus over from one drawing of a chart to the next. `cacheChartFocus` has to
 * run before the redraw, and its result goes to `restoreChartFocus` afterwards. The snapshot
 * covers the chart, its x-axis and its legend, along with the sorting, which decides whether the
 * focused item can be looked up again.
 */
import { equals } from '../../kernel/keyUtils.ts';
import type { Peer } from '../../plx/component/contract.ts';
import type { Chart } from './chart.ts';
import type { ChartOptions } from './chartOptions.ts';
import { isOverview, isSpark } from './chartTypes.ts';
import { getKeyboardNavigables } from './interaction/eventUtils.ts';
import type { KeyboardPart } from './parts.ts';

interface FocusOfPart {
  readonly peer: Peer | undefined;
  readonly isShown: boolean;
}

/** Keyboard focus in a chart before it's redrawn. */
export interface ChartFocus {
  readonly chart: FocusOfPart;
  readonly axis: FocusOfPart;
  readonly legend: FocusOfPart;
  readonly sorting: ChartOptions['sorting'];
}

function focusOf(part: Chart | KeyboardPart | undefined): FocusOfPart {
  const peer = part?.getEventManager()?.getFocus();
  return { peer, isShown: peer?.isShowingKeyboardFocusEffect?.() ?? false };
}

export const cacheChartFocus = (chart: Chart): ChartFocus => ({
  chart: focusOf(chart),
  axis: focusOf(chart.xAxis),
  legend: focusOf(chart.legend),
  sorting: chart.getOptions().sorting,
});

function restorePart(part: KeyboardPart | undefined, { peer, isShown }: FocusOfPart): void {
  if (!part || !peer) return;
  part.setKeyboardFocus(peer, isShown);
  // Only a part that visibly had the focus becomes the current one again. Otherwise it just
  // remembers its peer.
  if (isShown) part.getCtx().setCurrentKeyboardFocus(part);
}

export function restoreChartFocus(chart: Chart, previousFocus: ChartFocus): void {
  if (isOverview(chart) || isSpark(chart)) return;
  const parts = [chart.xAxis, chart.legend].filter((part) => part?.isNavigable());
  // The chart comes first, followed by the x-axis and the legend if they exist and are navigable.
  chart.getCtx().setKeyboardFocusArray([chart, ...parts.filter((part) => part !== undefined)]);
  restorePart(chart.legend, previousFocus.legend);
  restorePart(chart.xAxis, previousFocus.axis);
  if (!previousFocus.chart.peer) return;

  // After a change of the sorting, the item is elsewhere, and the focus returns to the first item.
  const isSameOrder = previousFocus.sorting === chart.getOptions().sorting;
  const id = previousFocus.chart.peer.getId?.();
  const navigables = getKeyboardNavigables(chart);
  // Items are matched by id, since the peers after a redraw can be different objects.
  const sameItem = isSameOrder ? navigables.find((peer) => equals(peer.getId?.(), id)) : undefined;
  const manager = chart.getEventManager();
  manager?.setFocusObj(sameItem ?? manager.getKeyboardHandler()?.getDefaultNavigable(navigables));
  // The focus effect isn't shown if the focus fell back to the default item.
  if (sameItem && previousFocus.chart.isShown) manager?.showFocus(true);
}
