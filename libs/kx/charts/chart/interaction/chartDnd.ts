/*
 * Answers what a drag takes out of a chart, which part of the chart a drop would land on, and how
 * that part is marked. A dragged peer counts only if it can tell its series, group and nested item
 * indexes, which then lead to its data context. Nothing is remembered here between calls: the
 * marks live as class names on the cached background shapes.
 */
import type { Peer } from '../../../plx/component/contract.ts';
import type { Point } from '../../../plx/geom/point.ts';
import { ToolkitUtils } from '../../../plx/scene/toolkitUtils.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import { axisBackground } from '../../axis/axisRenderer.ts';
import { plotAreaBackground } from '../cacheKeys.ts';
import type { Chart } from '../chart.ts';
import type { ChartPeer } from '../contract.ts';
import { getDataContext } from '../style/contexts.ts';

type IndexedPeer = Pick<ChartPeer, 'getSeriesIndex' | 'getGroupIndex' | 'getNestedDataItemIndex'>;

const targets = ['plotArea', 'xAxis', 'yAxis', 'y2Axis'] as const;
export type DropTarget = (typeof targets)[number];

const dropClasses = { accepted: 'kx-active-drop', rejected: 'kx-invalid-drop' } as const;

const isIndexed = (peer: Peer | undefined): peer is Peer & IndexedPeer =>
  peer !== undefined && 'getSeriesIndex' in peer && 'getGroupIndex' in peer && 'getNestedDataItemIndex' in peer;
/**
 * An empty options object counts as not configured: with items: {} there are 0 keys, so dragging
 * items stays off.
 */
const hasMembers = (options: object | undefined) => Object.keys(options ?? {}).length > 0;

/** Lines and areas are series, all other shapes are items. Undefined if the options don't allow dragging them. */
export function getDragType(chart: Chart, dragged: Peer | undefined): 'series' | 'items' | undefined {
  if (!isIndexed(dragged)) return undefined;
  const type = dragged.getGroupIndex() < 0 ? 'series' : 'items';
  return hasMembers(chart.getOptions().dnd?.drag?.[type]) ? type : undefined;
}

/** Returns the data of the dragged item. If it's selected, the whole selection is dragged. */
export function getDraggedContexts(chart: Chart, dragged: Peer | undefined, isCleaned: boolean): readonly object[] {
  if (!isIndexed(dragged)) return [];
  const selected = () => chart.getObjects().filter((peer) => peer.isSelected?.());
  // With three selected items, dragging one of them yields three contexts, while dragging an
  // unselected fourth yields just its own.
  const draggedPeers = dragged.isSelected?.() ? selected().filter(isIndexed) : [dragged];
  return draggedPeers.map((peer) => {
    const indexes = [peer.getSeriesIndex(), peer.getGroupIndex(), peer.getNestedDataItemIndex()] as const;
    const context = getDataContext(chart, ...indexes);
    return isCleaned ? ToolkitUtils.cleanDragDataContext(context) : context;
  });
}

/** Returns the part of the chart that accepts drops at a point. */
export function findDropTarget(chart: Chart, { x, y }: Point): DropTarget | undefined {
  const { drop } = chart.getOptions().dnd ?? {};
  return targets.find((target) => {
    if (!hasMembers(drop?.[target])) return false;
    if (target === 'plotArea') return chart.__getPlotAreaSpace().containsPoint(x, y);
    // The bounds are taken in stage coordinates, so the point has to be in them too. An axis that
    // is absent or has no cached background can't match.
    const bounds = getDropBackground(chart, target)?.getDimensions(chart.getCtx().getStage());
    return bounds?.containsPoint(x, y) ?? false;
  });
}

export function getDropBackground(chart: Chart, target: DropTarget): Shape | undefined {
  if (target === 'plotArea') return chart.getCache().getFromCache(plotAreaBackground);
  return chart[target]?.getCache().getFromCache(axisBackground);
}

/** Marks the part where a drop would be accepted or rejected, and clears all other marks. */
export function markDrop(chart: Chart, background?: Shape, outcome: keyof typeof dropClasses = 'accepted'): void {
  // The former target isn't known here, so both class names come off all four parts before one is
  // added. Without a background the call just clears.
  for (const target of targets) {
    const other = getDropBackground(chart, target);
    for (const name of Object.values(dropClasses)) other?.removeClassName(name);
  }
  background?.addClassName(dropClasses[outcome]);
}
