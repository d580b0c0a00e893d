import { Animator } from '../../plx/anim/animator.ts';
import { BlackBoxAnimationHandler } from '../../plx/anim/blackBoxAnimationHandler.ts';
import { CustomAnimation } from '../../plx/anim/customAnimation.ts';
import type { EasingFunction } from '../../plx/anim/easing.ts';
import { ParallelPlayable } from '../../plx/anim/parallelPlayable.ts';
import type { Playable } from '../../plx/anim/playable.ts';
import { BaseComponent } from '../../plx/component/baseComponent.ts';
import type { EventCallback, Peer } from '../../plx/component/contract.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { EventFactory } from '../../plx/input/eventFactory.ts';
import { SimpleObjPeer } from '../../plx/input/simpleObjPeer.ts';
import { AriaUtils } from '../../plx/scene/ariaUtils.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { SelectionEffectUtils } from '../../plx/shapes/selectionEffectUtils.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { Agent } from '../../plx/util/agent.ts';
import { ResourceUtils } from '../../plx/util/resourceUtils.ts';
import { removeStepError } from '../axis/rounding.ts';
import { GaugeAutomation } from './gaugeAutomation.ts';
import { adjustForStep, isReadOnly, sortThresholds } from './gaugeData.ts';
import { GaugeEventManager } from './gaugeEventManager.ts';
import { GaugeKeyboardHandler } from './gaugeKeyboardHandler.ts';
import type { GaugeOptions } from './gaugeOptions.ts';
import { getColor } from './gaugeStyle.ts';
import { getFormattedMetricLabel, getTooltipString } from './gaugeTexts.ts';

/** A shape that shows the value, and grows and shrinks with it. */
export interface ValueShape extends Displayable {
  getAnimParams(): readonly number[];
  setAnimParams(params: readonly number[]): void;
  /** Returns the parameters that the shape has before it grows to its value. */
  getCollapsedParams(): readonly number[];
}

/** Result of one render. */
interface Picture {
  readonly node: Container;
  readonly hasOptions: boolean;
  readonly isResize: boolean;
  shapes: readonly ValueShape[];
}

/** Events that show that the user may start to interact with a gauge. */
const FIRST_INPUT = ['pointerover', 'focus'] as const;

/** Shows a value within a range, and lets the user set it unless the gauge is read-only. */
export abstract class Gauge<Options extends GaugeOptions = GaugeOptions> extends BaseComponent<Options> {
  abstract readonly type: 'statusMeter' | 'rating' | 'led';
  protected override EventManager: GaugeEventManager | undefined = undefined;
  /**
   * True if the gauge is only a picture: it has no tooltip, and the element that it belongs to describes it to screen
   * readers.
   */
  readonly #isStatic: boolean;
  /** Invisible area over the whole gauge that receives pointer events. */
  #overlay: Rect | undefined;
  #picture: Picture | undefined;
  /** Picture that isn't displayed yet. */
  #nextPicture: Picture | undefined;
  /** Value before the current drag. */
  #valueBeforeDrag: number | undefined;
  /** Value before the user started to change it with the keyboard. Undefined when that change is completed. */
  #valueBeforeKeys: number | undefined;

  constructor(context: Context, callback?: EventCallback, isStatic = false) {
    super(context, callback);
    this.#isStatic = isStatic;
  }

  /**
   * Draws into the container. Returns false if drawing isn't finished yet. The subclass must then call `PostRender`
   * later.
   */
  protected abstract Render(container: Container, width: number, height: number): boolean;

  override getEventManager(): GaugeEventManager | undefined {
    return this.EventManager;
  }

  override SetOptions(options?: Options): void {
    if (!options) return;
    const valueBeforeChange = this.#valueBeforeDrag ?? this.#valueBeforeKeys;
    const currentValue = valueBeforeChange === undefined ? undefined : this.Options.value;
    super.SetOptions(options);
    // Changing other options must not reset the value that the user is setting.
    if (valueBeforeChange !== undefined && this.Options.value === valueBeforeChange)
      this.Options.value = currentValue ?? valueBeforeChange;
    for (const name of ['min', 'max'] as const) if (!Number.isFinite(this.Options[name])) delete this.Options[name];
    const { readonly, readOnly, thresholds, className, style, label } = this.Options;
    const isFixed = isReadOnly((this.getCtx().isCustomElement() ? readonly : undefined) ?? readOnly);
    Object.assign(this.Options, {
      readOnly: isFixed,
      ...(thresholds && { thresholds: sortThresholds(thresholds) }),
      ...(label?.text && { label: { ...label, text: String(label.text) } }),
      ...(className && { svgClassName: className }),
      ...(style && { svgStyle: style }),
      ...(Agent.isEnvironmentTest() && { animationOnDisplay: 'none', animationOnDataChange: 'none' }),
    });
  }

  override render(options?: Options, width = this.Width, height = this.Height): void {
    this.SetOptions(options);
    const isResize = (this.Width !== 0 && this.Width !== width) || (this.Height !== 0 && this.Height !== height);
    [this.Width, this.Height] = [width, height];
    const unfinished = this.#nextPicture;
    unfinished?.node.removeFromParent();
    unfinished?.node.destroy();
    const node = new Container(this.getCtx());
    this.#nextPicture = { node, hasOptions: options !== undefined, isResize, shapes: [] };
    this.addChildAt(node, 0);
    if (this.Render(node, width, height)) this.PostRender(node);
  }

  /** Redraws the gauge while the user changes its value. */
  renderUpdate(): void {
    this.render();
    this.UpdateAriaLiveValue();
  }

  /** Reports a value to screen readers, by default that of the gauge. */
  UpdateAriaLiveValue(value?: number): void {
    const node = this.#picture?.node;
    if (!node || !this.IsInteractive()) return;
    const text = getFormattedMetricLabel(this.Options, value);
    node.setAriaProperty('valuenow', value ?? this.Options.value, true);
    node.setAriaProperty('valuetext', text, true);
    if (Agent.isTouchDevice()) node.setAriaProperty('label', text, true);
  }

  IsInteractive(): boolean {
    return !this.#isStatic && !this.Options.readOnly;
  }

  GetValueAt(_x: number, _y: number): number | undefined {
    return undefined;
  }

  /** Returns one of the shapes of a rating. */
  __getItem(_index: number): Displayable | undefined {
    return undefined;
  }

  __processValueChangeStart(x: number, y: number): void {
    this.#valueBeforeDrag = this.Options.value ?? undefined;
    this.__processValueChangeMove(x, y);
  }

  __processValueChangeMove(x: number, y: number): void {
    const pointedValue = this.#valueBeforeDrag === undefined ? undefined : this.GetValueAt(x, y);
    if (pointedValue === undefined) return;
    const value = adjustForStep(this.Options, pointedValue);
    if (value === this.Options.value) return;
    this.Options.value = value;
    this.renderUpdate();
    this.FireValueChange(this.#valueBeforeDrag, value, false);
  }

  __processValueChangeEnd(x: number, y: number): void {
    this.__processValueChangeMove(x, y);
    const old = this.#valueBeforeDrag;
    this.#valueBeforeDrag = undefined;
    this.FireValueChange(old, this.Options.value, true);
  }

  /** Restores the value if the system or another gesture cancels a touch. */
  __processValueChangeCancel(): void {
    const old = this.#valueBeforeDrag;
    this.#valueBeforeDrag = undefined;
    if (old === undefined || old === this.Options.value) return;
    this.Options.value = old;
    this.renderUpdate();
    this.FireValueChange(old, old, false);
  }

  /** Completes a change of the value with the keyboard. */
  __completeKeyboardChange(): void {
    const [old, value] = [this.#valueBeforeKeys, this.Options.value];
    if (old !== undefined && old !== value) this.FireValueChange(old, value, true);
    this.#valueBeforeKeys = undefined;
  }

  __increaseValue(): void {
    this.#stepBy(1);
  }

  __decreaseValue(): void {
    this.#stepBy(-1);
  }

  /** Returns the peer that provides the tooltip. */
  __getLogicalObject(): Peer {
    return (
      this.GetCustomTooltip() ?? new SimpleObjPeer(undefined, getTooltipString(this.Options), getColor(this.Options))
    );
  }

  override getAutomation(): GaugeAutomation {
    return new GaugeAutomation(this);
  }

  override destroy(): void {
    this.#endFirstInput();
    this.#nextPicture = undefined;
    super.destroy();
  }

  FireValueChange(oldValue: unknown, newValue: unknown, isComplete: boolean): void {
    if (isComplete) this.#valueBeforeKeys = undefined;
    this.dispatchEvent(EventFactory.newValueChangeEvent(oldValue, newValue, isComplete));
  }

  /** Returns a peer with the tooltip that the application renders itself, if any. */
  protected GetCustomTooltip(): Peer | undefined {
    const { tooltip, _widgetConstructor: component } = this.Options;
    const renderer = tooltip?.renderer;
    if (!renderer) return undefined;
    const color = getColor(this.Options);
    const manager = this.getCtx().getTooltipManager();
    const draw = () =>
      manager.getCustomTooltip(renderer, { component, label: getFormattedMetricLabel(this.Options), color });
    return new SimpleObjPeer(undefined, draw, color);
  }

  /** Replaces the previous picture with the new one. */
  protected PostRender(node: Container): void {
    const [old, next] = [this.#picture, this.#nextPicture];
    // Stops if a later render has replaced this one.
    if (!next || next.node !== node) return;
    this.#nextPicture = undefined;
    this.#picture = next;
    const wholeAnimation = this.#animatePicture(old, next);
    const removeOldPicture = () => {
      old?.node.removeFromParent();
      old?.node.destroy();
    };
    if (this.IsInteractive()) this.#beginInput();
    else this.#awaitInput();
    this.#updateOverlay();
    if (this.IsInteractive()) this.#describeSlider(node);
    if (this.Options._selectingCursor) this.setCursor(SelectionEffectUtils.getSelectingCursor());
    const animation = wholeAnimation ?? this.#animateShapes(old, next);
    if (!wholeAnimation) removeOldPicture();
    this.FinishRender(animation, wholeAnimation ? removeOldPicture : () => {});
  }

  /** Adds a shape that is animated when the value changes. */
  protected AddValueShape(shape: ValueShape): void {
    if (this.#nextPicture) this.#nextPicture.shapes = [...this.#nextPicture.shapes, shape];
  }

  /** False if a later render has replaced this picture while it was loading an image. */
  protected IsDrawing(node: Container): boolean {
    return this.#nextPicture?.node === node;
  }

  protected CreateEventManager(): GaugeEventManager {
    return new GaugeEventManager(this);
  }

  protected override UpdateAriaAttributes(): void {
    // An inert gauge is described by the element that it belongs to.
    if (this.#isStatic || this.getCtx().getContainer().inert) return;
    const { labelAndValue, labelDataVisualization } = this.Options.translations ?? {};
    const name = AriaUtils.processAriaLabel(this.GetComponentDescription());
    const label = [name, getTooltipString(this.Options)].filter(Boolean).join('. ');
    const isInteractive = this.IsInteractive();
    if (this.IsParentRoot()) {
      const context = this.getCtx();
      context.setAriaRole(isInteractive ? 'application' : 'img');
      context.setAriaLabel(ResourceUtils.format(labelAndValue, [labelDataVisualization, isInteractive ? name : label]));
    } else if (!isInteractive) {
      this.setAriaRole('img');
      this.setAriaProperty('label', label);
    }
  }

  /** Duration of animations, in seconds. */
  #getDuration(): number {
    return (CSSStyle.getTimeMilliseconds(this.Options.animationDuration) ?? 0) / 1000;
  }

  #getAnimationKind(old: Picture | undefined, next: Picture): string {
    const { animationOnDisplay = 'none', animationOnDataChange = 'none' } = this.Options;
    const isStill = this.#valueBeforeDrag !== undefined || next.isResize || next.shapes.length === 0;
    if (isStill || (old && !next.hasOptions)) return 'none';
    return old ? animationOnDataChange : animationOnDisplay;
  }

  #animatePicture(old: Picture | undefined, next: Picture): Playable | undefined {
    const kind = this.#getAnimationKind(old, next);
    if (kind === 'none') return undefined;
    const [context, duration] = [this.getCtx(), this.#getDuration()];
    const bounds = new Rectangle(0, 0, this.Width, this.Height);
    return old
      ? BlackBoxAnimationHandler.getCombinedAnimation(context, kind, old.node, next.node, bounds, duration)
      : BlackBoxAnimationHandler.getInAnimation(context, kind, next.node, bounds, duration);
  }

  #animateShapes(old: Picture | undefined, next: Picture): Playable | undefined {
    if (this.#getAnimationKind(old, next) === 'none') return undefined;
    const context = this.getCtx();
    const animations = next.shapes.flatMap((shape, index) => {
      const from = old ? old.shapes[index]?.getAnimParams() : shape.getCollapsedParams();
      return from ? [this.#animateFrom(shape, from, old ? undefined : easeWithOvershoot)] : [];
    });
    return animations.length > 0 ? new ParallelPlayable(context, animations) : undefined;
  }

  #animateFrom(shape: ValueShape, from: readonly number[], easing?: EasingFunction): Playable {
    const to = shape.getAnimParams();
    shape.setAnimParams(from);
    const animation = new CustomAnimation(this.getCtx(), shape, this.#getDuration());
    if (easing) animation.setEasing(easing);
    const { TYPE_NUMBER_ARRAY } = Animator;
    animation.getAnimator().addProp(TYPE_NUMBER_ARRAY, shape, shape.getAnimParams, shape.setAnimParams, to);
    return animation;
  }

  /**
   * Adds the event manager only when the user starts to interact with the gauge. A list can show a gauge on each card,
   * and most of them are never touched.
   */
  #awaitInput(): void {
    const element = this.getCtx().getContainer();
    if (this.#isStatic || this.EventManager || element.inert) return;
    for (const type of FIRST_INPUT) element.addEventListener(type, this.#beginInput, true);
  }

  #endFirstInput(): void {
    for (const type of FIRST_INPUT) this.getCtx().getContainer().removeEventListener(type, this.#beginInput, true);
  }

  readonly #beginInput = (): void => {
    if (this.EventManager) return;
    this.#endFirstInput();
    this.EventManager = this.CreateEventManager();
    this.EventManager.setKeyboardHandler(new GaugeKeyboardHandler(this.EventManager, this));
    this.EventManager.addListeners(this);
    this.#overlay = new Rect(this.getCtx());
    this.#overlay.setInvisibleFill();
    this.addChild(this.#overlay);
    this.#updateOverlay();
  };

  #updateOverlay(): void {
    if (!this.#overlay) return;
    this.#overlay.setWidth(this.Width).setHeight(this.Height);
    const peer = this.__getLogicalObject();
    this.EventManager?.associate(this.#overlay, peer, true);
    this.EventManager?.restoreTooltip(peer, this.#overlay);
  }

  #describeSlider(node: Container): void {
    const { min, max, value } = this.Options;
    const [text, tip] = [getFormattedMetricLabel(this.Options), getTooltipString(this.Options)];
    const isTouchDevice = Agent.isTouchDevice();
    const label = tip === text ? this.GetComponentDescription() : isTouchDevice ? `${text}. ${tip}` : tip;
    node.setAriaRole('slider');
    const properties = { valuemin: min, valuemax: max, valuenow: value, valuetext: text, label };
    for (const [name, property] of Object.entries(properties)) node.setAriaProperty(name, property);
    if (isTouchDevice) node.setAriaProperty('live', 'assertive');
    this.getCtx().setActiveElement(node);
  }

  #stepBy(direction: 1 | -1): void {
    const { value: old, min = 0, max = 100, step, readOnly } = this.Options;
    if (readOnly || typeof old !== 'number') return;
    this.#valueBeforeKeys ??= old;
    const increment = step || (max - min) / 100;
    const value = adjustForStep(this.Options, removeStepError(old + direction * increment, increment));
    this.Options.value = value;
    this.renderUpdate();
    this.FireValueChange(old, value, false);
  }
}

/** Overshoots slightly and comes back. */
const easeWithOvershoot: EasingFunction = (progress) => 1 - (1 - progress) ** 2 * (1.7 * (1 - progress) - 0.7);
