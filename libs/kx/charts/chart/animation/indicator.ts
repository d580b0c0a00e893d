/*
 * Creates the small arrow that accompanies a rising or falling value during an animation. The old
 * value is read from the snapshot with the old indices and the new one from the chart with the new
 * indices, since an item's position may differ between them. The arrow is added to the plot area
 * at the origin, so the caller has to place it and remove it at the end.
 */
import type { Displayable } from '../../../plx/scene/displayable.ts';
import { SimpleMarker } from '../../../plx/shapes/simpleMarker.ts';
import type { ChartPeer } from '../contract.ts';
import { getVal } from '../data/items.ts';
import { getAnimIndicators } from '../style/sizes.ts';
import type { DataChange } from './changeHandler.ts';

const SIZE = 8;
const COLORS = { up: 'var(--done, #1e7b4c)', down: 'var(--fail, #b3261e)' } as const;

export interface Indicator {
  readonly indicator: Displayable;
  readonly direction: 'up' | 'down';
}

type Place = Pick<ChartPeer, 'getSeriesIndex' | 'getGroupIndex' | 'getNestedDataItemIndex'>;

/**
 * Creates an arrow that shows the direction of a change while the item's shape moves. Undefined if the value is the
 * same as before.
 */
export function makeIndicator({ before, chart }: DataChange, old: Place, now: Place): Indicator | undefined {
  if (getAnimIndicators(chart) === 'none') return undefined;
  const from = getVal(before, old.getSeriesIndex(), old.getGroupIndex(), old.getNestedDataItemIndex());
  const to = getVal(chart, now.getSeriesIndex(), now.getGroupIndex(), now.getNestedDataItemIndex());
  // Zero is an ordinary value here, so a change from 0 to 5 points up.
  if (from === undefined || to === undefined || from === to) return undefined;
  const direction = to > from ? 'up' : 'down';
  const type = direction === 'up' ? SimpleMarker.TRIANGLE_UP : SimpleMarker.TRIANGLE_DOWN;
  const indicator = new SimpleMarker(chart.getCtx(), type, 0, 0, SIZE, SIZE);
  indicator.setSolidFill(COLORS[direction]);
  // Otherwise the arrow could take pointer events from the item it covers.
  indicator.setMouseEnabled(false);
  chart.getPlotArea()?.addChild(indicator);
  return { indicator, direction };
}
