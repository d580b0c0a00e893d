import { isPressedIn } from '../../kernel/dom/press.ts';
import { shouldSkipAnimation } from '../anim/animator.ts';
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
 * Chart, gauge, legend or other component that a widget shows, or a part of one. It draws its options at a given size,
 * and reports user actions to its callback. Every render ends with one "ready" event, after its animation.
 */
export abstract class BaseComponent<Options extends BaseOptions = BaseOptions> extends Container {
  static readonly renderEmptyText = renderEmptyText;

  Width = 0;
  Height = 0;
  protected abstract readonly Defaults: BaseComponentDefaults<Options>;
  protected EventManager: EventManager | undefined;
  /** Animation of the current render. */
  protected Animation: Playable | undefined;
  /**
   * True while a render's animation is being stopped, so that the end of the animation doesn't count as the end of the
   * render.
   */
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

  /** Without options, only the size has changed. The old drawing stays until the new one replaces it. */
  abstract render(options?: Options, width?: number, height?: number): void;

  /** Called by the widget if only the corresponding option has changed. */
  positionDataCursor?(position: unknown): void;
  scroll?(position: unknown): void;
  /**
   * Names the parts of the component for applications' tests. The default only knows the tooltip, which every component
   * can have.
   */
  getAutomation(): Automation {
    return new Automation(this);
  }

  highlight(_categories: readonly string[]): void {}
  select(_selection: readonly Id[]): void {}

  /** Options with defaults for those that the application doesn't set. */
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

  /** Without options, keeps those of the last render. */
  SetOptions(options?: Options): void {
    if (!options) return;
    this.Options = this.Defaults.calcOptions(options);
    this.#optionsCache.clearCache();
  }

  /** Changes some options of a component that was rendered before. */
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

  /** Cache for values of a single render. Each render clears it. */
  getCache(): BaseComponentCache {
    return this.#renderCache;
  }

  /** Cache for values that depend only on the options. */
  getOptionsCache(): BaseComponentCache {
    return this.#optionsCache;
  }

  setContextMenu(hasContextMenu: boolean): void {
    this.#hasContextMenu = hasContextMenu;
  }

  /** Whether the application has defined a context menu for the widget. */
  hasContextMenu(): boolean {
    return this.#hasContextMenu;
  }

  /** Returns the element at which a context menu opens when the user requests it with a key. */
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

  /** Components stay inside their size, strokes included. */
  override getDimensionsWithStroke(target?: Displayable): Rectangle {
    return this.getDimensions(target);
  }

  /**
   * Adds a definition that all drawings of the page can refer to. Callers must check first whether its ID already
   * exists.
   */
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
   * Last step of each render. Plays the animation that shows the new drawing, if there is one. Then calls `clean` to
   * remove the old drawing, and reports that the component is ready. If a newer render interrupts the animation, only
   * the newer one reports this. Skips the animation while the user is pressing something in the component.
   */
  protected FinishRender(animation: Playable | undefined, clean: () => void): void {
    this.StopAnimation();
    this.UpdateAriaAttributes();
    if (animation && !shouldSkipAnimation(this.getCtx()) && !this.isPressed()) {
      this.Animation = animation;
      const playing = new AbortController();
      Playable.appendOnEnd(animation, () => {
        playing.abort();
        clean();
        if (!this.AnimationStopped) this.RenderComplete();
      });
      this.#endOnInput(playing.signal);
      animation.play();
    } else {
      animation?.stop(true);
      clean();
      this.RenderComplete();
    }
  }

  /**
   * Ends the animation when the user presses a key or the pointer, because many components ignore both while it plays.
   */
  #endOnInput(signal: AbortSignal): void {
    const end = (event: Event) => {
      const { target } = event;
      // Waits for "touchstart". The end of the animation may remove the touched element, which then couldn't receive
      // that event.
      if (event instanceof PointerEvent && event.pointerType === 'touch') return;
      if (!(target instanceof Node && this.getCtx().getContainer().contains(target))) return;
      this.StopAnimation(true);
      this.RenderComplete();
    };
    for (const type of ['pointerdown', 'touchstart', 'keydown'])
      document.addEventListener(type, end, { capture: true, signal });
  }

  /** Whether the user holds the mouse button or a finger on the component. An animation would interrupt the press. */
  protected isPressed(): boolean {
    return isPressedIn(this.getCtx().getContainer());
  }

  protected RenderComplete(): void {
    this.Animation = undefined;
    this.AnimationStopped = false;
    this.getCtx().resetIsOffscreen();
    this.getCtx().updateActiveElement();
    this.dispatchEvent(EventFactory.newReadyEvent());
  }

  /** Runs the callbacks for the end of the animation immediately. */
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

  /** Whether the component is everything that its widget shows, and not a part of another component. */
  protected IsParentRoot(): boolean {
    return this.getParent() === this.getCtx().getStage();
  }

  /** Returns the description for screen readers. */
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
