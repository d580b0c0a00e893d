/*
 * Ties the shapes drawn for a data item, a nested item or a whole series to its place in the data,
 * so that hovering, selection, tooltips, drilling, keyboard navigation and screen readers can ask
 * one object. The indices are fixed at construction, and ids, texts, colors and drill state are
 * looked up in the chart with them on each call. Only the selection, the keyboard focus and the
 * record of a written label change later. The static method builds a peer for a single shape and
 * also registers it, which the constructor alone doesn't do.
 */
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { ToolkitKeyboardEvent } from '../../../plx/input/keyboard/keyboardEvent.ts';
import type { TooltipContent } from '../../../plx/overlay/htmlTooltipManager.ts';
import { Displayable } from '../../../plx/scene/displayable.ts';
import { SelectionEffectUtils } from '../../../plx/shapes/selectionEffectUtils.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { Chart } from '../chart.ts';
import type { ChartPeer, PlotPoint } from '../contract.ts';
import { ChartDataItem } from '../data/chartDataItem.ts';
import { getDataItemId, getGroup, getNestedDataItemId, getSeries, getSeriesLabel, isNested } from '../data/items.ts';
import { getCategories, isDataItemDrillable, isSeriesDrillable } from '../data/series.ts';
import { type ItemShape, isItemShape } from '../shapes/itemShape.ts';
import { ChartLineArea } from '../shapes/lineArea.ts';
import { getColor, isSelectable } from '../style/colors.ts';
import { getDatatip, getDatatipText } from '../tooltips/tooltips.ts';
import { findNextNavigable } from './nextNavigable.ts';

/**
 * Folds undefined and negative indices into -1, so that the methods need only compare with 0. A
 * peer made without a group gets -1 and stands for the series, while group 0 stays 0 and is an
 * item.
 */
const toIndex = (index: number | undefined) => (index === undefined || index < 0 ? -1 : index);

/** Represents an item, a part of one, or a whole series if no group is given. */
export class ChartObjPeer implements ChartPeer {
  readonly #chart: Chart;
  readonly #displayables: readonly Displayable[];
  readonly #series: number;
  readonly #group: number;
  readonly #item: number;
  readonly #dataPos: PlotPoint | undefined;
  #isSelected = false;
  #isFocusShown = false;
  /**
   * Set once a label has been written. Until then, a change of selection leaves the label alone,
   * so that selecting many items doesn't write labels that were put off.
   */
  #hasLabel = false;

  constructor(
    chart: Chart,
    displayables: readonly Displayable[],
    series: number,
    group?: number,
    item?: number,
    dataPos?: PlotPoint,
  ) {
    this.#chart = chart;
    this.#displayables = displayables;
    this.#series = toIndex(series);
    this.#group = toIndex(group);
    this.#item = toIndex(item);
    this.#dataPos = dataPos;
    // Has to follow the assignments above, because the check reads the chart and the indices from
    // the fields.
    const cursor = this.isDrillable() ? SelectionEffectUtils.getSelectingCursor() : undefined;
    for (const node of displayables) {
      if (cursor) node.setCursor(cursor);
      // Lines and areas aren't images of a single item. If labels are written in advance, the role is set with the
      // label.
      if (Agent.deferAriaCreation() && !(node instanceof ChartLineArea)) node.setAriaRole('img');
    }
  }

  /** Registers a shape with the chart, together with the item or series that it represents. */
  static associate(
    shape: Displayable | undefined,
    chart: Chart,
    series: number,
    group?: number,
    item?: number,
    dataPos?: PlotPoint,
  ): void {
    if (!shape) return;
    const peer = new ChartObjPeer(chart, [shape], series, group, item, dataPos);
    chart.registerObject(peer);
    // Without an event manager, the peer is known to the chart alone. The label queue calls
    // updateAriaLabel after its delay, or ignores the peer if labels are created on demand.
    chart.getEventManager()?.associate(shape, peer);
    chart.getEventManager()?.labels.add(peer);
  }

  getChart(): Chart {
    return this.#chart;
  }

  getDataPosition(): PlotPoint | undefined {
    return this.#dataPos;
  }

  getSeriesIndex(): number {
    return this.#series;
  }

  getGroupIndex(): number {
    return this.#group;
  }

  getNestedDataItemIndex(): number {
    return this.#item;
  }

  getSeries() {
    return getSeries(this.#chart, this.#series);
  }

  getGroup() {
    return this.#group < 0 ? undefined : getGroup(this.#chart, this.#group);
  }

  getDataItemId() {
    if (isNested(this.#item)) return getNestedDataItemId(this.#chart, this.#series, this.#group, this.#item);
    return getDataItemId(this.#chart, this.#series, this.#group);
  }

  getId(): ChartDataItem {
    return new ChartDataItem(this.getDataItemId(), this.getSeries(), this.getGroup());
  }

  getCategories(): readonly string[] {
    return getCategories(this.#chart, this.#series, this.#group, this.#item);
  }

  getDisplayables(): readonly Displayable[] {
    return this.#displayables;
  }

  isDrillable(): boolean {
    // Without a group, the series itself decides. Otherwise the item does, including a nested one.
    return this.#group < 0
      ? isSeriesDrillable(this.#chart, this.#series)
      : isDataItemDrillable(this.#chart, this.#series, this.#group, this.#item);
  }

  isNavigable(): boolean {
    return this.#group >= 0;
  }

  isSelectable(): boolean {
    return this.#group >= 0 && isSelectable(this.#chart, this.#series, this.#group);
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(isSelected: boolean): void {
    // The flag must change before the label is written, because the label takes its selected or
    // unselected state from it. Displayables that aren't item shapes get no selection effect, but
    // their label is still updated.
    this.#isSelected = isSelected;
    for (const shape of this.#getShapes()) shape.setSelected(isSelected);
    if (this.#hasLabel) this.updateAriaLabel();
  }

  /** The first click of a double-click that drills an item must not select it. */
  isDoubleClickable(): boolean {
    return this.isDrillable();
  }

  showHoverEffect(): void {
    for (const shape of this.#getShapes()) shape.showHoverEffect();
  }

  hideHoverEffect(): void {
    for (const shape of this.#getShapes()) shape.hideHoverEffect();
  }

  getDatatip(): TooltipContent | undefined {
    return getDatatip(this.#chart, this.#series, this.#group, this.#item);
  }

  getDatatipColor(): string | undefined {
    return getColor(this.#chart, this.#series, this.#group, this.#item);
  }

  getNextNavigable(event: BaseEvent): ChartPeer {
    // A click moves to the item itself, and so does the space bar, which adds it to the selection.
    const isArrow = event instanceof ToolkitKeyboardEvent && event.keyCode !== ToolkitKeyboardEvent.SPACE;
    if (!isArrow) return this;
    return findNextNavigable(this.#chart, this, event, Agent.isRightToLeft(this.#chart.getCtx()));
  }

  getKeyboardBoundingBox(space: Displayable | undefined = this.#chart.getPlotArea()): Rectangle {
    // The first displayable stands for the whole peer. Without one, the result is an empty
    // rectangle instead of undefined, so callers can use it unchecked.
    return this.#displayables[0]?.getDimensions(space) ?? new Rectangle();
  }

  getTargetElem(): Element | undefined {
    return this.#displayables[0]?.getElem();
  }

  showKeyboardFocusEffect(): void {
    this.#isFocusShown = true;
    // Focus borrows the hover effect of the shapes. The flag is what tells a focused item from one
    // that is merely hovered.
    this.showHoverEffect();
  }

  hideKeyboardFocusEffect(): void {
    this.#isFocusShown = false;
    this.hideHoverEffect();
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isFocusShown;
  }

  getAriaLabel(): string | undefined {
    const { stateSelected, stateUnselected, stateDrillable } = this.#chart.getOptions().translations ?? {};
    const states = [
      this.isSelectable() ? (this.#isSelected ? stateSelected : stateUnselected) : undefined,
      this.isDrillable() ? stateDrillable : undefined,
    ].filter((state) => state !== undefined);
    const text = getDatatipText(this.#chart, this.#series, this.#group, this.#item);
    // A whole series without a tooltip text is still worth announcing if it has a state. Since
    // only items are selectable here, that state can only be the drillable one. The series label
    // then takes the place of the text.
    const isNamedBySeries = text === undefined && this.#group < 0 && states.length > 0;
    return Displayable.generateAriaLabel(isNamedBySeries ? getSeriesLabel(this.#chart, this.#series) : text, states);
  }

  updateAriaLabel(): void {
    this.#hasLabel = true;
    const label = this.getAriaLabel();
    for (const node of this.#displayables) {
      // An empty label removes both the role and the property, so that no unnamed image is left
      // for screen readers. This also undoes a role set in the constructor.
      node.setAriaRole(label ? 'img' : undefined);
      node.setAriaProperty('label', label || undefined);
    }
  }

  #getShapes(): readonly ItemShape[] {
    return this.#displayables.filter((node) => isItemShape(node));
  }
}
