/*
 * Represents one slice of a pie, from its data to its shapes, selection, keyboard navigation and
 * animations. The data is read once in the constructor; the span comes from outside through
 * `setSpan`, then `preRender` builds the surfaces and `render` attaches them to the pie. A label
 * and its line have to be set between those two calls, since the first drops them and the second
 * adds whatever is there. Two numbers carry the animated state, the shown value and the explode
 * share: animations write them, and the shapes are adjusted to them afterwards.
 */
import { Animator } from '../../../plx/anim/animator.ts';
import { CustomAnimation } from '../../../plx/anim/customAnimation.ts';
import type { DataAnimationHandler } from '../../../plx/anim/dataAnimationHandler.ts';
import type { Playable } from '../../../plx/anim/playable.ts';
import type { Peer } from '../../../plx/component/contract.ts';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { ToolkitKeyboardEvent } from '../../../plx/input/keyboard/keyboardEvent.ts';
import type { TooltipContent } from '../../../plx/overlay/htmlTooltipManager.ts';
import { Displayable } from '../../../plx/scene/displayable.ts';
import { SelectionEffectUtils } from '../../../plx/shapes/selectionEffectUtils.ts';
import type { TextNode } from '../../../plx/text/textNode.ts';
import { Agent } from '../../../plx/util/agent.ts';
import { ResourceUtils } from '../../../plx/util/resourceUtils.ts';
import type { Chart } from '../chart.ts';
import type { ChartPeer } from '../contract.ts';
import type { ChartDataItem } from '../data/chartDataItem.ts';
import { isSelectable, isSelectionExploded, isSelectionHighlighted } from '../style/colors.ts';
import { getAnimOnDataChange } from '../style/sizes.ts';
import { textOf } from '../tooltips/tipRows.ts';
import { getDatatip, getDatatipText, getOtherSliceDatatip, getOtherSliceText } from '../tooltips/tooltips.ts';
import { Feeler, type FeelerPoints } from './labels/feeler.ts';
import { generateSlicePercentageString } from './labels/sliceTexts.ts';
import type { PieChart } from './pieChart.ts';
import { getExplodeOffset, isInSlice, type SliceSpan } from './pieGeometry.ts';
import { readOtherSlice, readSlice, type SliceData } from './sliceData.ts';
import { SliceSurfaces } from './sliceSurfaces.ts';

const { LEFT_ARROW, UP_ARROW, RIGHT_ARROW, DOWN_ARROW, SPACE } = ToolkitKeyboardEvent;

/** Moves a label as far as the frame allows without cutting it. */
function moveInside(label: TextNode, x: number, y: number, frame: Rectangle): void {
  const box = label.getDimensions();
  // The allowed range is widened so that it contains 0, which lets a label stay where it is even
  // if it already sticks out of the frame. With a frame from 0 to 100 and a box from 10 to 60, an
  // offset of 60 becomes 40, and one of -30 becomes -10.
  const limit = (offset: number, min: number, max: number) =>
    Math.max(Math.min(offset, Math.max(max, 0)), Math.min(min, 0));
  label.setTranslate(
    limit(x, frame.x - box.x, frame.x + frame.w - box.x - box.w),
    limit(y, frame.y - box.y, frame.y + frame.h - box.y - box.h),
  );
}

/** A slice of a pie. It represents a series, or combines all small series. */
export class PieSlice implements ChartPeer {
  readonly #chart: Chart;
  readonly #data: SliceData;
  #pie: PieChart;
  /**
   * In degrees. It's empty until `setSpan` is called, so that has to happen before `preRender`
   * draws the surfaces with it.
   */
  #span: SliceSpan = { start: 0, extent: 0 };
  /** Differs from the actual value while the slice grows or shrinks. */
  #shownValue: number;
  /**
   * Share of the pie's maximum explode distance. It can differ from the explode in the data while
   * the slice is selected or animated.
   */
  #explode: number;
  #surfaces: SliceSurfaces | undefined;
  #label: TextNode | undefined;
  #feeler: Feeler | undefined;
  /**
   * Kept so that a later selection change or `destroy` can stop it.
   */
  #explodeAnimation: Playable | undefined;
  #isSelected = false;
  #isFocusShown = false;

  /** Without `seriesIndex`, it's the slice that combines small series. */
  constructor(chart: Chart, pie: PieChart, seriesIndex?: number) {
    this.#chart = chart;
    this.#pie = pie;
    // The check is for undefined rather than for a falsy value, because 0 is the index of the
    // first series.
    this.#data = seriesIndex === undefined ? readOtherSlice(chart) : readSlice(chart, seriesIndex);
    this.#shownValue = this.#data.value;
    this.#explode = this.#data.explode;
  }

  getPieChart(): PieChart {
    return this.#pie;
  }

  getData(): SliceData {
    return this.#data;
  }

  getVal(): number {
    return this.#data.value;
  }

  getShownValue(): number {
    return this.#shownValue;
  }

  getSpan(): SliceSpan {
    return this.#span;
  }

  /**
   * Only stores the span. The shapes follow with the next `preRender` or `redraw`.
   */
  setSpan(span: SliceSpan): void {
    this.#span = span;
  }

  /** Creates the surfaces. The label and its line must be laid out again. */
  preRender(): void {
    this.#surfaces = new SliceSurfaces(this.#chart, this.#data, this.#pie.getGeometry(), this.#span);
    this.#label = undefined;
    this.#feeler = undefined;
  }

  render(): void {
    const surfaces = this.#surfaces;
    if (!surfaces) return;
    // The shapes are added from back to front, so the upper surface covers the sides. They share a
    // container with those of the other slices, while labels and lines are added to the pie
    // itself.
    for (const shape of surfaces.shapes) this.#pie.__getShapesContainer().addChild(shape);
    if (this.#feeler) this.#pie.addChild(this.#feeler);
    if (this.#label) this.#pie.addChild(this.#label);
    // The surfaces are drawn without any offset, so it's applied here. By now the label and its
    // line are set and can be adjusted along with them.
    this._explodeSlice();
    const isActive = this.isDrillable() || this.isSelectable();
    for (const node of this.getDisplayables()) {
      if (isActive) node.setCursor(SelectionEffectUtils.getSelectingCursor());
      // The label and its line are associated too, so an event on them leads to this slice just
      // like one on its surface.
      this.#chart.getEventManager()?.associate(node, this);
    }
    surfaces.top.setAriaRole('img');
    this._updateAriaLabel();
  }

  /** Called while the pie is animated. */
  redraw(): void {
    this.#surfaces?.draw(this.#pie.getGeometry(), this.#span);
    // The offset depends on the span, so it has to be calculated again once the span has changed.
    this._explodeSlice();
  }

  contains(x: number, y: number): boolean {
    return isInSlice(this.#pie.getGeometry(), this.#span, x, y);
  }

  getSliceLabel(): TextNode | undefined {
    return this.#label;
  }

  setSliceLabel(label: TextNode | undefined): void {
    this.#label = label;
  }

  /** Undefined for a label without a line to its slice. */
  setOutsideFeelerPoints(points: FeelerPoints | undefined): void {
    this.#feeler = points && new Feeler(this.#chart, points);
  }

  getLabelAndFeeler(): readonly Displayable[] {
    return [this.#label, this.#feeler].filter((node) => node !== undefined);
  }

  getTopSurface(): Displayable | undefined {
    return this.#surfaces?.top;
  }

  getDisplayables(): readonly Displayable[] {
    const { top, sides = [] } = this.#surfaces ?? {};
    return [...(top ? [top] : []), ...sides, ...this.getLabelAndFeeler()];
  }

  getSeriesIndex(): number {
    return this.#data.seriesIndex;
  }

  /**
   * Matches the group 0 from which `readSlice` takes the value, the color and the other data of
   * the slice.
   */
  getGroupIndex(): number {
    return 0;
  }

  getNestedDataItemIndex(): number {
    return -1;
  }

  getId(): ChartDataItem {
    return this.#data.id;
  }

  getDataItemId() {
    return this.#data.id.id;
  }

  getSeries() {
    return this.#data.id.series;
  }

  getGroup() {
    return this.#data.id.group;
  }

  getCategories(): readonly string[] {
    return this.#data.categories;
  }

  isDrillable(): boolean {
    return this.#data.isDrillable;
  }

  isNavigable(): boolean {
    return true;
  }

  isSelectable(): boolean {
    return isSelectable(this.#chart);
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  /** The first click of a double-click that drills a slice must not select it. */
  isDoubleClickable(): boolean {
    return this.isDrillable();
  }

  setSelected(isSelected: boolean, isInitial = false): void {
    this.#isSelected = isSelected;
    const top = this.#surfaces?.top;
    // The state is already recorded at this point, so `isSelected` is right even for a slice
    // without surfaces. Only the visible effects are skipped.
    if (!top) return;
    if (isSelected) this.#pie.bringToFrontOfSelection(this);
    else this.#pie.pushToBackOfSelection(this);
    if (isSelectionHighlighted(this.#chart)) top.setSelected(isSelected);
    // Deselecting returns to the explode of the data, not to 0: a slice with 0.3 moves out to 1
    // when selected and back to 0.3 afterwards. Highlighting and exploding are independent, so a
    // chart can use both.
    if (isSelectionExploded(this.#chart)) this.#explodeTo(isSelected ? 1 : this.#data.explode, isInitial);
    // The label names the selection state, so it would be outdated without this call.
    this._updateAriaLabel();
  }

  showHoverEffect(): void {
    this.#surfaces?.top.showHoverEffect();
  }

  hideHoverEffect(): void {
    this.#surfaces?.top.hideHoverEffect();
  }

  getDatatip(): TooltipContent | undefined {
    const { seriesIndex, value } = this.#data;
    // A negative index marks the slice that combines small series. It has no single series to look
    // up, so its tooltip is built from the combined value.
    return seriesIndex < 0 ? getOtherSliceDatatip(this.#chart, value) : getDatatip(this.#chart, seriesIndex, 0);
  }

  getDatatipColor(): string {
    return this.#data.color;
  }

  /** The arrow keys move around the pie. */
  getNextNavigable(event: BaseEvent): Peer | undefined {
    if (!(event instanceof ToolkitKeyboardEvent)) return this;
    const { keyCode, ctrlKey } = event;
    if (keyCode === SPACE && ctrlKey) return this;
    const isRightToLeft = Agent.isRightToLeft(this.#chart.getCtx());
    // Only up and down swap with the reading direction. Right leads to the neighbor at 1 and left
    // to the one at -1 in both cases.
    const [forwards, backwards] = isRightToLeft ? [UP_ARROW, DOWN_ARROW] : [DOWN_ARROW, UP_ARROW];
    if (keyCode === RIGHT_ARROW || keyCode === forwards) return this.#pie.getNeighbour(this, 1);
    if (keyCode === LEFT_ARROW || keyCode === backwards) return this.#pie.getNeighbour(this, -1);
    return undefined;
  }

  getKeyboardBoundingBox(space?: Displayable): Rectangle {
    // Before the surfaces exist, the result is an empty rectangle rather than undefined, so
    // callers needn't check for it.
    return this.#surfaces?.top.getDimensions(space) ?? new Rectangle();
  }

  getTargetElem(): Element | undefined {
    return this.#surfaces?.top.getElem();
  }

  showKeyboardFocusEffect(): void {
    this.#isFocusShown = true;
    this.showHoverEffect();
  }

  hideKeyboardFocusEffect(): void {
    this.#isFocusShown = false;
    this.hideHoverEffect();
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isFocusShown;
  }

  getAriaLabel(): string {
    const [chart, { seriesIndex, value }] = [this.#chart, this.#data];
    const { translations } = chart.getOptions();
    const text = seriesIndex < 0 ? getOtherSliceText(chart, value) : getDatatipText(chart, seriesIndex, 0);
    const share = ResourceUtils.format(textOf(chart, 'labelAndValue'), [
      textOf(chart, 'labelPercentage'),
      generateSlicePercentageString(this),
    ]);
    // A state that doesn't apply yields false, and one without a translation yields undefined. The
    // filter below removes both, so only real texts get into the label.
    const states = [
      this.isSelectable() && (this.#isSelected ? translations?.stateSelected : translations?.stateUnselected),
      this.isDrillable() && translations?.stateDrillable,
    ].filter((state) => typeof state === 'string');
    // Empty parts are dropped before joining, so a missing text leaves no stray separator in front
    // of the share.
    return Displayable.generateAriaLabel([text, share].filter(Boolean).join('; '), states);
  }

  getExplode(): number {
    return this.#explode;
  }

  /**
   * Moves the shapes at once, unlike `SetAnimParams`. This suits the explode animation, which uses
   * it as its setter: the other slices keep their places, so no redraw of the pie is needed.
   */
  setExplode(explode: number): void {
    this.#explode = explode;
    this._explodeSlice();
  }

  /**
   * The order, value before explode, is shared with `SetAnimParams` and `getDeletedAnimParams`.
   * Animations combine these arrays by position, so the three have to change together.
   */
  GetAnimParams(): number[] {
    return [this.#shownValue, this.#explode];
  }

  /** Takes effect with the next `redraw`, because all other slices have to make room. */
  SetAnimParams([value = 0, explode = 0]: readonly number[]): void {
    this.#shownValue = value;
    this.#explode = explode;
  }

  /**
   * State of a slice that isn't there yet or no longer: its value is 0, but its explode stays, so
   * that only its size changes. It's the start of an insertion and the end of a deletion.
   */
  getDeletedAnimParams(): readonly number[] {
    return [0, this.#explode];
  }

  animateInsert(handler: DataAnimationHandler): void {
    this.#animateFrom(handler, this.getDeletedAnimParams());
  }

  animateUpdate(handler: DataAnimationHandler, old: Peer): void {
    if (!(old instanceof PieSlice)) return;
    // These are the values the old slice shows at the moment, not its final ones. If it was still
    // growing, the new slice continues from there without a jump.
    const from = old.GetAnimParams();
    if (this.GetAnimParams().some((value, index) => value !== from[index])) this.#animateFrom(handler, from);
  }

  /** Lets the slice shrink among the slices of the new pie. */
  animateDelete(handler: DataAnimationHandler): void {
    const next = this.#pie.getSuccessor();
    // This has to run while `#pie` is still the old pie, because that one knows which slice came
    // before. Without a successor, or if it doesn't adopt the slice, there's no animation and the
    // slice stays with its old pie.
    if (!next?.adoptSlice(this, this.#pie.getSliceBefore(this))) return;
    // From here on, geometry, explode distance and animation duration come from the new pie.
    this.#pie = next;
    // The label and its line were added to the old pie. Forgetting them keeps `_explodeSlice` from
    // moving them while the slice shrinks.
    this.#label = undefined;
    this.#feeler = undefined;
    for (const shape of this.#surfaces?.shapes ?? []) next.__getShapesContainer().addChild(shape);
    const animation = this.#animateTo(this.getDeletedAnimParams());
    // The new pie holds the slice only for the duration of the animation and removes it when its
    // value has reached 0.
    animation.setOnEnd(() => next._removeDeletedSlice(this));
    handler.add(animation);
  }

  destroy(): void {
    // A running animation would go on moving shapes that are destroyed below.
    this.#explodeAnimation?.stop();
    for (const shape of this.#surfaces?.shapes ?? []) {
      shape.removeFromParent();
      shape.destroy();
    }
  }

  /** Moves the slice outwards. Its label follows, unless a line connects them. */
  protected _explodeSlice(): void {
    const surfaces = this.#surfaces;
    if (!surfaces) return;
    const { depth } = this.#pie.getGeometry();
    // With an explode of 0.5 and a maximum distance of 20, the slice moves by 10.
    const distance = this.#explode * this.#pie.__calcMaxExplodeDistance();
    const { x, y } = getExplodeOffset(this.#span, distance, depth > 0);
    for (const shape of surfaces.shapes) shape.setTranslate(x, y);
    // With a line, only the end at the slice moves and the label keeps its place. Without one, the
    // label moves with the slice as far as the frame permits.
    if (this.#feeler) this.#feeler.moveStart(x, y);
    else if (this.#label) moveInside(this.#label, x, y, this.#pie.__getFrame());
  }

  protected _updateAriaLabel(): void {
    // If labels can be deferred, the slice gets its label when it's focused.
    if (!Agent.deferAriaCreation()) this.#surfaces?.top.setAriaProperty('label', this.getAriaLabel());
  }

  #explodeTo(explode: number, isInitial: boolean): void {
    // Two animations at once would both write the explode share, so the previous one has to end
    // first. The new one starts from wherever the slice is by then.
    this.#explodeAnimation?.stop();
    if (isInitial || getAnimOnDataChange(this.#chart) === 'none') {
      this.setExplode(explode);
      return;
    }
    const animation = new CustomAnimation(this.#chart.getCtx(), undefined, this.#pie.getAnimDuration() / 2);
    animation.getAnimator().addProp(Animator.TYPE_NUMBER, this, this.getExplode, this.setExplode, explode);
    this.#explodeAnimation = animation;
    animation.play(true);
  }

  /**
   * Puts the slice into its starting state immediately and adds the way back to its present state
   * to the handler.
   */
  #animateFrom(handler: DataAnimationHandler, from: readonly number[]): void {
    // The target must be read before the next line overwrites it. For a value that rises from 20
    // to 30, this keeps 30 while the slice is set back to 20.
    const to = this.GetAnimParams();
    this.SetAnimParams(from);
    handler.add(this.#animateTo(to));
  }

  #animateTo(to: readonly number[]): CustomAnimation {
    const animation = new CustomAnimation(this.#chart.getCtx(), undefined, this.#pie.getAnimDuration());
    animation.getAnimator().addProp(Animator.TYPE_NUMBER_ARRAY, this, this.GetAnimParams, this.SetAnimParams, [...to]);
    return animation;
  }
}
