/*
 * Groups the markers of one item and acts as its peer for pointer, keyboard, selection and
 * animation. The constructor creates one marker per center, and selection, hover and animation
 * calls are passed on to all of them, so they change together. An item of shape "none" is a
 * spacer: it takes up space but has no tooltip or label and can't be selected. Options missing on
 * the item fall back to those of the chart.
 */
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import type { Peer } from '../../plx/component/contract.ts';
import type { Point } from '../../plx/geom/point.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { KeyboardFocusEffect } from '../../plx/input/keyboard/keyboardFocusEffect.ts';
import { Container } from '../../plx/scene/container.ts';
import { Displayable } from '../../plx/scene/displayable.ts';
import { formatWhole } from '../axis/valueFormatter.ts';
import { isKeyboardEvent } from '../items/itemEventManager.ts';
import type { PictoChart } from './pictoChart.ts';
import { getNextNavigable } from './pictoChartKeyboardHandler.ts';
import type { PictoChartItemOptions } from './pictoChartOptions.ts';
import { PictoChartImageMarker, PictoChartMarker } from './pictoMarkers.ts';

type PictoMarker = PictoChartMarker | PictoChartImageMarker;

/** All pictograms that represent one item. */
export class PictoChartItem extends Container implements Peer {
  readonly #chart: PictoChart;
  readonly #options: PictoChartItemOptions;
  readonly #markers: readonly PictoMarker[];
  #isSelected = false;
  /**
   * Created on first focus and then reused, which works because the markers stay the same after
   * construction.
   */
  #focusRing: KeyboardFocusEffect | undefined;
  #isShowingFocus = false;

  constructor(
    chart: PictoChart,
    options: PictoChartItemOptions,
    centres: readonly Pick<Point, 'x' | 'y'>[],
    size: number,
  ) {
    super(chart.getCtx(), 'g', options.id ?? options.name);
    this.#chart = chart;
    this.#options = options;
    // The chart and options fields must be set first, as #createMarker reads both.
    this.#markers = centres.map(({ x, y }, index) => this.#createMarker(x, y, size, index));
    for (const marker of this.#markers) this.addChild(marker);
    if (this.isSelectable() || this.isDrillable()) this.setCursor('pointer');
    // A spacer gets no role or label, since it has nothing to announce.
    if (this.getShape() === 'none') return;
    this.setAriaRole('img');
    this.setAriaProperty('label', this.getAriaLabel());
  }

  getName(): string | undefined {
    return this.#options.name;
  }

  getCount(): number {
    // The count as given, which can differ from the number of markers: 2.6 is drawn as 3
    // pictograms, and large totals are scaled down.
    return this.#options.count ?? 1;
  }

  getShape(): string {
    return this.#options.shape ?? this.#chart.getOptions()._defaultShape ?? 'rectangle';
  }

  getCategories(): readonly string[] {
    const { categories, name } = this.#options;
    // Uses the same fallback to the name as the chart does when it hides categories.
    return categories ?? (name === undefined ? [] : [name]);
  }

  isDrillable(): boolean {
    const { drilling = 'inherit' } = this.#options;
    // The item's own "on" or "off" wins; "inherit", also used if nothing is set, follows the
    // chart.
    return drilling === 'on' || (drilling === 'inherit' && this.#chart.getOptions().drilling === 'on');
  }

  isDoubleClickable(): boolean {
    // If an item is both, a click selects it, so drilling needs the double click.
    return this.isDrillable() && this.isSelectable();
  }

  isSelectable(): boolean {
    return this.#chart.isSelectionSupported() && this.getShape() !== 'none';
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(isSelected: boolean): void {
    this.#isSelected = isSelected;
    for (const marker of this.#markers) marker.setSelected(isSelected);
  }

  showHoverEffect(): void {
    for (const marker of this.#markers) marker.showHoverEffect();
  }

  hideHoverEffect(): void {
    for (const marker of this.#markers) marker.hideHoverEffect();
  }

  getDisplayables(): readonly Displayable[] {
    return [this];
  }

  getTargetElem(): Element {
    return this.getElem();
  }

  getDatatip(): string | undefined {
    // Comes before shortDesc, so a spacer has no tooltip even if it has a description.
    if (this.getShape() === 'none') return undefined;
    const texts = [this.getName(), formatWhole(this.getCount())];
    // A description replaces the whole text. Otherwise name and count are joined, as in "Apples:
    // 3", and a missing name leaves just the count.
    return this.#options.shortDesc ?? texts.filter(Boolean).join(': ');
  }

  getDatatipColor(): string {
    return this.#options.color ?? this.#chart.getOptions()._defaultColor ?? '#000000';
  }

  getAriaLabel(): string {
    const { stateSelected, stateUnselected, stateDrillable } = this.#chart.getOptions().translations ?? {};
    // The selected or unselected state is added only for selectable items. States that don't apply
    // or have no translation are filtered out below.
    const states = [
      this.isSelectable() ? (this.#isSelected ? stateSelected : stateUnselected) : undefined,
      this.isDrillable() ? stateDrillable : undefined,
    ];
    return Displayable.generateAriaLabel(
      this.getDatatip(),
      states.filter((state) => state !== undefined),
    );
  }

  getNextNavigable(event: BaseEvent): Peer {
    // For events other than keyboard events the focus stays here.
    return isKeyboardEvent(event) ? getNextNavigable(this.#chart, this, event) : this;
  }

  getKeyboardBoundingBox(space?: Displayable): Rectangle {
    const boxes = this.#markers.map((marker) => marker.getDimensions(space));
    // The smallest box around all markers. An item with count 0 has none, and reduce without an
    // initial value would throw on an empty array.
    return boxes.length > 0 ? boxes.reduce((all, box) => all.getUnion(box)) : new Rectangle();
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isShowingFocus;
  }

  showKeyboardFocusEffect(): void {
    const { x, y, w, h } = this.getKeyboardBoundingBox(this);
    // The ring stands 2 pixels off on every side, hence 4 more in width and height.
    this.#focusRing ??= new KeyboardFocusEffect(this.getCtx(), this, new Rectangle(x - 2, y - 2, w + 4, h + 4));
    this.#focusRing.show();
    this.#isShowingFocus = true;
  }

  hideKeyboardFocusEffect(): void {
    this.#focusRing?.hide();
    this.#isShowingFocus = false;
  }

  animateUpdate(handler: DataAnimationHandler, old: Peer): void {
    // The check also gives access to the private markers of the old item.
    if (old instanceof PictoChartItem) handler.constructAnimation(old.#markers, this.#markers);
  }

  animateInsert(handler: DataAnimationHandler): void {
    for (const marker of this.#markers) marker.animateInsert(handler);
  }

  animateDelete(handler: DataAnimationHandler): void {
    for (const marker of this.#markers) marker.animateDelete(handler);
  }

  /**
   * The id is the marker's position within its item, so the nth pictogram has the same id before
   * and after an update.
   */
  #createMarker(x: number, y: number, size: number, id: number): PictoMarker {
    const { source, sourceSelected, sourceHover, sourceHoverSelected } = this.#options;
    // An image source takes precedence over shape and color.
    if (source) {
      const images = { source, sourceSelected, sourceHover, sourceHoverSelected, id };
      return new PictoChartImageMarker(this.getCtx(), x, y, size, images);
    }
    const isSpacer = this.getShape() === 'none';
    const color = isSpacer ? (this.#chart.getOptions()._noneShapeColor ?? 'transparent') : this.getDatatipColor();
    const marker = new PictoChartMarker(this.getCtx(), this.getShape(), x, y, size, id);
    marker.setSolidFill(color);
    marker.setDataColor(color, isSpacer);
    return marker;
  }
}
