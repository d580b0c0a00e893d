import type { Peer } from '../../../plx/component/contract.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { EventFactory } from '../../../plx/input/eventFactory.ts';
import type { ToolkitDragEvent, ToolkitMouseEvent } from '../../../plx/input/pointer/mouseEvent.ts';
import { ToolkitUtils } from '../../../plx/scene/toolkitUtils.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import { axisBackground } from '../../axis/axisRenderer.ts';
import { plotAreaBackground } from '../cacheKeys.ts';
import type { ChartPeer } from '../contract.ts';
import { ChartDataItem } from '../data/chartDataItem.ts';
import { OTHER_ID } from '../data/shares.ts';
import { getHoverBehavior } from '../interactionOptions.ts';
import { getDataContext } from '../style/contexts.ts';
import { getHoverBehaviorDelay } from '../style/sizes.ts';
import { ChartTouchManager } from './chartTouchManager.ts';
import { LateLabels } from './lateLabels.ts';

type Placed = Pick<ChartPeer, 'getSeriesIndex' | 'getGroupIndex' | 'getNestedDataItemIndex'>;

const ACTIVE = 'kx-active-drop';
const INVALID = 'kx-invalid-drop';
const axisNames = ['xAxis', 'yAxis', 'y2Axis'] as const;
const targets = ['plotArea', ...axisNames] as const;
type DropTarget = (typeof targets)[number];

const isPlaced = (peer: Peer | undefined): peer is Peer & Placed =>
  peer !== undefined && 'getSeriesIndex' in peer && 'getGroupIndex' in peer && 'getNestedDataItemIndex' in peer;
const hasMembers = (options: object | undefined) => Object.keys(options ?? {}).length > 0;

interface Drillable extends Peer {
  isDrillable(): boolean;
  getId(): ChartDataItem;
  getGroupIndex(): number;
}

const isDrillable = (peer: Peer): peer is Drillable =>
  'isDrillable' in peer &&
  typeof peer.isDrillable === 'function' &&
  peer.isDrillable() === true &&
  'getGroupIndex' in peer &&
  peer.getId?.() instanceof ChartDataItem;

/** What the user does with a chart. Items can be dragged out of it, and data be dropped on its plot area and its axes. */
export class ChartEventManager extends ChartTouchManager {
  readonly labels = new LateLabels();
  #isFocusComing = false;

  hideHoverFeedback(): void {
    this.hideTooltip();
    this.dataCursor?.processEnd(true);
  }

  /** Before the items go, with the whole picture or without the rest of it. */
  forgetItems(): void {
    this.hideHoverFeedback();
    this.labels.clear();
  }

  override destroy(): void {
    this.labels.clear();
    super.destroy();
  }

  /** Before the picture goes that the buttons belong to. A gesture goes on in the next one. */
  forgetPicture(): void {
    this.forgetItems();
    this.setDataCursorHandler(undefined);
    this.forgetButtons();
  }

  /** Tells that the user wants to see what is behind an item, a series, or a slice that stands for several. */
  processDrillEvent(peer: Peer | undefined): void {
    if (!peer || !isDrillable(peer)) return;
    const { id, series, group } = peer.getId();
    // The groups of slices may have no name.
    const isSeries = peer.getGroupIndex() < 0;
    const subType = series === OTHER_ID ? 'multiSeries' : isSeries ? 'series' : 'item';
    this.FireEvent(EventFactory.newChartDrillEvent(isSeries ? series : (id ?? peer.getId()), series, group, subType));
  }

  /** The legend, the axes and the scrollbars take clicks themselves: one there leaves the selection as it is. */
  protected override OnClick(event: ToolkitMouseEvent): void {
    if (this.takeDragClick()) return;
    const { target } = event;
    const { legend, xAxis, yAxis, y2Axis, overview, xScrollbar, yScrollbar } = this.chart;
    const parts = [legend, xAxis, yAxis, y2Axis, overview, xScrollbar, yScrollbar];
    const isInPart = parts.some((part) => part && target?.isDescendantOf(part));
    // What the legend hides, it redraws, and the chart with it.
    if (!isInPart && target?.isDescendantOf(this.chart)) super.OnClick(event);
  }

  protected override PreOnMouseOut(event: ToolkitMouseEvent): void {
    super.PreOnMouseOut(event);
    if (event.relatedTarget?.isDescendantOf(this.chart)) return;
    this.dataCursor?.processEnd();
    if (!this.isByTouch) this.setDragButtonsVisible(false);
  }

  protected override IsTapShown(): boolean {
    return this.dataCursor !== undefined || super.IsTapShown();
  }

  /** The data cursor has a tip of its own, but it only follows pointers. */
  override getTooltipsEnabled(peer?: Peer): boolean {
    const isItem = peer !== undefined && 'getSeriesIndex' in peer;
    const isByCursor = this.dataCursor !== undefined && isItem && !this.#isFocusComing;
    return !isByCursor && super.getTooltipsEnabled(peer);
  }

  override ShowFocusEffect(event: BaseEvent, peer: Peer): void {
    this.dataCursor?.processEnd();
    this.#isFocusComing = true;
    super.ShowFocusEffect(event, peer);
    this.#isFocusComing = false;
  }

  protected override OnDblClickInternal(event: ToolkitMouseEvent): void {
    this.processDrillEvent(this.GetLogicalObject(event.target));
  }

  override ProcessRolloverEvent(_event: BaseEvent, peer: Peer, isOver: boolean): void {
    const chart = this.chart;
    if (getHoverBehavior(chart) !== 'dim') return;
    const categories = isOver ? [...(peer.getCategories?.() ?? [])] : [];
    chart.getOptions().highlightedCategories = categories;
    const event = EventFactory.newCategoryHighlightEvent(categories, isOver);
    this.RolloverHandler.processEvent(event, () => chart.getObjects(), {
      firstDelay: getHoverBehaviorDelay(chart),
      isAnyMatch: chart.getOptions().highlightMatch === 'any',
    });
  }

  protected override isDndSupported(): boolean {
    return true;
  }

  protected override OnDndDragStart(event: ToolkitDragEvent): void {
    super.OnDndDragStart(event);
    const dragged = this.DragSource?.getDragObject();
    if (!dragged || event.getNativeEvent().defaultPrevented) return;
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
    return hasMembers(this.chart.getOptions().dnd?.drag?.[type]) ? type : undefined;
  }

  /** Those that are selected go together, if it is one of them that is dragged. */
  override GetDragDataContexts(isCleaned = false): readonly object[] {
    const dragged = this.DragSource?.getDragObject();
    if (!isPlaced(dragged)) return [];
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
    for (const target of targets) {
      const background = this.#getBackground(target);
      background?.removeClassName(ACTIVE);
      background?.removeClassName(INVALID);
    }
  }

  _getDropObject(event: ToolkitMouseEvent): Shape | undefined {
    const target = this.GetDropTargetType(event);
    return target && this.#getBackground(target);
  }

  #getBackground(target: DropTarget): Shape | undefined {
    if (target === 'plotArea') return this.chart.getCache().getFromCache(plotAreaBackground);
    return this.chart[target]?.getCache().getFromCache(axisBackground);
  }
}
