/*
 * Turns the series of a chart into slices, lays them out around a circle, draws them with their
 * labels, and animates them when the pie appears or replaces another. The constructor fixes the
 * geometry and creates the slices; `render` then assigns their spans, drops the ones that are too
 * thin, and draws the rest. Animations change the geometry and the values shown by the slices, and
 * each step lays out and redraws everything from that state. `#slices` is the full list that
 * determines the angles, whereas `#drawnSlices` is what labels, neighbours and selection work
 * with.
 */
import { Animator } from '../../../plx/anim/animator.ts';
import { CustomAnimation } from '../../../plx/anim/customAnimation.ts';
import { DataAnimationHandler } from '../../../plx/anim/dataAnimationHandler.ts';
import { AnimFadeIn } from '../../../plx/anim/fades.ts';
import { ParallelPlayable } from '../../../plx/anim/parallelPlayable.ts';
import type { Playable } from '../../../plx/anim/playable.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import type { TextNode } from '../../../plx/text/textNode.ts';
import { Agent } from '../../../plx/util/agent.ts';
import { hasLargeSeriesCount } from '../cacheKeys.ts';
import type { Chart } from '../chart.ts';
import { ChartDataItem } from '../data/chartDataItem.ts';
import { getItemRecord, getSeriesIndices } from '../data/items.ts';
import { getInitialSelection } from '../data/selection.ts';
import { getHiddenCategories, getHighlightedCategories, isDataItemRendered } from '../data/series.ts';
import {
  getOtherSliceId,
  getOtherSliceIds,
  getOtherVal,
  getRenderedSeriesIndices,
  isOtherSliceSelected,
  matchesSlice,
  OTHER_ID,
} from '../data/shares.ts';
import type { PiePart } from '../parts.ts';
import { getStyleDefaults } from '../style/levels.ts';
import { getAnimDur } from '../style/sizes.ts';
import { _layoutInsideLabels } from './labels/insideLabels.ts';
import { _layoutOutsideLabelsAndFeelers } from './labels/outsideLabels.ts';
import { createPieCenter } from './labels/pieCenter.ts';
import {
  _orderSlicesForRendering,
  coverThinSlices,
  findThinSlices,
  getPieGeometry,
  getSpans,
  type PieGeometry,
} from './pieGeometry.ts';
import { PieSlice } from './pieSlice.ts';

/** Maximum distance that a slice can be moved out, relative to the radius. */
const MAX_EXPLODE = 0.12;

/** The plot area of a pie or a ring. It has a slice for each series, and one that combines all small series. */
export class PieChart extends Container implements PiePart {
  readonly #chart: Chart;
  readonly #frame: Rectangle;
  readonly #shapesContainer: Container;
  #geometry: PieGeometry;
  /** Includes slices that are too thin to be drawn, and deleted ones that are still shrinking. */
  #slices: PieSlice[];
  /**
   * Same order as `#slices`. After `render` it's a separate array, so slices adopted for an
   * animation don't show up in it.
   */
  #drawnSlices: readonly PieSlice[];
  /**
   * Holds slices rather than indices, because indices shift when a deleted slice is inserted.
   * Empty until `render` has measured the spans.
   */
  #thinSlices: ReadonlySet<PieSlice> = new Set();
  #centerLabel: TextNode | undefined;
  #successor: PieChart | undefined;
  /** Part of the circle that isn't covered yet while the first slices grow. */
  #freeValue = 0;

  constructor(chart: Chart, frame: Rectangle) {
    super(chart.getCtx());
    this.#chart = chart;
    this.#frame = frame.clone();
    this.#shapesContainer = new Container(chart.getCtx());
    // A single series with its label outside is enough to make the whole pie smaller. Automatic
    // placement reserves the room too.
    const hasLabelsOutside =
      !['center', 'none'].includes(this.getLabelPos()) ||
      getSeriesIndices(chart).some((series) => getItemRecord(chart, series, 0)?.labelPosition === 'outsideSlice');
    this.#geometry = getPieGeometry(frame, {
      isSolid: this.is3D(),
      hasLabelsOutside,
      innerRadius: getStyleDefaults(chart).pieInnerRadius ?? 0,
    });
    this.#slices = this.#createSlices();
    this.#drawnSlices = this.#slices;
    chart.pieChart = this;
  }

  render(): void {
    this.addChild(this.#shapesContainer);
    // Assigns the spans that are read in the next line.
    this.#layoutSlices();
    // These spans are kept from before thin slices are covered. Covered spans would count the thin
    // extents twice, and the running sum that sorts slices into right and left would be wrong.
    const spans = this.#slices.map((slice) => slice.getSpan());
    if (this.#chart.getOptionsCache().getFromCache(hasLargeSeriesCount)) {
      const thin = findThinSlices(spans, this.#geometry.radiusX);
      this.#thinSlices = new Set(this.#slices.filter((_, index) => thin.has(index)));
      // Lays out again now that the thin slices are known, so that the drawn ones extend over
      // them.
      this.#layoutSlices();
    }
    this.#drawnSlices = this.#slices.filter((slice) => !this.#thinSlices.has(slice));
    for (const slice of this.#drawnSlices) slice.preRender();
    createPieCenter(this);
    _layoutInsideLabels(this, true);
    _layoutOutsideLabelsAndFeelers(this);
    // Flat slices are drawn in reading order.
    const order = this.#geometry.depth > 0 ? _orderSlicesForRendering(spans) : spans.keys();
    for (const index of order) this.#slices[index]?.render();
    this.setInitialSelection();
    const highlighted = getHighlightedCategories(this.#chart);
    if (highlighted.length > 0) this.#chart.highlight(highlighted);
  }

  override destroy(): void {
    super.destroy();
    for (const slice of this.#slices) slice.destroy();
  }

  getChart(): Chart {
    return this.#chart;
  }

  getGeometry(): PieGeometry {
    return this.#geometry;
  }

  is3D(): boolean {
    return getStyleDefaults(this.#chart).threeDEffect === 'on';
  }

  /** Returns "center", "none", "outsideSlice", or any other value for automatic placement. */
  getLabelPos(): string {
    return getStyleDefaults(this.#chart).dataLabelPosition ?? 'auto';
  }

  getSeriesLabelPos(series: number): string {
    return getItemRecord(this.#chart, series, 0)?.labelPosition ?? this.getLabelPos();
  }

  /** Returns the sum of the visible slices, which fill the circle. */
  getTotalValue(): number {
    // Includes slices that are too thin to be drawn, so leaving them out doesn't change the total.
    return this.#slices.reduce((sum, slice) => sum + slice.getVal(), 0);
  }

  getAnimDuration(): number {
    return getAnimDur(this.#chart);
  }

  getCenterLabel(): TextNode | undefined {
    return this.#centerLabel;
  }

  setCenterLabel(label: TextNode): void {
    this.#centerLabel = label;
  }

  getSliceDisplayable(series: number): Displayable | undefined {
    return this.#slices.find((slice) => slice.getSeriesIndex() === series)?.getTopSurface();
  }

  __getSlices(): readonly PieSlice[] {
    return this.#drawnSlices;
  }

  __getShapesContainer(): Container {
    return this.#shapesContainer;
  }

  __getFrame(): Rectangle {
    return this.#frame;
  }

  __calcMaxExplodeDistance(): number {
    const { w, h } = this.#frame;
    const { radiusX } = this.#geometry;
    // Limits the distance to the margin between the pie and its frame. In a frame of 400 by 300, a
    // radius of 114 allows 13.68 px, but a radius of 135 only 15 px instead of 16.2.
    return Math.max(0, Math.min(MAX_EXPLODE * radiusX, Math.min(w, h) / 2 - radiusX));
  }

  /** Returns the next or previous slice. The first one follows the last. */
  getNeighbour(slice: PieSlice, step: 1 | -1): PieSlice | undefined {
    // Before the first slice the index is -1, which `at` resolves to the last one; after the last
    // slice the remainder is 0. The slice must be a drawn one.
    return this.#drawnSlices.at((this.#drawnSlices.indexOf(slice) + step) % this.#drawnSlices.length);
  }

  /** Slices that aren't displayed stay selected. The combined slice of small series is selected if all of them are. */
  setInitialSelection(): void {
    const chart = this.#chart;
    const selection = getInitialSelection(chart);
    const isOtherSelected = isOtherSliceSelected(chart, selection);
    const others = isOtherSelected ? getOtherSliceIds(chart) : [];
    // Entries that the combined slice stands for are dropped here, and replaced by its single ID
    // below.
    const ids = selection
      .filter((entry) => !others.some((id) => matchesSlice(entry, id)))
      .map((entry) => {
        const slice = this.#slices.find((one) => matchesSlice(entry, one.getId()));
        // An entry without a slice gets an item of its own, which keeps it selected.
        return slice?.getId() ?? new ChartDataItem(entry.id, entry.series, entry.group);
      });
    if (isOtherSelected) ids.push(getOtherSliceId(chart));
    chart.getSelectionHandler()?.processInitialSelections(ids, this.#drawnSlices);
  }

  /** Selected slices are on top of the others, which would cover their frames. */
  bringToFrontOfSelection(slice: PieSlice): void {
    const top = slice.getTopSurface();
    if (top) this.#shapesContainer.addChild(top);
  }

  pushToBackOfSelection(slice: PieSlice): void {
    const top = slice.getTopSurface();
    const selectedCount = this.#drawnSlices.filter((one) => one.isSelected()).length;
    // The slice must already be deselected, or it would count itself and end up too low. With 5
    // children and 2 slices still selected the index is 2, right below those two.
    const index = this.#shapesContainer.getNumChildren() - 1 - selectedCount;
    if (top && index >= 0) this.#shapesContainer.addChildAt(top, index);
  }

  /** Returns an animation in which the slices grow until they fill the circle. */
  getDisplayAnim(): Playable {
    const handler = new DataAnimationHandler(this.getCtx(), this, this.getAnimDuration());
    // The parameters are read before the animation changes them, because they describe the
    // finished pie.
    const [total, params] = [this.getTotalValue(), this._getAnimParams()];
    for (const slice of this.#slices) slice.animateInsert(handler);
    // Starts with the whole circle free. If the slices show 40 of 80 while 40 is still free, they
    // cover 180 degrees.
    handler.add(this.#animateFrom([...params.slice(0, -1), total]));
    return this.#finishAnimation(handler);
  }

  animateUpdate(handler: DataAnimationHandler, old: PiePart): void {
    // Only a pie can turn into a pie; for another kind of part, no animation is added.
    if (!(old instanceof PieChart)) return;
    // Linked first, so that the new pie can be reached from the old one while the animations are
    // constructed.
    old.#successor = this;
    const pieHandler = new DataAnimationHandler(this.getCtx(), this, this.getAnimDuration());
    // Passes a copy, because `adoptSlice` inserts into `#slices` itself.
    pieHandler.constructAnimation(old.#slices, [...this.#slices]);
    // Starts from the current state of the old pie, even in the middle of an animation. The
    // horizontal radius, the hole and `cx` aren't animated and take their new values at once.
    pieHandler.add(this.#animateFrom(old._getAnimParams()));
    handler.add(this.#finishAnimation(pieHandler));
  }

  /** Returns the pie that replaces this one. */
  getSuccessor(): PieChart | undefined {
    return this.#successor;
  }

  getSliceBefore(slice: PieSlice): PieSlice | undefined {
    // Undefined for the first slice, which `adoptSlice` takes as a request to insert at the front.
    return this.#slices[this.#slices.indexOf(slice) - 1];
  }

  /**
   * Adds a deleted slice of the previous pie, so that it can shrink here. Inserts it after the slice that it followed.
   * Returns false if that slice was deleted too.
   */
  adoptSlice(slice: PieSlice, previousSlice: PieSlice | undefined): boolean {
    // Compares IDs, because the slice belongs to the previous pie and its counterpart here is
    // another object.
    const previousIndex = previousSlice
      ? this.#slices.findIndex((one) => one.getId().equals(previousSlice.getId()))
      : -1;
    // An index of -1 is only an error if there was a previous slice. Without one, it makes the
    // insertion below happen at 0.
    if (previousSlice && previousIndex < 0) return false;
    this.#slices.splice(previousIndex + 1, 0, slice);
    return true;
  }

  _removeDeletedSlice(slice: PieSlice): void {
    // Builds a new array instead of splicing, so that a loop over the old one doesn't skip a
    // slice.
    this.#slices = this.#slices.filter((one) => one !== slice);
    slice.destroy();
  }

  /**
   * The order must match that in `_setAnimParams`. The free value has to stay last, because
   * `getDisplayAnim` replaces the last element.
   */
  _getAnimParams(): number[] {
    const { depth, radiusY, cy } = this.#geometry;
    return [depth, radiusY, cy, this.#freeValue];
  }

  _setAnimParams([depth = 0, radiusY = 0, cy = 0, freeValue = 0]: readonly number[]): void {
    // Replaces the geometry as a whole, so an object that was handed out earlier keeps its old
    // values.
    this.#geometry = { ...this.#geometry, depth, radiusY, cy };
    this.#freeValue = freeValue;
    this.#redraw();
  }

  #createSlices(): PieSlice[] {
    const chart = this.#chart;
    const slices = getRenderedSeriesIndices(chart)
      .filter((series) => isDataItemRendered(chart, series, 0))
      .map((series) => new PieSlice(chart, this, series))
      .filter((slice) => slice.getVal() > 0);
    // The combined slice is left out if it's empty or hidden by its own ID.
    if (getOtherVal(chart) > 0 && !getHiddenCategories(chart).includes(OTHER_ID)) {
      const other = new PieSlice(chart, this);
      // The combined slice goes to one end regardless of its size: first if sorted in ascending
      // order, otherwise last.
      if (chart.getOptions().sorting === 'ascending') slices.unshift(other);
      else slices.push(other);
    }
    // Reversed after the combined slice is added, so that it changes ends too.
    return Agent.isRightToLeft(chart.getCtx()) ? slices.reverse() : slices;
  }

  #layoutSlices(): void {
    // Uses the shown values instead of the final ones, so that the angles follow an animation.
    const values = this.#slices.map((slice) => slice.getShownValue());
    // The free value has an index past the last slice. It's never thin, so no slice is extended
    // over the gap.
    const isThin = (index: number) => this.#slices[index] !== undefined && this.#thinSlices.has(this.#slices[index]);
    // The free value comes last, so the gap closes toward twelve o'clock. Its span is ignored
    // below, because no slice has that index.
    const spans = coverThinSlices(getSpans([...values, this.#freeValue]), isThin);
    this.#slices.forEach((slice, index) => {
      const span = spans[index];
      if (span) slice.setSpan(span);
    });
  }

  #redraw(): void {
    this.#layoutSlices();
    for (const slice of this.#slices) slice.redraw();
  }

  /** Returns the animation of the pie itself. Must be added after those of the slices, because it redraws them. */
  #animateFrom(from: readonly number[]): Playable {
    const animation = new CustomAnimation(this.getCtx(), undefined, this.getAnimDuration());
    // The target must be read before the next line overwrites it with the start.
    const to = this._getAnimParams();
    // Applied and redrawn at once, so the finished pie isn't left in place until the first step.
    this._setAnimParams(from);
    animation.getAnimator().addProp(Animator.TYPE_NUMBER_ARRAY, this, this._getAnimParams, this._setAnimParams, to);
    return animation;
  }

  #finishAnimation(handler: DataAnimationHandler): Playable {
    const context = this.getCtx();
    // Only drawn slices contribute texts, which fade in while the shapes move.
    const texts = this.#drawnSlices.flatMap((slice) => slice.getLabelAndFeeler());
    const animation = new ParallelPlayable(context, [
      handler.getAnimation(true),
      new AnimFadeIn(context, texts, this.getAnimDuration()),
    ]);
    // Lays out and redraws once more when both animations have ended, so that the pie reflects the
    // final values and the slices that are left.
    animation.setOnEnd(() => this.#redraw());
    return animation;
  }
}
