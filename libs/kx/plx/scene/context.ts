import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import { AnimationScheduler } from '../anim/animationScheduler.ts';
import { Point } from '../geom/point.ts';
import type { BaseEvent } from '../input/baseEvent.ts';
import { KeyboardInput } from '../input/keyboard/keyboardInput.ts';
import { followPressedItems } from '../input/pressedShape.ts';
import { ActionMenu } from '../overlay/actionMenu.ts';
import { HtmlTooltipManager } from '../overlay/htmlTooltipManager.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { clearFontCache } from '../text/fonts.ts';
import { Agent } from '../util/agent.ts';
import { Definitions } from './definitions.ts';
import type { Displayable } from './displayable.ts';
import { DrawingAria } from './drawingAria.ts';
import { KeyboardOrder } from './keyboardOrder.ts';
import { Stage } from './stage.ts';
import { createElement } from './svgElements.ts';
import { resetUniqueIds } from './uniqueIds.ts';

const DEFAULT_FONT_FAMILY = "-apple-system,BlinkMacSystemFont,'Segoe UI','Helvetica Neue',Arial,sans-serif";

let contextCount = 0;

/** Converters that a widget passes to its drawing, so that dates and numbers look the same as elsewhere in the app. */
export interface LocaleHelpers {
  createNumberConverter?(options?: object): { format(value: number): string };
  isoToDateConverter?(value: unknown): unknown;
  /** Converts a date to local time with its UTC offset. Returns other values unchanged. */
  dateToIsoWithTimeZoneConverter?(value: unknown): unknown;
}

type AttachedCallback = (element: Element) => void;
type RendererContext = Readonly<Record<string, unknown>>;

const normalizeFamily = (family: string) => family.replaceAll(', ', ',').replaceAll('"', "'");

/** A drawing in one element of the page, with everything that its components share. */
export class Context {
  static readonly DEFAULT_FONT_SIZE = CSSStyle.DEFAULT_FONT_SIZE;

  /** Text styles of the element, needed to measure texts. */
  letterSpacing: string | undefined;
  wordSpacing: string | undefined;
  fontVariantNumeric: string | undefined;
  /** Font size of the document's root element, which "rem" units refer to. */
  rootFontSize: string | undefined;
  /** Names of options that contain data. They are passed on by reference, never copied. */
  dataProviderProps: readonly string[] = [];

  readonly #root: SVGSVGElement;
  readonly #container: HTMLElement;
  /** Element at the origin of the drawing. */
  readonly #origin: Element;
  #definitions: Definitions | undefined;
  readonly #stage: Stage;
  readonly #keyboard = new KeyboardOrder();
  #keyboardInput: KeyboardInput | undefined;
  readonly #dndManagers: object[] = [];
  readonly #aria: DrawingAria;
  #sizingSvg: SVGSVGElement | undefined;
  #fontFamily = DEFAULT_FONT_FAMILY;
  #fontSize = Context.DEFAULT_FONT_SIZE;
  #fontWeight = '400';
  readonly #tooltips = new Map<string, HtmlTooltipManager>();
  #actionMenu: ActionMenu | undefined;
  #scheduler: AnimationScheduler | undefined;
  #readingDirection: 'ltr' | 'rtl' | undefined;
  #isOffscreen: boolean | undefined;
  #localeHelpers: LocaleHelpers = {};
  #tooltipAttached: AttachedCallback | undefined;
  #overlayAttached: AttachedCallback | undefined;
  #fixContext: ((context: RendererContext) => RendererContext) | undefined;
  #isCustomElement = false;
  #lastEvent: { readonly native: Event; readonly event: BaseEvent } | undefined;
  readonly #end = new AbortController();

  /**
   * Page coordinates are relative to `reference`, or to the container by default. With `isSized`, the container already
   * has its size, so it needs no sizing SVG. The caller then adds the drawing when there is something to show, and
   * coordinates are relative to the drawing itself.
   */
  constructor(container: HTMLElement, id?: string, reference?: HTMLElement, isSized = false) {
    Agent.detectAgain();
    this.#container = container;
    this.#aria = new DrawingAria(container);
    this.#root = createElement('svg', id && `${id}_svg`);
    this.#origin = reference ?? (isSized ? this.#root : container);
    if (!isSized) {
      container.append(this.#root);
      this.addSizingSvg();
    }
    this.#stage = new Stage(this, this.#root, `${id || `_plx${contextCount}`}_stage`);
    contextCount++;
    const stage = this.#stage.getElem();
    stage.setAttribute('font-size', this.#fontSize);
    stage.setAttribute('font-family', this.#fontFamily);
    stage.setAttribute('font-weight', this.#fontWeight);
    this.#root.append(stage);
    followPressedItems(container, this.#stage, this.#end.signal);
  }

  static requestAnimationFrame(callback: FrameRequestCallback): number {
    return requestAnimationFrame(callback);
  }

  static cancelAnimationFrame(request: number): void {
    cancelAnimationFrame(request);
  }

  /** For tests that compare drawings with earlier ones. Call this between two drawings. */
  static resetUniqueSeeds(): void {
    resetUniqueIds();
  }

  /** Call this when the page's fonts have changed, so that all texts are measured again. */
  static resetCaches(): void {
    clearFontCache();
  }

  /** Creates a drawing in another element for the same widget. */
  createContext(container: HTMLElement, id?: string, reference?: HTMLElement): Context {
    const context = new Context(container, id, reference);
    context.dataProviderProps = this.dataProviderProps;
    context.setLocaleHelpers(this.#localeHelpers);
    context.setReadingDirection(this.#readingDirection);
    return context;
  }

  /** Doesn't empty the element: the widget does that. */
  destroy(): void {
    this.#scheduler?.destroy();
    this.releaseTooltipResources();
    this.#keyboardInput?.destroy();
    this.#end.abort();
  }

  getSvgDocument(): SVGSVGElement {
    return this.#root;
  }

  getContainer(): HTMLElement {
    return this.#container;
  }

  getStage(): Stage {
    return this.#stage;
  }

  getRootAttribute(name: string): string | null {
    return this.#root.getAttribute(name);
  }

  getSizingSvg(): SVGSVGElement | undefined {
    return this.#sizingSvg;
  }

  /** Lets the drawing fill its element without enlarging it, in browsers that need help with that. */
  addSizingSvg(): void {
    if (this.#sizingSvg || (Agent.engine !== 'blink' && Agent.browser !== 'safari')) return;
    this.#root.style.cssText = 'position: absolute; left: 0px; top: 0px; padding: inherit';
    this.#sizingSvg = createElement('svg');
    this.#sizingSvg.style.cssText = 'width: 100%; height: 100%';
    this.#root.after(this.#sizingSvg);
  }

  removeSizingSvg(): void {
    if (!this.#sizingSvg) return;
    Object.assign(this.#root.style, { position: '', left: '', top: '', padding: '' });
    this.#sizingSvg.remove();
    this.#sizingSvg = undefined;
  }

  /** Creates a parent for HTML elements on top of the drawing. */
  createOverlayDiv(): HTMLDivElement {
    const overlay = document.createElement('div');
    Object.assign(overlay.style, { position: 'relative', top: '-100%' });
    return overlay;
  }

  getDefaultFontFamily(): string {
    return this.#fontFamily;
  }

  setDefaultFontFamily(family: string | undefined): void {
    const next = family ? normalizeFamily(family) : this.#fontFamily;
    if (next === this.#fontFamily) return;
    this.#fontFamily = next;
    this.#stage.getElem().setAttribute('font-family', next);
  }

  isDefaultFontFamily(family: string): boolean {
    return normalizeFamily(family) === this.#fontFamily;
  }

  getDefaultFontSize(): string {
    return this.#fontSize;
  }

  setDefaultFontSize(size: string | undefined): void {
    if (!size || size === this.#fontSize) return;
    this.#fontSize = size;
    this.#stage.getElem().setAttribute('font-size', size);
  }

  getDefaultFontWeight(): string {
    return this.#fontWeight;
  }

  setDefaultFontWeight(weight: string | undefined): void {
    if (!weight || weight === this.#fontWeight) return;
    this.#fontWeight = weight;
    this.#stage.getElem().setAttribute('font-weight', weight);
  }

  /** Name of the theme whose behavior components should follow. Undefined if the theme doesn't define one. */
  getThemeBehavior(): string | undefined {
    const behavior = ThemeUtils.parseJSONFromFontFamily('kx-theme-json')?.behavior;
    return typeof behavior === 'string' ? behavior : undefined;
  }

  /**
   * Definitions that nodes add with their own setters. Use the methods below for definitions that you create yourself.
   */
  getDefinitions(): Definitions {
    this.#definitions ??= new Definitions(this.#root);
    return this.#definitions;
  }

  getDefs(): SVGDefsElement {
    return this.getDefinitions().element;
  }

  appendDefs(element: Element): void {
    this.getDefinitions().append(element);
  }

  removeDefs(element: Element): void {
    this.getDefinitions().remove(element);
  }

  getScheduler(): AnimationScheduler {
    this.#scheduler ??= new AnimationScheduler();
    return this.#scheduler;
  }

  getTooltipManager(key = '_plxTooltip'): HtmlTooltipManager {
    const id = `${key}${this.#stage.getId()}`;
    const existing = this.#tooltips.get(id);
    if (existing) return existing;
    const manager = new HtmlTooltipManager(this, id);
    this.#tooltips.set(id, manager);
    return manager;
  }

  /** Menu that all components of the drawing open for touched items. */
  getCustomTooltipManager(): ActionMenu {
    this.#actionMenu ??= new ActionMenu(this, `_plxCustomTooltip${this.#stage.getId()}`);
    return this.#actionMenu;
  }

  hideTooltips(): void {
    this.#actionMenu?.closeActionTooltip();
    for (const manager of this.#tooltips.values()) manager.hideTooltip();
  }

  releaseTooltipResources(): void {
    this.#actionMenu?.releaseTooltipResources();
    for (const manager of this.#tooltips.values()) manager.releaseTooltipResources();
  }

  getStageAbsolutePosition(): Point {
    const { x, y } = Agent.getElementPosition(this.#origin);
    return new Point(Math.trunc(x), Math.trunc(y));
  }

  pageToStageCoords(x: number, y: number): Point {
    const stage = this.getStageAbsolutePosition();
    return new Point(x - stage.x, y - stage.y);
  }

  stageToPageCoords(x: number, y: number): Point {
    const stage = this.getStageAbsolutePosition();
    return new Point(x + stage.x, y + stage.y);
  }

  /**
   * Whether the drawing is scrolled out of view. Cached until `resetIsOffscreen`, unless `shouldRecheck` asks for a new
   * measurement.
   */
  isOffscreen(shouldRecheck = false): boolean {
    if (!shouldRecheck && this.#isOffscreen !== undefined) return this.#isOffscreen;
    const { left, right, top, bottom } = this.#root.getBoundingClientRect();
    const { clientWidth, clientHeight } = document.documentElement;
    const isOffscreen =
      bottom < 0 || right < 0 || top > (innerHeight || clientHeight) || left > (innerWidth || clientWidth);
    if (!shouldRecheck) this.#isOffscreen = isOffscreen;
    return isOffscreen;
  }

  resetIsOffscreen(): void {
    this.#isOffscreen = undefined;
  }

  /** False while the element isn't displayed, because nothing in it could be measured. */
  isReadyToRender(): boolean {
    if (this.#end.signal.aborted) return false;
    if (this.#container.offsetParent) return true;
    const { position, display } = getComputedStyle(this.#container);
    return position === 'fixed' && display !== 'none';
  }

  getReadingDirection(): 'ltr' | 'rtl' | undefined {
    return this.#readingDirection;
  }

  /**
   * Sets the direction on the drawing itself. Otherwise, texts would move before they are redrawn when the page changes
   * its direction.
   */
  setReadingDirection(direction: 'ltr' | 'rtl' | undefined): void {
    this.#readingDirection = direction;
    if (direction) this.#root.setAttribute('direction', direction);
    else this.#root.removeAttribute('direction');
  }

  getLocaleHelpers(): LocaleHelpers {
    return this.#localeHelpers;
  }

  setLocaleHelpers(helpers: LocaleHelpers): void {
    this.#localeHelpers = helpers;
  }

  getNumberConverter(options?: object): { format(value: number): string } | undefined {
    return this.#localeHelpers.createNumberConverter?.(options);
  }

  getTooltipAttachedCallback(): AttachedCallback | undefined {
    return this.#tooltipAttached;
  }

  /** The callback notifies the framework of elements that a tooltip adds to the page. */
  setTooltipAttachedCallback(callback: AttachedCallback | undefined): void {
    this.#tooltipAttached = callback;
  }

  getOverlayAttachedCallback(): AttachedCallback | undefined {
    return this.#overlayAttached;
  }

  setOverlayAttachedCallback(callback: AttachedCallback | undefined): void {
    this.#overlayAttached = callback;
  }

  setFixContextCallback(callback: ((context: RendererContext) => RendererContext) | undefined): void {
    this.#fixContext = callback;
  }

  /** Returns the context for a renderer function of the application, in the form that the widget defines. */
  fixRendererContext(context: RendererContext): RendererContext {
    return this.#fixContext?.(context) ?? context;
  }

  isCustomElement(): boolean {
    return this.#isCustomElement;
  }

  setCustomElement(isCustomElement: boolean): void {
    this.#isCustomElement = isCustomElement;
  }

  setAriaLabel(label?: string): void {
    this.#aria.setLabel(label);
  }

  setAriaRole(role?: string): void {
    this.#aria.setRole(role);
  }

  /** Tells screen readers which node has the keyboard focus. */
  setActiveElement(node: Displayable): void {
    this.#aria.setActive(node);
  }

  /** Called by containers. */
  handleRemoval(node: Displayable): void {
    this.#aria.handleRemoval(node.getOuterElem());
  }

  /** Call this after nodes that were removed may have returned to the drawing. */
  updateActiveElement(): void {
    this.#aria.update();
  }

  getKeyboardInput(): KeyboardInput {
    this.#keyboardInput ??= new KeyboardInput(this, this.#keyboard);
    return this.#keyboardInput;
  }

  /** Sets the components between which the Tab key moves. The first one has the keyboard focus. */
  setKeyboardFocusArray(order: readonly Displayable[]): void {
    this.#keyboard.set(order);
  }

  getCurrentKeyboardFocus(): Displayable | undefined {
    return this.#keyboard.current;
  }

  setCurrentKeyboardFocus(node: Displayable): boolean {
    return this.#keyboard.moveTo(node);
  }

  nextKeyboardFocus(): Displayable | undefined {
    return this.#keyboard.moveBy(1);
  }

  previousKeyboardFocus(): Displayable | undefined {
    return this.#keyboard.moveBy(-1);
  }

  /** Call this with the key event that moved the focus into the drawing. */
  resetCurrentKeyboardFocus(event: Pick<KeyboardEvent, 'key' | 'shiftKey'>): void {
    this.#keyboard.enterWithKey(event);
  }

  /**
   * Adds an event manager that takes part in drag and drop. The managers are kept in the order in which they were
   * added.
   */
  addDndEventManager(manager: object): void {
    this.#dndManagers.push(manager);
  }

  removeDndEventManager(manager: object): void {
    const index = this.#dndManagers.indexOf(manager);
    if (index >= 0) this.#dndManagers.splice(index, 1);
  }

  isLastDndEventManager(manager: object): boolean {
    return this.#dndManagers.at(-1) === manager;
  }

  /**
   * Returns the wrapper of a native event. All nodes that handle the event get the same object, so that they see each
   * other's changes to it.
   */
  shareEvent(native: Event, wrap: () => BaseEvent): BaseEvent {
    if (this.#lastEvent?.native !== native) this.#lastEvent = { native, event: wrap() };
    return this.#lastEvent.event;
  }
}
