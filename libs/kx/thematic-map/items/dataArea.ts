/*
 * Shows an area in its data color, together with an optional label that shares its opacity and is
 * destroyed with it. State changes first reorder the shape among its siblings, then the base class
 * applies strokes and focus ring. When data changes, a new area fades from the default background
 * color and an updated one from its predecessor's color, while a deleted one goes at once. Both
 * fades end at the fill that the shape already has when the animation is prepared.
 */
import { Animator } from '../../plx/anim/animator.ts';
import { CustomAnimation } from '../../plx/anim/customAnimation.ts';
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import type { Peer } from '../../plx/component/contract.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import type { Path } from '../../plx/shapes/path.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import type { ThematicMapDataLayer } from '../dataLayer.ts';
import type { AreaOptions, PlaceOptions } from '../mapOptions.ts';
import type { ThematicMapAreaLabel } from './areaLabel.ts';
import type { ItemState } from './itemState.ts';
import { MapItem } from './mapItem.ts';

const [UPDATE, INSERT] = [1, 2];

/** An area in the color of its data. It's drawn instead of the map's own area. */
export class ThematicMapDataArea extends MapItem<AreaOptions> {
  readonly #shape: Path;
  readonly #label: ThematicMapAreaLabel | undefined;

  constructor(
    dataLayer: ThematicMapDataLayer,
    data: AreaOptions,
    shape: Path,
    { label, locationName }: { label?: ThematicMapAreaLabel | undefined; locationName?: string | undefined },
  ) {
    super(dataLayer, data, shape, locationName);
    this.#shape = shape;
    this.#label = label;
  }

  override getLabelText(): string | undefined {
    // The text of the drawn label takes precedence, and the label of the data is used only if
    // there is no drawn one.
    return this.#label?.text ?? this.data.label;
  }

  getAreaLabel(): ThematicMapAreaLabel | undefined {
    return this.#label;
  }

  override getDatatipColor(): string | undefined {
    return this.data.color;
  }

  override highlight(isDimmed: boolean, alpha: number): void {
    super.highlight(isDimmed, alpha);
    this.#label?.setAlpha(alpha);
  }

  override remove(): void {
    super.remove();
    // The label isn't among the displayables that the base class removes, so it has to be
    // destroyed here. It goes at once, while the shape may stay until a touch is released.
    this.#label?.destroy();
  }

  /** Also draws a hovered, selected or focused area in front of its neighbors, which would cover its border. */
  override showDefaultState(state: ItemState): void {
    const parent = this.#shape.getParent();
    const isHighlighted = state.hovered || state.selected || state.focused;
    // Skips the move if the shape is already the last child, so repeated state changes don't
    // reorder it. An area without any state goes back to index 0, behind its neighbors.
    if (isHighlighted && parent?.getChildAt(parent.getNumChildren() - 1) !== this.#shape) parent?.addChild(this.#shape);
    else if (!isHighlighted) parent?.addChildAt(this.#shape, 0);
    super.showDefaultState(state);
  }

  animateInsert(handler: DataAnimationHandler): void {
    const { backgroundColor } = this.view.getOptions().styleDefaults?._areaStyle ?? {};
    if (typeof backgroundColor === 'string') this.#fadeFrom(handler, backgroundColor, INSERT);
  }

  animateUpdate(handler: DataAnimationHandler, old: Peer): void {
    if (!(old instanceof ThematicMapDataArea)) return;
    this.#fadeFrom(handler, old.data.color, UPDATE);
    old.remove();
  }

  /** The map's own area is already visible again, so nothing has to fade. */
  animateDelete(): void {
    this.remove();
  }

  protected override getEffectShape(): Shape {
    return this.#shape;
  }

  protected override createRing(): Shape {
    return this.#shape.copyShape();
  }

  override getPlace(): PlaceOptions {
    return this.data;
  }

  #fadeFrom(handler: DataAnimationHandler, color: string | undefined, phase: number): void {
    const shape = this.#shape;
    const fill = shape.getFill();
    // Nothing is animated without a start color, without a fill, or if both colors are equal.
    if (!color || !fill || fill.equals(new SolidFill(color))) return;
    const animation = new CustomAnimation(handler.getCtx(), undefined, handler.getAnimDur());
    shape.setSolidFill(color);
    // The target is the fill read above, before `setSolidFill` replaced it with the start color.
    animation.getAnimator().addProp(Animator.TYPE_FILL, shape, shape.getFill, shape.setFill, fill);
    handler.add(animation, phase);
  }
}
