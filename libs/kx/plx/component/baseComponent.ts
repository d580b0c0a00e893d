import { isStill } from '../anim/animator.ts';
import { Playable } from '../anim/playable.ts';
import type { EventCallback } from '../component/contract.ts';
import type { Rectangle } from '../geom/rectangle.ts';
import { EventFactory } from '../input/eventFactory.ts';
import type { EventManager } from '../input/eventManager.ts';
import { SelectionHandler } from '../input/selectionHandler.ts';
import { AriaUtils } from '../scene/ariaUtils.ts';
import { Container } from '../scene/container.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { JsonUtils, type NoClonePaths } from '../util/jsonUtils.ts';
import { ResourceUtils } from '../util/resourceUtils.ts';
import { Automation } from './automation.ts';
import { BaseComponentCache } from './baseComponentCache.ts';
import type { BaseComponentDefaults } from './baseComponentDefaults.ts';
import type { BaseOptions, ComponentEvent, Id } from './contract.ts';
import { renderEmptyText } from './emptyText.ts';
import { appendSharedDefs, removeSharedDefs } from './sharedDefs.ts';

/**
 * A chart, a gauge, a legend: what a widget shows, or a part of it. It draws its options at a size, and tells its callback what the
 * user does. Every render ends with one "ready" event, after its animation.
 */
export abstract class BaseComponent<Options extends BaseOptions = BaseOptions> extends Container {
  static readonly renderEmptyText = renderEmptyText;

  Width = 0;
  Height = 0;
  protected abstract readonly Defaults: BaseComponentDefaults<Options>;
  protected EventManager: EventManager | undefined;
  /** Of the render that has not ended yet. */
  protected Animation: Playable | undefined;
  /** While the animation of a render is stopped, so that its end is not taken for that of the render. */
  protected AnimationStopped = false;
  readonly #callback: EventCallback | undefined;
  readonly #renderCache = new BaseComponentCache();
  readonly #optionsCache = new BaseComponentCache();
  #options: Options | undefined;
  #hasContextMenu = false;

  constructor(context: Context, callback?: EventCallback) {
    super(context);
    this.#callback = callback;
  }

  /** Only the size has changed where there are no options. The old picture is there until the new one has taken its place. */
  abstract render(options?: Options, width?: number, height?: number): void;

  /** The widget calls these when nothing but such an option has changed. */
  positionDataCursor?(position: unknown): void;
  scroll?(position: unknown): void;
  /** Names the parts of the component for tests of applications. Every component can have a tooltip. */
  getAutomation(): Automation {
    return new Automation(this);
  }

  highlight(_categories: readonly string[]): void {}
  select(_selection: readonly Id[]): void {}

  /** With the defaults for what the application leaves open. */
  get Options(): Options {
    this.#options ??= this.Defaults.getDefaults();
    return this.#options;
  }

  set Options(options: Options) {
    this.#options = options;
  }

  getOptions(): Options {
    return this.Options;
  }

  /** Without options those of the last render stay. */
  SetOptions(options?: Options): void {
    if (!options) return;
    this.Options = this.Defaults.calcOptions(options);
    this.#optionsCache.clearCache();
  }

  /** Changes some options of a component that has been rendered. */
  applyOptions(options: Partial<Options> | undefined, noClone?: NoClonePaths): void {
    if (this.#options && options) this.SetOptions(JsonUtils.merge(options, this.#options, noClone));
  }

  getWidth(): number {
    return this.Width;
  }

  getHeight(): number {
    return this.Height;
  }

  getEventManager(): EventManager | undefined {
    return this.EventManager;
  }

  /** For values of one render, which clears it. */
  getCache(): BaseComponentCache {
    return this.#renderCache;
  }

  /** For values that follow from the options alone. */
  getOptionsCache(): BaseComponentCache {
    return this.#optionsCache;
  }

  setContextMenu(hasContextMenu: boolean): void {
    this.#hasContextMenu = hasContextMenu;
  }

  /** Whether the application has a menu for the widget. */
  hasContextMenu(): boolean {
    return this.#hasContextMenu;
  }

  /** Where a menu opens that is asked for by a key. */
  getKeyboardFocus(): Element | undefined {
    return this.EventManager?.getFocus()?.getTargetElem?.();
  }

  setSelectionMode(mode: 'none' | 'single' | 'multiple' | undefined): void {
    const type = mode === 'multiple' ? SelectionHandler.TYPE_MULTIPLE : SelectionHandler.TYPE_SINGLE;
    if (mode !== 'single' && mode !== 'multiple') this.EventManager?.setSelectionHandler(undefined);
    else if (this.getSelectionHandler()?.getType() !== type) {
      this.EventManager?.setSelectionHandler(new SelectionHandler(type));
    }
  }

  isSelectionSupported(): boolean {
    return this.getSelectionHandler() !== undefined;
  }

  getSelectionHandler(): SelectionHandler | undefined {
    return this.EventManager?.getSelectionHandler();
  }

  dispatchEvent(event: ComponentEvent): void {
    this.#callback?.(event, this);
  }

  /** A component keeps inside its size, strokes included. */
  override getDimensionsWithStroke(target?: Displayable): Rectangle {
    return this.getDimensions(target);
  }

  /** Puts a definition where all drawings of the page can refer to it, once: the caller looks for its id first. */
  appendSharedDefs<Definition extends SVGElement>(definition: Definition): Definition {
    return appendSharedDefs(definition);
  }

  override destroy(): void {
    this.StopAnimation();
    this.EventManager?.removeListeners(this);
    this.EventManager?.destroy();
    this.EventManager = undefined;
    const drawings = [...document.getElementsByClassName('kx-plxbase')];
    const isLastOfPage = drawings.every((drawing) => drawing === this.getCtx().getContainer());
    if (this.IsParentRoot() && isLastOfPage) removeSharedDefs();
    super.destroy();
  }

  /**
   * The last step of each render. Plays the animation by which the new picture comes, if there is one, then takes the old picture
   * away by `clean` and tells that the component is ready. When a newer render interrupts it, that one tells.
   */
  protected FinishRender(animation: Playable | undefined, clean: () => void): void {
    this.StopAnimation();
    this.UpdateAriaAttributes();
    if (animation && !isStill(this.getCtx())) {
      this.Animation = animation;
      Playable.appendOnEnd(animation, () => {
        clean();
        if (!this.AnimationStopped) this.RenderComplete();
      });
      animation.play();
    } else {
      animation?.stop(true);
      clean();
      this.RenderComplete();
    }
  }

  protected RenderComplete(): void {
    this.Animation = undefined;
    this.AnimationStopped = false;
    this.getCtx().resetIsOffscreen();
    this.dispatchEvent(EventFactory.newReadyEvent());
  }

  /** What the animation does at its end, it does now. */
  protected StopAnimation(jumpToEnd = false): void {
    const animation = this.Animation;
    if (!animation) return;
    this.AnimationStopped = true;
    try {
      animation.stop(jumpToEnd);
    } finally {
      this.Animation = undefined;
      this.AnimationStopped = false;
    }
  }

  /** Whether the component is all that its widget shows, and no part of another one. */
  protected IsParentRoot(): boolean {
    return this.getParent() === this.getCtx().getStage();
  }

  /** For screen readers. */
  protected GetComponentDescription(): string | undefined {
    return this.Options.translations?.componentName;
  }

  protected UpdateAriaAttributes(): void {
    if (!this.IsParentRoot()) return;
    const { labelAndValue, labelDataVisualization } = this.Options.translations ?? {};
    const description = AriaUtils.processAriaLabel(this.GetComponentDescription());
    this.getCtx().setAriaRole('application');
    this.getCtx().setAriaLabel(ResourceUtils.format(labelAndValue, [labelDataVisualization, description]));
  }
}
