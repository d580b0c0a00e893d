import { getElementState } from '../elements/registry.ts';
import { getUniqueId } from '../elements/uniqueId.ts';
import { type FocusableOptions, makeFocusable } from '../kernel/dom/makeFocusable.ts';
import { getReadingDirection } from '../kernel/dom/readingDirection.ts';
import type { PatternParameters } from '../kernel/l10n/pattern.ts';
import { Translations } from '../kernel/l10n/translations.ts';
import { isPlainRecord, type PlainRecord } from '../kernel/plainRecord.ts';
import { loadTemplateEngine } from '../kernel/templateEngine.ts';
import { ContextMenuOwner } from './contextMenu/contextMenuOwner.ts';
import { __getDefaultOptions, DynamicDefault } from './defaultOptions.ts';
import { forgetWidget } from './elementWidgets.ts';
import type { BaseOptions } from './optionOwner.ts';
import { ComputedOption } from './options/computedOption.ts';
import { mergeLayers } from './options/layers.ts';
import { OptionStore } from './options/optionStore.ts';
import { makeActiveable, makeHoverable, type PointerClassOptions } from './pointerClasses.ts';
import { findContainers, type PropertyContext } from './propertyContext.ts';
import { setRootAttributes } from './rootAttributes.ts';
import { SavedAttributes } from './savedAttributes.ts';
import { removeStateClasses } from './stateClasses.ts';
import { defaultsOf, type WidgetClass, widgetNamesOf } from './widgetClasses.ts';
import type { WidgetHost } from './widgetHost.ts';
// Lets other code notify widgets when it shows or hides the part of the page around them.
import './subtrees.ts';

// Lets applications use templates in lists and charts without importing the bindings themselves.
loadTemplateEngine.provide(async () => (await import('../binding/templateEngine.ts')).bindingTemplateEngine);

/** Identifies something inside a widget by name. */
export interface SubIdLocator {
  readonly subId?: string;
  readonly [key: string]: unknown;
}

type ConnectionChange = 'connected' | 'disconnected';

/**
 * Base class of all widgets. A subclass defines its name in `widgetName` and its own options in `defaults`. It
 * overrides the hooks below, and calls the base method in each of them. Create widgets with `createWidget`: the
 * constructor only stores its arguments, and `create` runs the hooks when all fields are initialized.
 */
export abstract class BaseComponent<Options extends BaseOptions = BaseOptions> extends ContextMenuOwner<Options> {
  static readonly widgetName: string = 'baseComponent';
  static readonly defaults: object = { contextMenu: null, rootAttributes: null };

  /** Unique id of this widget. */
  readonly uuid = getUniqueId();

  readonly #type: WidgetClass;
  #initialOptions: Partial<Options>;
  // Created on demand, because a page can have thousands of widgets, and most need none of these.
  #ended: AbortController | undefined;
  #cleanups: Set<() => void> | undefined;
  #resources: AbortController | undefined;
  #areResourcesReleased = false;
  #propertyContext: PropertyContext | undefined;
  #pendingChange: ConnectionChange | undefined;
  #isAncestorDisabled = false;
  #savedAttributes: readonly SavedAttributes[] | undefined;

  constructor(element: HTMLElement, options: Partial<Options>, host?: WidgetHost) {
    super(element, host, new OptionStore(defaultsOf(new.target), options));
    this.#type = new.target;
    this.#initialOptions = options;
  }

  get widgetName(): string {
    return this.#type.widgetName;
  }

  /**
   * Name with the framework's prefix, such as "kx-kxPopup". Identifies the widget in texts and data that contain
   * entries of other code too.
   */
  get widgetFullName(): string {
    return `kx-${this.widgetName}`;
  }

  /** The custom element around the widget's element. Null if they are the same, or if the widget is a plain one. */
  get OuterWrapper(): HTMLElement | null {
    return this.host && this.host.element !== this.element ? this.host.element : null;
  }

  /** Returns the outermost element of the widget. Widgets that wrap their element return the wrapper. */
  widget(): HTMLElement {
    return this.element;
  }

  /** Aborted when the widget is destroyed. Use it for listeners and everything else that outlives a call. */
  protected get ended(): AbortSignal {
    this.#ended ??= new AbortController();
    return this.#ended.signal;
  }

  /**
   * Aborted when the widget's element leaves the page. `_SetupResources` creates a new signal. Use it for listeners on
   * objects outside the widget, such as the window.
   */
  protected get resources(): AbortSignal {
    if (!this.#resources) {
      this.#resources = new AbortController();
      if (this.#areResourcesReleased) this.#resources.abort();
    }
    return this.#resources.signal;
  }

  /** Same as `resources.aborted`, but doesn't create the signal. */
  protected get areResourcesReleased(): boolean {
    return this.#areResourcesReleased;
  }

  /** Called once by `createWidget`. */
  create(): void {
    try {
      this._SaveAttributes(this.element);
      this._InitOptions(this.#initialOptions);
      this.#initialOptions = {};
      this._ComponentCreate();
      this._AfterCreate();
      this._SetupResources();
      this.element.classList.add('kx-component-initnode');
    } catch (error) {
      this.#cleanUp();
      throw error;
    }
    this._AfterCreateEvent();
  }

  /** Widgets that change attributes of their element save them here, and restore them in `_RestoreAttributes`. */
  protected _SaveAttributes(_element: HTMLElement): void {}

  protected _RestoreAttributes(): void {}

  protected _SaveAllAttributes(...elements: readonly HTMLElement[]): void {
    this.#savedAttributes = elements.map((element) => new SavedAttributes(element));
  }

  /** Returns the saved attributes of an element by name. Null if nothing is saved. */
  protected _GetSavedAttributes(element: HTMLElement): ReadonlyMap<string, string> | null {
    if (!this.#savedAttributes) return null;
    return this.#savedAttributes.find((saved) => saved.element === element)?.values ?? new Map();
  }

  protected _RestoreAllAttributes(): void {
    for (const saved of this.#savedAttributes ?? []) saved.restore();
  }

  /** Sets defaults that are only known at run time. */
  protected _InitOptions(initialOptions: Partial<Options>): void {
    this.#initTranslations(this.store, initialOptions);
    this.#initDefaults(this.store, initialOptions);
    this._initContextMenuOption(initialOptions);
  }

  /** Returns the current default of an option. */
  getDefault(name: string): unknown {
    const store = new OptionStore(defaultsOf(this.#type), {});
    this.#initTranslations(store, {});
    this.#initDefaults(store, {});
    return store.read(name);
  }

  /** Creates the content of the widget. */
  protected _ComponentCreate(): void {}

  protected _AfterCreate(): void {
    const attributes = this.store.read('rootAttributes');
    if (isPlainRecord(attributes)) setRootAttributes(this.widget(), attributes);
  }

  protected _AfterCreateEvent(): void {}

  /** Sets up everything that the widget needs only while its element is in the page. */
  protected _SetupResources(): void {
    if (this.#areResourcesReleased) this.#resources = undefined;
    this.#areResourcesReleased = false;
    this._SetupContextMenu();
  }

  protected _ReleaseResources(): void {
    this._ReleaseContextMenu();
    this.#endResources();
  }

  /** Updates the widget. Call this when something around it has changed without notifying it. */
  refresh(): void {
    this.#propertyContext = undefined;
    this._SetupContextMenu();
  }

  /** Destroys a plain widget and restores its element. */
  destroy(): void {
    if (this.host) throw new Error('destroy cannot be called on a custom element');
    const { element } = this;
    this._trigger('destroy');
    element.dispatchEvent(new CustomEvent('_kxDestroy'));
    this._ReleaseResources();
    this.#cleanUp();
    element.classList.remove('kx-component-initnode');
    const root = this.widget();
    root.classList.remove('kx-disabled');
    root.removeAttribute('aria-disabled');
    removeStateClasses(element);
    this._RestoreAttributes();
    this.#propertyContext = undefined;
  }

  /** Called when the widget's element enters the page. */
  _NotifyAttached(): void {
    this.#propertyContext = undefined;
  }

  _NotifyDetached(): void {
    this.#propertyContext = undefined;
    removeStateClasses(this.widget());
  }

  /** Called when the widget becomes visible in the initial rendering. Later, `_NotifyShown` is called instead. */
  _NotifyInitShown(): void {}

  _NotifyShown(): void {}

  _NotifyHidden(): void {}

  __handleConnected(): void {
    this._NotifyAttached();
    if (!this.#delay('connected')) this._SetupResources();
  }

  __handleDisconnected(): void {
    if (!this.#delay('disconnected')) this._ReleaseResources();
    this._NotifyDetached();
  }

  /**
   * Called when the application reports that it has moved a part of the page. Custom elements notice this themselves.
   */
  __handleSubtreeAttached(): void {
    if (!this.host) this._NotifyAttached();
  }

  __handleSubtreeDetached(): void {
    if (!this.host) this._NotifyDetached();
  }

  /**
   * Whether to keep resources when the element is removed and immediately inserted again, for example when a list is
   * sorted.
   */
  protected _VerifyConnectedForSetup(): boolean {
    return false;
  }

  /** Called when an attribute changes that the element's metadata lists in `_WATCHED_ATTRS`. */
  _WatchedAttributeChanged(_name: string, _before: string | null, _after: string | null): void {}

  /** Returns the element that takes the focus for the widget. */
  GetFocusElement(): HTMLElement {
    return this.element;
  }

  getNodeBySubId(locator: SubIdLocator | null): Node | null {
    return locator?.subId ? null : this.element;
  }

  getSubIdByNode(_node: Node): SubIdLocator | null {
    return null;
  }

  /**
   * Returns a text of this widget. The values for its placeholders can be a record, an array or separate parameters.
   */
  getTranslatedString(key: string, ...parameters: readonly unknown[]): string {
    const pattern = this.readOption(`translations.${key}`);
    return typeof pattern === 'string' ? Translations.applyParameters(pattern, toPatternParameters(parameters)) : key;
  }

  /** Returns the name of this widget's group in the framework's texts. */
  protected _GetTranslationsSectionName(): string {
    return this.widgetFullName;
  }

  protected override _OptionStored(name: string, value: unknown): void {
    if (name === 'disabled') this.#showDisabled(value === true);
    if (name === 'contextMenu') this._SetupContextMenu();
  }

  protected _IsEffectivelyDisabled(): boolean {
    return this.#isAncestorDisabled || this.store.read('disabled') === true;
  }

  __setAncestorComponentDisabled(isDisabled: boolean): void {
    this.#isAncestorDisabled = isDisabled;
  }

  _IsCustomElement(): boolean {
    return this.host !== undefined;
  }

  /** Returns the custom element, or the element of a plain widget. */
  _getRootElement(): HTMLElement {
    return this.host?.element ?? this.element;
  }

  _GetReadingDirection(): 'ltr' | 'rtl' {
    return getReadingDirection();
  }

  /** Returns an id for an element inside the widget. */
  _GetSubId(suffix: string): string {
    return `${this.element.id || this.uuid}_${suffix}`;
  }

  /** Sets an id on the widget's element if it has none. `removeUniqueId` removes it again. */
  uniqueId(): void {
    this.element.id ||= this.uuid;
  }

  removeUniqueId(): void {
    if (this.element.id === this.uuid) this.element.removeAttribute('id');
  }

  /**
   * Adapts the context for renderers of the application. For custom elements, the context refers to the element, not to
   * the widget.
   */
  protected _FixRendererContext(context: PlainRecord): PlainRecord {
    if (!this.host) return context;
    const { component: _component, ...others } = context;
    return { ...others, componentElement: this.host.element };
  }

  /**
   * Wraps a renderer of a custom element. Such renderers return a record with the content in `insert`, but the widget
   * expects the content itself.
   */
  protected _WrapCustomElementRenderer(renderer: unknown): unknown {
    if (!this.host || typeof renderer !== 'function') return renderer;
    return (context: unknown) => {
      const rendered: unknown = renderer(context);
      return isPlainRecord(rendered) ? (rendered.insert ?? null) : null;
    };
  }

  /**
   * Adds a listener to the widget's element until the widget is destroyed. Five times faster than a listener with a
   * signal.
   */
  protected _Listen<Type extends keyof HTMLElementEventMap>(
    type: Type,
    listener: (event: HTMLElementEventMap[Type]) => void,
  ): void {
    const { element } = this;
    element.addEventListener(type, listener);
    this.#addCleanup(() => element.removeEventListener(type, listener));
  }

  /** Adds classes while the focus is inside the widget, until the returned function is called. */
  protected _focusable(options: FocusableOptions): () => void {
    return this.#addCleanup(makeFocusable(options));
  }

  protected _AddHoverable(options: PointerClassOptions): () => void {
    return this.#addCleanup(makeHoverable(options));
  }

  protected _AddActiveable(options: PointerClassOptions): () => void {
    return this.#addCleanup(makeActiveable(options));
  }

  /** Resolves when the element's bindings have delivered all pending changes. */
  protected async _GetThrottlePromise(): Promise<void> {
    const provider = await (this.host && getElementState(this.host.element)?.getBindingProviderPromise());
    await provider?.__GetThrottlePromise();
  }

  /** Calls `end` when the widget is destroyed, unless the returned function has been called before. */
  #addCleanup(end: () => void): () => void {
    const finish = () => {
      this.#cleanups?.delete(finish);
      end();
    };
    this.#cleanups ??= new Set();
    this.#cleanups.add(finish);
    return finish;
  }

  #cleanUp(): void {
    this._ReleaseContextMenu();
    this.#endResources();
    this.#ended ??= new AbortController();
    this.#ended.abort();
    for (const finish of this.#cleanups ?? []) finish();
    forgetWidget(this.element, this);
  }

  #endResources(): void {
    this.#areResourcesReleased = true;
    this.#resources?.abort();
  }

  /**
   * Handles a change of connection in a microtask, unless it is reverted before that. Returns false if it has to be
   * handled immediately.
   */
  #delay(change: ConnectionChange): boolean {
    if (!this._VerifyConnectedForSetup()) return false;
    if (!this.#pendingChange) queueMicrotask(() => this.#applyPendingChange(change));
    this.#pendingChange = change;
    return true;
  }

  #applyPendingChange(first: ConnectionChange): void {
    const last = this.#pendingChange;
    this.#pendingChange = undefined;
    if (last !== first) return;
    if (last === 'connected') this._SetupResources();
    else this._ReleaseResources();
  }

  #showDisabled(isDisabled: boolean): void {
    const root = this.widget();
    root.classList.toggle('kx-disabled', isDisabled);
    root.setAttribute('aria-disabled', String(isDisabled));
    if (isDisabled) removeStateClasses(root);
  }

  #initTranslations(store: OptionStore, initialOptions: Partial<Options>): void {
    const { translations } = initialOptions;
    if (translations !== undefined && !isPlainRecord(translations)) return;
    const [, ...baseNames] = widgetNamesOf(this.#type);
    const sections = [...baseNames.map((name) => `kx-${name}`).toReversed(), this._GetTranslationsSectionName()];
    const getTexts = () => sections.map((section) => Translations.getResource(section));
    store.define('translations', new ComputedOption(undefined, getTexts, translations));
  }

  #initDefaults(store: OptionStore, initialOptions: Partial<Options>): void {
    const typeDefaults = defaultsOf(this.#type);
    for (const [name, defaults] of __getDefaultOptions([...widgetNamesOf(this.#type), 'default'])) {
      const value: unknown = Reflect.get(initialOptions, name);
      if (value !== undefined && !isPlainRecord(value)) continue;
      const getLayers = () =>
        defaults.map((each) => (each instanceof DynamicDefault ? each.getCallback(this.#getPropertyContext()) : each));
      const isDynamic = defaults.some((each) => each instanceof DynamicDefault);
      store.define(
        name,
        isDynamic
          ? new ComputedOption(typeDefaults[name], getLayers, value)
          : mergeLayers([typeDefaults[name], ...defaults, value]),
      );
    }
  }

  #getPropertyContext(): PropertyContext {
    const { element, host } = this;
    this.#propertyContext ??= {
      containers: findContainers(element),
      element,
      isCustomElement: host !== undefined,
      ...(host && { customElement: host.element }),
    };
    return this.#propertyContext;
  }
}

function toPatternParameters(parameters: readonly unknown[]): PatternParameters {
  const [first] = parameters;
  if (parameters.length !== 1) return parameters.length === 0 ? {} : parameters;
  return Array.isArray(first) || isPlainRecord(first) ? first : [first];
}
