import './plxBase.css';
import { Context as PageContext } from '../../kernel/busy/context.ts';
import { Config } from '../../kernel/l10n/config.ts';
import type { PlainRecord } from '../../kernel/plainRecord.ts';
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { __GetWidgetConstructor, subtreeAttached } from '../../widget/components.ts';
import type { Menu } from '../../widget/contextMenu/menu.ts';
import type { MenuGesture } from '../../widget/gestures/contextMenuGesture.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import type { ComponentEvent } from '../component/contract.ts';
import type { Context, LocaleHelpers } from '../scene/context.ts';
import { Agent } from '../util/agent.ts';
import type { FetchChildren, HandlerEvent, PlxComponent } from './contract.ts';
import { CustomRenderers } from './customRenderers.ts';
import { DrawingArea } from './drawingArea.ts';
import { createLocaleHelpers, type DateConverters, type NumberConverters } from './localeHelpers.ts';
import { SizeObserver } from './sizeObserver.ts';
import { StyleProcessor } from './styleProcessor.ts';
import { getFirstBracketedString, getIndexPath, getStringFromIndexPath } from './subIds.ts';
import { textSize } from './textSize.ts';

const isList = (value: unknown): value is readonly unknown[] => Array.isArray(value);
/** Formats an offset for the position of a popup, such as "+12", in whole pixels. */
const toOffset = (pixels: number) => `${pixels < 0 ? '-' : '+'}${Math.abs(Math.round(pixels))}`;
const toTexts = (value: unknown) => (isList(value) ? value.map(String) : []);

/**
 * Base class of the widgets for charts, gauges and other visualizations. It passes the element's options and size to a
 * component of the toolkit, and writes the user's changes back. Define an element like this:
 *
 *     export const gauge = element('kx-gauge', { ...plxProperties, value: number.writeback() });
 *
 *     class GaugeWidget extends PlxBaseComponent<OptionsOf<typeof gauge>> {
 *       static override readonly widgetName = 'kxGauge';
 *       static override readonly defaults = gauge.defaults;
 *
 *       protected override _CreatePlxComponent(context: Context, callback: EventCallback): Gauge {
 *         return new Gauge(context, callback);
 *       }
 *     }
 *
 *     defineWidget(gauge, GaugeWidget);
 *
 * See `WidgetHooks` for the other hooks. The component exists while the element is in the page, and is created again
 * when the element returns.
 */
export abstract class PlxBaseComponent<
  Options extends BaseOptions = BaseOptions,
  Component extends PlxComponent = PlxComponent,
> extends CustomRenderers<Options, Component> {
  static override readonly widgetName: string = 'plxBaseComponent';
  static override readonly defaults: object = { trackResize: 'on' };

  /** Size of the last render. Undefined if the component determines its own size. */
  protected _width: number | undefined;
  protected _height: number | undefined;
  /** Whether a render is pending until the element is displayed. */
  protected _renderNeeded = false;
  readonly #styles = new StyleProcessor();
  readonly #sizeObserver = new SizeObserver(this.element, (isNewSize) => this.#handleElementChange(isNewSize));
  #drawingArea: DrawingArea | undefined;
  #localeHelpers: LocaleHelpers = {};
  #locale = Config.getLocale();
  #stopFollowingLocale: (() => void) | undefined;
  #endBusyState: (() => void) | undefined;

  override destroy(): void {
    super.destroy();
    this._EndDrawing();
    this.element.classList.remove(...this._GetComponentStyleClasses());
    this.element.replaceChildren();
  }

  override _NotifyAttached(): void {
    super._NotifyAttached();
    this.#renderIfNeeded();
  }

  override _NotifyInitShown(): void {
    super._NotifyInitShown();
    this.#renderIfNeeded();
  }

  override _NotifyShown(): void {
    super._NotifyShown();
    this.#renderIfNeeded();
  }

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    const subId = locator && this._ConvertLocatorToSubId(locator);
    const part = subId ? this._component?.getAutomation?.().getDomElementForSubId(subId) : undefined;
    return part ?? super.getNodeBySubId(locator);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    const element = node instanceof Element ? node : node.parentElement;
    const subId = this._component?.getAutomation?.().getSubIdForDomElement(element);
    return subId ? this._ConvertSubIdToLocator(subId) : null;
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    this.element.classList.add(...this._GetComponentStyleClasses());
    this.store.write('_widgetConstructor', __GetWidgetConstructor(this.element, this.widgetName));
    this.#beginDrawing();
    this._LoadResources();
  }

  protected override _AfterCreate(): void {
    super._AfterCreate();
    this._ProcessOptions();
    this._Render();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    if (!this._context) {
      this.#beginDrawing();
      this._Render();
    }
    this.#updateSizeObserver();
    if (!this.#drawingArea?.ownsContext) return;
    textSize.subscribe(this.#handleTextSizeChange);
    this.#stopFollowingLocale = Config.onLocaleChange(() => this.#handleLocaleChange());
  }

  protected override _ReleaseResources(): void {
    super._ReleaseResources();
    this.#sizeObserver.setActive(false);
    textSize.unsubscribe(this.#handleTextSizeChange);
    this.#stopFollowingLocale?.();
    // A drawing that is shared with an outer widget is destroyed by that widget.
    if (this.#drawingArea?.ownsContext) this._EndDrawing();
  }

  /** Keeps the drawing if the element is only moved. */
  protected override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  /** Call this in `_LoadResources`, with the loaded converter modules, if the drawing contains numbers or dates. */
  protected _SetLocaleHelpers(numberConverters: NumberConverters, dateConverters: DateConverters): void {
    this.#localeHelpers = createLocaleHelpers(numberConverters, dateConverters);
    this._context?.setLocaleHelpers(this.#localeHelpers);
  }

  protected override _setOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    const changed = Object.fromEntries(values);
    const names = Object.keys(changed);
    const dataNames = Object.keys(this._GetSimpleDataProviderConfigs());
    for (const name of names) if (dataNames.includes(name)) this._ReleaseData(name);
    super._setOptions(values, flags);
    this._OptionChangeHandler(changed);
    this.#updateSizeObserver();
    this._ProcessOptions();
    if (!this._context) return;
    const optionsWithoutRender = [...this._GetEventTypes(), ...this._GetOptimizedOptions()];
    const isRenderNeeded = this._numDeferredObjs > 0 || names.some((name) => !optionsWithoutRender.includes(name));
    if (isRenderNeeded) this._Render();
    else this._UpdateNoRenderOptions(changed);
  }

  /** The component made these changes itself, so the drawing already shows them. */
  protected override _internalSetOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    super._internalSetOptions(values, flags);
    if (!this._context) return;
    this._OptionChangeHandler(Object.fromEntries(values));
    this._ProcessOptions();
    const paths = flags.subproperty ? [flags.subproperty.path] : values.map(([name]) => name);
    for (const path of paths) this._KeepInDrawing(path.replaceAll('.', '/'), this.readOption(path));
  }

  /** Applies changes of a few options to the existing drawing. */
  protected _UpdateNoRenderOptions(changed: Readonly<PlainRecord>): void {
    const component = this._component;
    if ('highlightedCategories' in changed) component?.highlight(toTexts(changed.highlightedCategories));
    if ('selection' in changed) component?.select(isList(changed.selection) ? changed.selection : []);
    if ('dataCursorPosition' in changed) component?.positionDataCursor?.(changed.dataCursorPosition);
    if ('scrollPosition' in changed) component?.scroll?.(changed.scrollPosition);
  }

  /** Handles user actions in the drawing. Widgets handle their own events, and pass the others to this method. */
  protected _HandleEvent(event: ComponentEvent): void {
    switch (event.type) {
      case 'selection':
        this._UserOptionChange('selection', event.selection);
        break;
      case 'categoryHide':
      case 'categoryShow':
        this._UserOptionChange('hiddenCategories', event.hiddenCategories);
        break;
      case 'categoryHighlight':
        this._UserOptionChange('highlightedCategories', event.categories);
        break;
      case 'optionChange':
        this._UserOptionChange(event.key, event.value, event.optionMetadata);
        break;
      case 'touchHoldRelease':
        this.#openMenuByTouch(event.nativeEvent);
        break;
      case 'plxRender':
        this._Render();
        break;
      case 'notready':
        this._NotReady();
        break;
      case 'ready':
        if (this._numDeferredObjs === 0) this._MakeReady();
        break;
      default:
    }
  }

  /** Notifies the application and its bindings. Doesn't redraw, because the drawing already shows the change. */
  protected _UserOptionChange(key: string, value: unknown, optionMetadata?: object): void {
    const metadata = optionMetadata && { optionMetadata: { ...optionMetadata } };
    this.writeOption(key, value, { _context: { internalSet: true, writeback: true, ...metadata } });
  }

  /** Draws everything or, with `sizeOnly`, adapts the existing drawing to the element's current size. */
  protected _Render(sizeOnly = false): void {
    if (this._Measure(sizeOnly)) this._Draw(sizeOnly);
  }

  /**
   * Reads everything from the page that the drawing depends on. Returns false while the element isn't displayed.
   * Widgets that appear in large numbers all measure before the first of them draws, so that the browser calculates the
   * layout only once.
   */
  protected _Measure(sizeOnly = false): boolean {
    const context = this._context;
    if (!context) return false;
    context.hideTooltips();
    this._NotReady();
    if (!context.isReadyToRender() || (sizeOnly && this._renderNeeded)) {
      this.#postponeRender();
      return false;
    }
    this.#attempt(() => this.#readPage(context));
    return true;
  }

  /** Call this immediately after `_Measure`. */
  protected _Draw(sizeOnly = false): void {
    this.#attempt(() => {
      if (!sizeOnly || !this._optionsCopy || this._renderNeeded) {
        this._renderCount++;
        this._renderNeeded = false;
        this.#updateSizeObserver();
        if (this._resolveDeferredDataItems() && this._optionsCopy) this.#renderComponent(this._optionsCopy, false);
      } else if (this._numDeferredObjs === 0) {
        this._renderCount++;
        this.#renderComponent(this._optionsCopy, true);
      }
    });
  }

  /** Called when all data has arrived. The element may be hidden by then. */
  protected override _RenderComponent(options: PlainRecord): void {
    if (this._context?.isReadyToRender()) this.#renderComponent(options, false);
    else this.#postponeRender();
  }

  #renderComponent(options: PlainRecord, sizeOnly: boolean): void {
    this._CleanAllTemplates(sizeOnly);
    this._component?.render(sizeOnly ? undefined : options, this._width, this._height);
    // The component may have changed the element's size.
    if (this._IsFlowingLayoutSupported()) this.#sizeObserver.measure();
    const { element } = this;
    const isFocusable = element.hasAttribute('tabindex');
    if (!element.hasAttribute('role')) {
      if (isFocusable) element.removeAttribute('tabindex');
    } else if (!isFocusable) element.tabIndex = 0;
  }

  protected override _ProcessStyles(options: PlainRecord): void {
    const { element } = this;
    this.#styles.processStyles(element, options, this._GetComponentStyleClasses(), this._GetChildStyleClasses());
  }

  /** Handles changes of rows and templates. */
  protected override _GetDPEventHandler(): (event: HandlerEvent) => void {
    return (event) => {
      if (event.type === 'notReady') this._NotReady();
      else if (event.type === 'clearState') this._TemplateHandler.clear(event.dataProperty);
      else if (event.type === 'dataUpdated') this._Render();
    };
  }

  /** Returns the function that fetches the children of a row, for widgets with trees that users can expand. */
  protected _getFetchDataHandler(dataProperty: string): FetchChildren {
    return async (dataProvider, expandedKeySet, target, parentKey) => {
      const [rows, engine] = await Promise.all([
        this._DataProviderHandler.fetchChildrenData(dataProperty, dataProvider, parentKey, expandedKeySet),
        this._TemplateHandler.getTemplateEngineIfNeeded(),
      ]);
      const { paths, values } = this._ProcessTemplates(dataProperty, rows, engine, true, parentKey, false, true);
      const [[path], [items]] = [paths, values];
      if (target && path !== undefined) target[path] = items;
      return items;
    };
  }

  /**
   * Ignores touch: after a long press, the menu opens only when the user lifts the finger, which the component reports
   * as "touchHoldRelease".
   */
  protected override _NotifyContextMenuGesture(menu: Menu, event: MouseEvent, gesture: MenuGesture): void {
    if (gesture === 'touch') return;
    if (gesture !== 'keyboard') {
      super._NotifyContextMenuGesture(menu, event, gesture);
      return;
    }
    const item = this._component?.getKeyboardFocus()?.getBoundingClientRect();
    const { left, top } = this.element.getBoundingClientRect();
    const at = item
      ? `left${toOffset(item.left + item.width / 2 - left)} top${toOffset(item.top + item.height / 2 - top)}`
      : 'center';
    this._OpenContextMenu(event, gesture, { position: { at } });
  }

  /** Marks the element as busy until `_MakeReady` is called. Several calls have the same effect as one. */
  protected _NotReady(): void {
    const root = this._getRootElement();
    this.#endBusyState ??= PageContext.getContext(root)
      .getBusyContext()
      .addBusyState({ description: () => `${root.localName} with id '${root.id}' is being drawn` });
  }

  protected override _MakeReady(): void {
    const end = this.#endBusyState;
    this.#endBusyState = undefined;
    end?.();
  }

  protected override _EndDrawing(): void {
    const { _component: component } = this;
    if (!this._context) return;
    this._component = undefined;
    this._context = undefined;
    // Ignores data that is still loading.
    this._renderCount++;
    this._numDeferredObjs = 0;
    this._optionsCopy = undefined;
    this._ReleaseData();
    this._CleanAllTemplates();
    component?.destroy();
    component?.removeFromParent();
    this.#drawingArea?.destroy();
    this.#drawingArea = undefined;
    this._MakeReady();
  }

  /**
   * Converts the locator by which applications' tests find a part of the drawing. Override this if the widget uses
   * other names than its component.
   */
  protected _ConvertLocatorToSubId(locator: SubIdLocator): string | undefined {
    return locator.subId;
  }

  protected _ConvertSubIdToLocator(subId: string): SubIdLocator {
    return { subId };
  }

  protected _GetIndexPath(subId: string): number[] {
    return getIndexPath(subId);
  }

  protected _GetFirstIndex(subId: string): number | undefined {
    return getIndexPath(subId)[0];
  }

  protected _GetFirstBracketedString(subId: string): string | undefined {
    return getFirstBracketedString(subId);
  }

  protected _GetStringFromIndexPath(path: readonly number[]): string {
    return getStringFromIndexPath(path);
  }

  /** Ends the busy state if the step fails. */
  #attempt(step: () => void): void {
    try {
      step();
    } catch (error) {
      this._MakeReady();
      throw error;
    }
  }

  /**
   * While a render is pending, also observes elements that don't track their size, to notice when they're displayed.
   */
  #updateSizeObserver(): void {
    const isObserverNeeded = this._renderNeeded || this.store.read('trackResize') !== 'off';
    this.#sizeObserver.setActive(isObserverNeeded && this.element.isConnected);
  }

  #handleElementChange(isNewSize: boolean): void {
    if (!this._context?.isReadyToRender()) this._context?.hideTooltips();
    else if (this._renderNeeded) this._Render();
    else if (isNewSize) this._Render(true);
  }

  readonly #handleTextSizeChange = (): void => {
    if (this._context) this._Render(true);
  };

  async #handleLocaleChange(): Promise<void> {
    // Lets the application set the page's direction first.
    await undefined;
    if (this._context) this._Render();
  }

  #renderIfNeeded(): void {
    if (this._renderNeeded) this._Render();
  }

  /** Restarts the size observer, so that it reports the size even if the element is hidden for less than a frame. */
  #postponeRender(): void {
    this._renderNeeded = true;
    this.#sizeObserver.setActive(false);
    this.#updateSizeObserver();
    this._MakeReady();
  }

  #beginDrawing(): void {
    const area = new DrawingArea(this.element, this._IsSizedByStyle());
    const { context } = area;
    this.#drawingArea = area;
    this._context = context;
    if (area.ownsContext) {
      context.dataProviderProps = Object.keys(this._GetSimpleDataProviderConfigs());
      context.setLocaleHelpers(this.#localeHelpers);
      context.setTooltipAttachedCallback(subtreeAttached);
      context.setOverlayAttachedCallback(subtreeAttached);
      context.setFixContextCallback((record) => this._FixRendererContext(record));
      context.setCustomElement(this._IsCustomElement());
      context.setReadingDirection(this._GetReadingDirection());
    }
    if (document.body.classList.contains('kx-hicontrast')) Agent.setHighContrast(true);
    const component = this._CreatePlxComponent(context, (event) => this._HandleEvent(event));
    component.setContextMenu(this._GetContextMenu() !== null);
    const testId = Agent.isEnvironmentTest() && this.element.dataset.kxPlxTestId;
    if (testId) component.setId(testId);
    context.getStage().addChild(component);
    this._component = component;
  }

  /** Reads everything that the component needs to know before it draws. */
  #readPage(context: Context): void {
    const size = this.#sizeObserver.measure();
    // Forces a full render. A render for a new size only would keep the old text style.
    if (this.#styles.updatePageStyle(this.element, context)) this._renderNeeded = true;
    const isFlowing = this._IsFlowingLayoutSupported();
    this._width = isFlowing ? undefined : size.w;
    this._height = isFlowing ? undefined : size.h;
    if (this.#drawingArea?.ownsContext) {
      const direction = this._GetReadingDirection();
      if (direction !== context.getReadingDirection()) this._renderNeeded = true;
      context.setReadingDirection(direction);
    }
    const locale = Config.getLocale();
    if (locale !== this.#locale) {
      this.#locale = locale;
      this._LoadResources();
      this._renderNeeded = true;
    }
    this.store.write('_width', this._width ?? null);
    this.store.write('_height', this._height ?? null);
    if (!Agent.isEnvironmentTest() || !this.store.read('_locale')) this.store.write('_locale', locale);
    if (this._IsDraggable()) this.element.draggable = true;
  }

  #openMenuByTouch({ changedTouches: [touch] }: TouchEvent): void {
    if (!touch || !this._GetContextMenu()) return;
    const { clientX, clientY, target } = touch;
    const event = new MouseEvent('contextmenu', { clientX, clientY });
    // Tells the application which item was pressed. Dispatching the event would open the menu twice.
    this._OpenContextMenu(Object.defineProperty(event, 'target', { value: target }), 'touch');
  }
}
