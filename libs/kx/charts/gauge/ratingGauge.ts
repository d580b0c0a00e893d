/*
 * Draws a layer of shapes for each state, all in the same cells, and shows a value by choosing
 * which part of each layer is visible. Render computes the layout, after loading an image if the
 * layout depends on its proportions, and #draw keeps the result in #drawn. Pointer positions
 * become values through GetValueAt: moving only previews the value in the hover layer, while the
 * end of the gesture stores it and renders again. Until #drawn is set, GetValueAt returns
 * undefined, so moves and clicks have no effect.
 */
import type { Peer } from '../../plx/component/contract.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import { SimpleObjPeer } from '../../plx/input/simpleObjPeer.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { ImageLoader } from '../../plx/shapes/imageLoader.ts';
import { Agent } from '../../plx/util/agent.ts';
import { Gauge } from './gauge.ts';
import { adjustForStep, clamp, getThreshold, getValThresholdIdx, hasData } from './gaugeData.ts';
import { GaugeDefaults, gaugeDefaults } from './gaugeDefaults.ts';
import { renderEmptyText } from './gaugeLabels.ts';
import { getDescription } from './gaugeTexts.ts';
import { RatingGaugeEventManager } from './ratingGaugeEventManager.ts';
import { layOutRating, type RatingLayout } from './ratingLayout.ts';
import type { RatingOptions, RatingState } from './ratingOptions.ts';
import { getCells, RatingLayer, splitAt } from './ratingShapes.ts';

/** Describes the value, or the value that the user points at. */
class GaugePeer extends SimpleObjPeer {
  readonly #gauge: Gauge;

  constructor(gauge: Gauge) {
    super();
    this.#gauge = gauge;
  }

  override getDatatip(_target?: Displayable, x?: number, y?: number): string | undefined {
    const isPointedAt = this.#gauge.getEventManager()?.__isMouseEditing() && x !== undefined && y !== undefined;
    return getDescription(this.#gauge.getOptions(), isPointedAt ? this.#gauge.GetValueAt(x, y) : undefined);
  }
}

const defaults = new GaugeDefaults<RatingOptions>({
  ...gaugeDefaults,
  max: 5,
  value: 0,
  step: 1,
  readOnly: 'false',
  disabled: false,
  changed: false,
  orientation: 'horizontal',
  size: 'fit',
  preserveAspectRatio: 'meet',
  selectedState: { shape: 'star', color: 'var(--accent, #393737)' },
  unselectedState: { shape: 'star', color: 'var(--edge-soft, #c4ced7)' },
  hoverState: { shape: 'star', color: 'var(--accent-line, #007cc8)' },
  changedState: { shape: 'star', color: 'var(--accent, #ed2c02)' },
});

/** Makes a point on the border between two shapes count as part of the first one. */
const TOLERANCE = 1e-6;

interface DrawnRating {
  readonly layout: RatingLayout;
  readonly unselected: RatingLayer;
  readonly selected: RatingLayer;
  readonly hovered: RatingLayer | undefined;
}

/**
 * Copies `className` and `style` to the names that shapes use, where they win over an existing
 * svgClassName or svgStyle. The given state isn't changed.
 */
function renameStyleOptions(state: RatingState | undefined): RatingState | undefined {
  const { className, style } = state ?? {};
  return state && { ...state, ...(className && { svgClassName: className }), ...(style && { svgStyle: style }) };
}

/** Shows a value as a number of shapes, usually stars, and lets the user choose that number. */
export class RatingGauge extends Gauge<RatingOptions> {
  readonly type = 'rating';
  protected override readonly Defaults = defaults;
  #drawn: DrawnRating | undefined;

  override SetOptions(options?: RatingOptions): void {
    if (!options) return;
    const { selectedState, unselectedState, hoverState, changedState } = options;
    const states = { selectedState, unselectedState, hoverState, changedState };
    // States that the application left out are dropped here, so that they don't reach the merge as
    // explicit undefined entries.
    const looks = Object.entries(states).flatMap(([name, state]) => (state ? [[name, renameStyleOptions(state)]] : []));
    super.SetOptions({ ...options, ...Object.fromEntries(looks) });
  }

  /**
   * #draw also asks this to decide whether to create a hover layer, so a change of `disabled`
   * affects that layer at the next rendering.
   */
  override IsInteractive(): boolean {
    return !this.Options.disabled && super.IsInteractive();
  }

  /** Returns whole steps: pointing at a part of a star means the whole star. */
  override GetValueAt(x: number, y: number): number | undefined {
    if (!this.#drawn || !hasData(this.Options)) return undefined;
    const { bounds, shapeWidth, shapeHeight } = this.#drawn.layout;
    const direction = this.#getDirection();
    // Points outside the shapes count as the nearest edge, so dragging past the end gives the
    // value at that end.
    const [atX, atY] = [clamp(x, bounds.x, bounds.x + bounds.w), clamp(y, bounds.y, bounds.y + bounds.h)];
    // Number of shapes, with fractions, between the end where filling starts and the pointer. With
    // shapes 20 wide, 50 from the left edge is 2.5 when filling to the right.
    const covered = {
      up: (bounds.y + bounds.h - atY) / shapeHeight,
      right: (atX - bounds.x) / shapeWidth,
      left: (bounds.x + bounds.w - atX) / shapeWidth,
    }[direction];
    const { min = 0, step = 0 } = this.Options;
    // Adding almost half a step makes rounding to the nearest step round up. With a step of 1,
    // 2.05 becomes 2.549999 and gives 3, while a point exactly on the border, 2, becomes 2.499999
    // and stays 2. Without a step nothing is added.
    return adjustForStep(this.Options, Math.max(min, covered + Math.max(0, step / 2 - TOLERANCE)));
  }

  override __getItem(index: number): Displayable | undefined {
    return this.#drawn?.unselected.shapes[index];
  }

  override __getLogicalObject(): Peer {
    return this.GetCustomTooltip() ?? new GaugePeer(this);
  }

  /** Previews the value that a click would choose. */
  override __processValueChangeStart(x: number, y: number): void {
    this.__processValueChangeMove(x, y);
  }

  override __processValueChangeMove(x: number, y: number): void {
    const value = this.GetValueAt(x, y);
    if (value === undefined) return;
    this.__updateClipRects(value, 'hover');
    // The stored value stays the old one during the preview. The last argument is true only in
    // __processValueChangeEnd, once the choice is final.
    this.FireValueChange(this.Options.value, value, false);
  }

  override __processValueChangeEnd(x: number, y: number): void {
    const value = this.GetValueAt(x, y);
    if (value === undefined) return;
    // Read before the assignment below, since both events have to report the value from before the
    // change.
    const old = this.Options.value;
    Object.assign(this.Options, { value, changed: true });
    // Has to follow the assignment: #draw picks changedState because `changed` is now true, and
    // the threshold colors depend on the new value.
    this.render();
    this.FireValueChange(old, value, false);
    this.FireValueChange(old, value, true);
  }

  /** Ends the preview when the pointer leaves without a click. */
  override __processValueChangeCancel(): void {
    const { value } = this.Options;
    this.__updateClipRects(value ?? 0, 'render');
    // Reports the stored value again, so that listeners that followed the preview return to it.
    this.FireValueChange(value, value, false);
  }

  /**
   * Shows a value by dividing the area between the layers, without creating shapes. "render" gives
   * the covered part to the selected layer, "hover" gives it to the hover layer.
   */
  __updateClipRects(value: number, mode: 'render' | 'hover'): void {
    if (!this.#drawn || !hasData(this.Options)) return;
    const { layout, unselected, selected, hovered } = this.#drawn;
    const direction = this.#getDirection();
    const unit = direction === 'up' ? layout.shapeHeight : layout.shapeWidth;
    // Measured from 0 and not from `min`, because the shapes stand for the values from 0 to `max`.
    // A value of 3.5 with shapes 20 wide covers 70.
    const length = clamp(value, 0, this.Options.max ?? 0) * unit;
    const [covered, uncovered] = splitAt(layout.bounds, length, direction);
    // Splitting at 0 gives an empty covered part, which hides a layer but keeps it for the next
    // update.
    const [emptyArea] = splitAt(layout.bounds, 0, direction);
    // The unselected layer gets just the remainder, so that its shapes don't show through the
    // layer above.
    unselected.show(uncovered);
    selected.show(mode === 'render' ? covered : emptyArea);
    hovered?.show(mode === 'hover' ? covered : emptyArea);
    this.UpdateAriaLiveValue(value);
  }

  protected override CreateEventManager(): RatingGaugeEventManager {
    return new RatingGaugeEventManager(this);
  }

  protected override Render(container: Container, width: number, height: number): boolean {
    const options = this.Options;
    const source = options.selectedState?.source;
    // Cleared first, so that pointer events don't use the old layout while an image loads or when
    // there is no data.
    this.#drawn = undefined;
    if (!hasData(options)) {
      renderEmptyText(container, options, width, height);
      return true;
    }
    // The proportions of the image matter only if shapes are fitted to the area and must not be
    // distorted. The selected state's image sets them for all states.
    if (!source || options.preserveAspectRatio === 'none' || options.size !== 'fit') {
      this.#draw(container, layOutRating(options, width, height));
      return true;
    }
    let isDone = false;
    let hasReturned = false;
    // Called immediately if the image is cached. Also called if it fails to load.
    ImageLoader.loadImage(source, (image) => {
      isDone = true;
      // The image can arrive late, when the gauge no longer draws into this container. The result
      // is then dropped.
      if (!this.IsDrawing(container)) return;
      const { width: imageWidth, height: imageHeight } = image;
      // Without usable dimensions nothing is drawn and #drawn stays undefined, but the rendering
      // is still completed below.
      if (imageWidth && imageHeight) {
        this.#draw(container, layOutRating(options, width, height, imageWidth / imageHeight));
      }
      // Needed only for a late image. If the callback runs during loadImage, Render returns true
      // instead, and finishing here as well would do it twice.
      if (hasReturned) this.PostRender(container);
    });
    hasReturned = true;
    return isDone;
  }

  /**
   * The direction in which the shapes fill up. Drawing, clipping and GetValueAt must all use it,
   * or a click would choose a different value from the one shown. Right-to-left languages affect
   * only horizontal gauges.
   */
  #getDirection(): 'up' | 'right' | 'left' {
    if (this.Options.orientation === 'vertical') return 'up';
    return Agent.isRightToLeft(this.getCtx()) ? 'left' : 'right';
  }

  #draw(container: Container, layout: RatingLayout): void {
    const options = this.Options;
    const { selectedState = {}, unselectedState = {}, changedState = {}, hoverState = {} } = options;
    const threshold = getThreshold(options, getValThresholdIdx(options));
    const colors = {
      ...(threshold?.color && { color: threshold.color }),
      ...(threshold?.borderColor && { borderColor: threshold.borderColor }),
    };
    const cells = getCells(layout, options.max ?? 0, this.#getDirection());
    const add = (state: RatingState) => this.#addLayer(container, state, cells);
    const unselected = add(unselectedState);
    // The threshold's colors come last, so they replace those of the selected or changed state.
    // The unselected and hover layers keep their own.
    const selected = add({ ...(options.changed ? changedState : selectedState), ...colors });
    // Must be set before __updateClipRects, which does nothing without it. The hover layer is
    // added last, and a gauge that isn't interactive has none.
    this.#drawn = { layout, unselected, selected, hovered: this.IsInteractive() ? add(hoverState) : undefined };
    this.__updateClipRects(options.value ?? 0, 'render');
  }

  #addLayer(container: Container, state: RatingState, cells: readonly Rectangle[]): RatingLayer {
    // With "none", the layer is told that it may stretch images to fill their cells.
    const layer = new RatingLayer(this.getCtx(), state, cells, this.Options.preserveAspectRatio === 'none');
    container.addChild(layer);
    return layer;
  }
}
