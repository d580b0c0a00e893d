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
// Widgets hear of what is shown and hidden around them, whatever does that.
import './subtrees.ts';

// Pages can put templates into lists and charts without importing the bindings by themselves.
loadTemplateEngine.fill(async () => (await import('../binding/templateEngine.ts')).bindingTemplateEngine);

/** Finds something inside a widget by name. */
export interface SubIdLocator {
  readonly subId?: string;
  readonly [key: string]: unknown;
}

type ConnectionChange = 'connected' | 'disconnected';

/**
 * What all widgets are built on. A class names itself in `widgetName`, says in `defaults` which options it adds, and
 * extends the hooks below, each with a call of the base's own. `createWidget` makes a widget: its constructor only takes
 * what it gets, and `create` runs the hooks once all fields are there.
 */
export abstract class BaseComponent<Options extends BaseOptions = BaseOptions> extends ContextMenuOwner<Options> {
  static readonly widgetName: string = 'baseComponent';
  static readonly defaults: object = { contextMenu: null, rootAttributes: null };

  /** An id for this widget alone. */
  readonly uuid = getUniqueId();

  readonly #type: WidgetClass;
  #given: Partial<Options>;
  // Most widgets need none of these, and a page can have thousands.
  #ended: AbortController | undefined;
  #endings: Set<() => void> | undefined;
  #resources: AbortController | undefined;
  #areResourcesReleased = false;
  #propertyContext: PropertyContext | undefined;
  #pendingChange: ConnectionChange | undefined;
  #isAncestorDisabled = false;
  #savedAttributes: readonly SavedAttributes[] | undefined;

  constructor(element: HTMLElement, options: Partial<Options>, host?: WidgetHost) {
    super(element, host, new OptionStore(defaultsOf(new.target), options));
    this.#type = new.target;
    this.#given = options;
  }

  get widgetName(): string {
    return this.#type.widgetName;
  }

  /** Names the widget among texts and data that are not the framework's alone: "kx-kxPopup". */
  get widgetFullName(): string {
    return `kx-${this.widgetName}`;
  }

  /** The custom element around the widget's element, where that is an inner one. */
  get OuterWrapper(): HTMLElement | null {
    return this.host && this.host.element !== this.element ? this.host.element : null;
  }

  /** The outermost element of what the widget shows. Widgets that wrap their element give the wrapper. */
  widget(): HTMLElement {
    return this.element;
  }

  /** Aborted when the widget is destroyed. Listeners and whatever else outlives a call end with it. */
  protected get ended(): AbortSignal {
    this.#ended ??= new AbortController();
    return this.#ended.signal;
  }

  /**
   * Aborted when the widget's element leaves the page; `_SetupResources` makes a new one. For listeners on what is not
   * the widget's own, such as the window.
   */
  protected get resources(): AbortSignal {
    if (!this.#resources) {
      this.#resources = new AbortController();
      if (this.#areResourcesReleased) this.#resources.abort();
    }
    return this.#resources.signal;
  }

  /** Says the same as `resources.aborted`, without making that signal. */
  protected get areResourcesReleased(): boolean {
    return this.#areResourcesReleased;
  }

  /** Called once, by `createWidget`. */
  create(): void {
    try {
      this._SaveAttributes(this.element);
      this._InitOptions(this.#given);
      this.#given = {};
      this._ComponentCreate();
      this._AfterCreate();
      this._SetupResources();
      this.element.classList.add('kx-component-initnode');
    } catch (error) {
      this.#end();
      throw error;
    }
    this._AfterCreateEvent();
  }

  /** Widgets that change attributes of their element save them here, and put them back in `_RestoreAttributes`. */
  protected _SaveAttributes(_element: HTMLElement): void {}

  protected _RestoreAttributes(): void {}

  protected _SaveAllAttributes(...elements: readonly HTMLElement[]): void {
    this.#savedAttributes = elements.map((element) => new SavedAttributes(element));
  }

  /** The attributes that an element had, by name; null while nothing is saved. */
  protected _GetSavedAttributes(element: HTMLElement): ReadonlyMap<string, string> | null {
    if (!this.#savedAttributes) return null;
    return this.#savedAttributes.find((saved) => saved.element === element)?.values ?? new Map();
  }

  protected _RestoreAllAttributes(): void {
    for (const saved of this.#savedAttributes ?? []) saved.restore();
  }

  /** Gives options the defaults that only the running page knows. `given` are those that the widget was made with. */
  protected _InitOptions(given: Partial<Options>): void {
    this.#initTranslations(this.store, given);
    this.#initDefaults(this.store, given);
    this._initContextMenuOption(given);
  }

  /** The value that an option has here as long as nobody gives it one. */
  getDefault(name: string): unknown {
    const store = new OptionStore(defaultsOf(this.#type), {});
    this.#initTranslations(store, {});
    this.#initDefaults(store, {});
    return store.read(name);
  }

  /** Builds what the widget shows. */
  protected _ComponentCreate(): void {}

  protected _AfterCreate(): void {
    const attributes = this.store.read('rootAttributes');
    if (isPlainRecord(attributes)) setRootAttributes(this.widget(), attributes);
  }

  protected _AfterCreateEvent(): void {}

  /** Begins what the widget needs only while its element is in the page. */
  protected _SetupResources(): void {
    if (this.#areResourcesReleased) this.#resources = undefined;
    this.#areResourcesReleased = false;
    this._SetupContextMenu();
  }

  protected _ReleaseResources(): void {
    this._ReleaseContextMenu();
    this.#endResources();
  }

  /** Takes over what changed around the widget without its knowledge. */
  refresh(): void {
    this.#propertyContext = undefined;
    this._SetupContextMenu();
  }

  /** Ends a plain widget and leaves its element as it was. */
  destroy(): void {
    if (this.host) throw new Error('destroy cannot be called on a custom element');
    const { element } = this;
    this._trigger('destroy');
    element.dispatchEvent(new CustomEvent('_kxDestroy'));
    this._ReleaseResources();
    this.#end();
    element.classList.remove('kx-component-initnode');
    const root = this.widget();
    root.classList.remove('kx-disabled');
    root.removeAttribute('aria-disabled');
    removeStateClasses(element);
    this._RestoreAttributes();
    this.#propertyContext = undefined;
  }

  /** The widget's element came into the page. */
  _NotifyAttached(): void {
    this.#propertyContext = undefined;
  }

  _NotifyDetached(): void {
    this.#propertyContext = undefined;
    removeStateClasses(this.widget());
  }

  /** The widget can be seen, for the first time or again. */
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

  /** Code of the page tells of what it moves; custom elements know by themselves. */
  __handleSubtreeAttached(): void {
    if (!this.host) this._NotifyAttached();
  }

  __handleSubtreeDetached(): void {
    if (!this.host) this._NotifyDetached();
  }

  /** Whether resources are kept when the element is taken out and put back at once, as sorting a list does. */
  protected _VerifyConnectedForSetup(): boolean {
    return false;
  }

  /** Called for attributes that the metadata of the element names in `_WATCHED_ATTRS`. */
  _WatchedAttributeChanged(_name: string, _before: string | null, _after: string | null): void {}

  /** What takes the focus for the widget. */
  GetFocusElement(): HTMLElement {
    return this.element;
  }

  getNodeBySubId(locator: SubIdLocator | null): Node | null {
    return locator?.subId ? null : this.element;
  }

  getSubIdByNode(_node: Node): SubIdLocator | null {
    return null;
  }

  /** A text of this widget. Its placeholders take their values from a record or a list, or from single values. */
  getTranslatedString(key: string, ...parameters: readonly unknown[]): string {
    const pattern = this.readOption(`translations.${key}`);
    return typeof pattern === 'string' ? Translations.applyParameters(pattern, toPatternParameters(parameters)) : key;
  }

  /** Under which name the framework's texts hold those of this widget. */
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

  /** The custom element, or the element of a plain widget. */
  _getRootElement(): HTMLElement {
    return this.host?.element ?? this.element;
  }

  _GetReadingDirection(): 'ltr' | 'rtl' {
    return getReadingDirection();
  }

  /** An id for something inside the widget. */
  _GetSubId(suffix: string): string {
    return `${this.element.id || this.uuid}_${suffix}`;
  }

  /** Gives the widget's element an id where it has none, until `removeUniqueId`. */
  uniqueId(): void {
    this.element.id ||= this.uuid;
  }

  removeUniqueId(): void {
    if (this.element.id === this.uuid) this.element.removeAttribute('id');
  }

  /** What code of the page that draws a part of the widget is told, by which it finds the component. */
  protected _FixRendererContext(context: PlainRecord): PlainRecord {
    if (!this.host) return context;
    const { component: _component, ...others } = context;
    return { ...others, componentElement: this.host.element };
  }

  /** Elements have their parts drawn by functions that give a record with the content in `insert`. */
  protected _WrapCustomElementRenderer(renderer: unknown): unknown {
    if (!this.host || typeof renderer !== 'function') return renderer;
    return (context: unknown) => {
      const drawn: unknown = renderer(context);
      return isPlainRecord(drawn) ? (drawn.insert ?? null) : null;
    };
  }

  /** Listens to the widget's element until the widget is destroyed, at a fifth of the cost of a listener with a signal. */
  protected _Listen<Type extends keyof HTMLElementEventMap>(
    type: Type,
    listener: (event: HTMLElementEventMap[Type]) => void,
  ): void {
    const { element } = this;
    element.addEventListener(type, listener);
    this.#untilEnded(() => element.removeEventListener(type, listener));
  }

  /** Shows by classes that something inside the widget has the focus. As with the next two, the result ends it. */
  protected _focusable(options: FocusableOptions): () => void {
    return this.#untilEnded(makeFocusable(options));
  }

  protected _AddHoverable(options: PointerClassOptions): () => void {
    return this.#untilEnded(makeHoverable(options));
  }

  protected _AddActiveable(options: PointerClassOptions): () => void {
    return this.#untilEnded(makeActiveable(options));
  }

  /** Settles once the bindings of the element have delivered what waits. */
  protected async _GetThrottlePromise(): Promise<void> {
    const provider = await (this.host && getElementState(this.host.element)?.getBindingProviderPromise());
    await provider?.__GetThrottlePromise();
  }

  /** Ends something with the widget, unless it has ended before. */
  #untilEnded(end: () => void): () => void {
    const finish = () => {
      this.#endings?.delete(finish);
      end();
    };
    this.#endings ??= new Set();
    this.#endings.add(finish);
    return finish;
  }

  #end(): void {
    this._ReleaseContextMenu();
    this.#endResources();
    this.#ended ??= new AbortController();
    this.#ended.abort();
    for (const finish of this.#endings ?? []) finish();
    forgetWidget(this.element, this);
  }

  #endResources(): void {
    this.#areResourcesReleased = true;
    this.#resources?.abort();
  }

  /** Works off a change of connection later, unless it is taken back in the meantime. */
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

  #initTranslations(store: OptionStore, given: Partial<Options>): void {
    const { translations } = given;
    if (translations !== undefined && !isPlainRecord(translations)) return;
    const [, ...baseNames] = widgetNamesOf(this.#type);
    const sections = [...baseNames.map((name) => `kx-${name}`).toReversed(), this._GetTranslationsSectionName()];
    const follow = () => sections.map((section) => Translations.getResource(section));
    store.define('translations', new ComputedOption(undefined, follow, translations));
  }

  #initDefaults(store: OptionStore, given: Partial<Options>): void {
    const typeDefaults = defaultsOf(this.#type);
    for (const [name, defaults] of __getDefaultOptions([...widgetNamesOf(this.#type), 'default'])) {
      const value: unknown = Reflect.get(given, name);
      if (value !== undefined && !isPlainRecord(value)) continue;
      const follow = () =>
        defaults.map((each) => (each instanceof DynamicDefault ? each.getCallback(this.#getPropertyContext()) : each));
      const isDynamic = defaults.some((each) => each instanceof DynamicDefault);
      store.define(
        name,
        isDynamic
          ? new ComputedOption(typeDefaults[name], follow, value)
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
