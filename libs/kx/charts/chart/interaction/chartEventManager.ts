import type { Peer } from '../../../plx/component/contract.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { EventFactory } from '../../../plx/input/eventFactory.ts';
import type { ToolkitMouseEvent } from '../../../plx/input/mouseEvent.ts';
import { ChartDataItem } from '../data/chartDataItem.ts';
import { OTHER_ID } from '../data/shares.ts';
import { getHoverBehavior } from '../interactionOptions.ts';
import { getHoverBehaviorDelay } from '../style/sizes.ts';
import { ChartDropManager } from './chartDropManager.ts';
import { LateLabels } from './lateLabels.ts';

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

/** What the user does with a chart. */
export class ChartEventManager extends ChartDropManager {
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
}
