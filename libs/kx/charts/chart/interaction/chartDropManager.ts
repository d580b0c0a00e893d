/*
 * Connects a chart to native drag and drop in both directions. On the way out, the object of the
 * drag source decides the type and the data contexts that are handed over. On the way in, the
 * pointer position selects a target, which gives both the drop type and the background shape to
 * highlight. The highlight is kept as class names on cached shapes, so showing one begins by
 * clearing the others.
 */
import type { Peer } from '../../../plx/component/contract.ts';
import type { ToolkitDragEvent, ToolkitMouseEvent } from '../../../plx/input/mouseEvent.ts';
import { ToolkitUtils } from '../../../plx/scene/toolkitUtils.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import { axisBackground } from '../../axis/axisRenderer.ts';
import { plotAreaBackground } from '../cacheKeys.ts';
import type { ChartPeer } from '../contract.ts';
import { getDataContext } from '../style/contexts.ts';
import { ChartTouchManager } from './chartTouchManager.ts';

type Placed = Pick<ChartPeer, 'getSeriesIndex' | 'getGroupIndex' | 'getNestedDataItemIndex'>;

const ACTIVE = 'kx-active-drop';
const INVALID = 'kx-invalid-drop';
const axisNames = ['xAxis', 'yAxis', 'y2Axis'] as const;
/**
 * The order matters where areas overlap: the first match wins, and the plot area is tried before
 * the axes.
 */
const targets = ['plotArea', ...axisNames] as const;
type DropTarget = (typeof targets)[number];

const isPlaced = (peer: Peer | undefined): peer is Peer & Placed =>
  peer !== undefined && 'getSeriesIndex' in peer && 'getGroupIndex' in peer && 'getNestedDataItemIndex' in peer;
const hasMembers = (options: object | undefined) => Object.keys(options ?? {}).length > 0;

/** Lets items be dragged out of a chart, and data be dropped on its plot area and its axes. */
export abstract class ChartDropManager extends ChartTouchManager {
  protected override isDndSupported(): boolean {
    return true;
  }

  protected override OnDndDragStart(event: ToolkitDragEvent): void {
    super.OnDndDragStart(event);
    const dragged = this.DragSource?.getDragObject();
    if (!dragged || event.getNativeEvent().defaultPrevented) return;
    // While a native drag runs, the browser sends no mousemove or mouseup, so a pan or marquee
    // begun by the same press has to end here.
    this.endDrag();
    // The browser doesn't tell that the pointer leaves the item.
    this.getSelectionHandler(dragged)?.processMouseOut(dragged);
    this.ProcessRolloverEvent(event, dragged, false);
  }

  /** A line or an area is a series. All other shapes are items. */
  override GetDragSourceType(_event: ToolkitDragEvent): string | undefined {
    const dragged = this.DragSource?.getDragObject();
    if (!isPlaced(dragged)) return undefined;
    const type = dragged.getGroupIndex() < 0 ? 'series' : 'items';
    // Both the kind and its options must fit: a shape with group index 2 is of type items, but a
    // drag.items without members still gives undefined.
    return hasMembers(this.chart.getOptions().dnd?.drag?.[type]) ? type : undefined;
  }

  /** Those that are selected go together, if it is one of them that is dragged. */
  override GetDragDataContexts(isCleaned = false): readonly object[] {
    const dragged = this.DragSource?.getDragObject();
    if (!isPlaced(dragged)) return [];
    // The state of the dragged shape decides: if it's unselected while two others are selected,
    // the result has one context, its own.
    const together = dragged.isSelected?.()
      ? this.chart
          .getObjects()
          .filter(isPlaced)
          .filter((peer) => peer.isSelected?.())
      : [dragged];
    return together.map((peer) => {
      const context = getDataContext(
        this.chart,
        peer.getSeriesIndex(),
        peer.getGroupIndex(),
        peer.getNestedDataItemIndex(),
      );
      return isCleaned ? ToolkitUtils.cleanDragDataContext(context) : context;
    });
  }

  override GetDropTargetType(event: ToolkitMouseEvent): DropTarget | undefined {
    const { drop } = this.chart.getOptions().dnd ?? {};
    const { x, y } = this.PointOf(event);
    return targets.find((target) => {
      if (!hasMembers(drop?.[target])) return false;
      if (target === 'plotArea') return this.chart.__getPlotAreaSpace().containsPoint(x, y);
      // The point is in stage coordinates, so the bounds are measured against the stage as well. A
      // missing axis or background counts as no hit.
      return this.#getBackground(target)?.getDimensions(this.getCtx().getStage()).containsPoint(x, y) ?? false;
    });
  }

  /** Where on the axes the drop would be. */
  override GetDropEventPayload(event: ToolkitMouseEvent): object {
    const { x, y } = this.PointOf(event);
    return this.chart.getValsAt(x, y);
  }

  protected override ShowDropEffect(event: ToolkitMouseEvent): void {
    this.ClearDropEffect();
    this._getDropObject(event)?.addClassName(ACTIVE);
  }

  protected override ShowRejectedDropEffect(event: ToolkitMouseEvent): void {
    this.ClearDropEffect();
    this._getDropObject(event)?.addClassName(INVALID);
  }

  protected override ClearDropEffect(): void {
    // The last target isn't stored, and the pointer may have gone from one part to another since,
    // so all four are cleared.
    for (const target of targets) {
      const background = this.#getBackground(target);
      background?.removeClassName(ACTIVE);
      background?.removeClassName(INVALID);
    }
  }

  /**
   * A part without drop options yields undefined, so a rejected drop over it isn't marked either.
   */
  _getDropObject(event: ToolkitMouseEvent): Shape | undefined {
    const target = this.GetDropTargetType(event);
    return target && this.#getBackground(target);
  }

  #getBackground(target: DropTarget): Shape | undefined {
    if (target === 'plotArea') return this.chart.getCache().getFromCache(plotAreaBackground);
    return this.chart[target]?.getCache().getFromCache(axisBackground);
  }
}
