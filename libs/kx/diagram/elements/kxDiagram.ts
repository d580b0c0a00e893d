/*
 * Defines the element `kx-diagram` and the widget that connects it to a `Diagram`.
 * `_ProcessOptions` prepares the options: it moves the element's renderers into `nodeContent`,
 * wraps local lists in a data source and stores handlers for contexts and cleanup.
 * `_TemplateRenderer` keeps the context of an item's template in `#templates`, and later state
 * changes are merged into it instead of running the template again. Opening and closing start as
 * requests that listeners can prevent, and the finished change comes back as an event that updates
 * `expanded`.
 */
import './diagram.css';
import { type ElementOf, element } from '../../elements/element.ts';
import { anything, list, number, object, oneOf, onlyBound, record, string } from '../../elements/property.ts';
import { getElementState, isElementRegistered } from '../../elements/registry.ts';
import { Context as PageContext } from '../../kernel/busy/context.ts';
import { Logger } from '../../kernel/logger.ts';
import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';
import type { BindingTemplateEngine } from '../../kernel/templateEngine.ts';
import {
  type ChildStyleClasses,
  type DataConfigs,
  PlxBaseComponent,
  type PlxComponent,
  plxMethods,
  plxProperties,
  type RendererOption,
  StyleProcessor,
} from '../../plx/base/index.ts';
import type { ComponentEvent, EventCallback, Id } from '../../plx/component/contract.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { NoClonePaths } from '../../plx/util/jsonUtils.ts';
import type { DataProvider } from '../../providers/contract.ts';
import { type KeySet, KeySetImpl } from '../../providers/keys/keySet.ts';
import type { DiagramDataSource } from '../../providers/older/otherDataSources.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { Diagram } from '../diagram.ts';
import { strings } from '../diagramDefaults.ts';
import type { DiagramLayout, DiagramLinkOptions, DiagramNodeOptions, PanZoomState } from '../diagramOptions.ts';
import { toKeySet } from '../expansion.ts';
import type { ContentRequest, ItemRenderer, ItemState } from '../items/itemState.ts';
import type { JsonDiagramNode } from '../jsonDiagramDataSource.ts';
import {
  type ChildNodes,
  type ListSource,
  LocalDiagramDataSource,
  type ToLink,
  type ToNode,
} from '../localDiagramDataSource.ts';
import './itemElements.ts';
import { ItemTemplates, isThresholdBetween, readThresholds } from './itemTemplates.ts';

type Renderer = (context: PlainRecord) => unknown;

const renderer = onlyBound<(context: PlainRecord) => unknown>();
const animation = oneOf('auto', 'none').or('none');
/**
 * The keys double as the list of paths in `_GetComponentRendererOptions`, so a name added here
 * also becomes a renderer of both nodes and links there. `zoomRenderer` is kept apart because
 * links have none.
 */
const renderers = { renderer, hoverRenderer: renderer, selectionRenderer: renderer, focusRenderer: renderer };

/**
 * The events are declared with the prefix `kx`, while the widget triggers them without it, as in
 * `beforeExpand`. Translations accept one text for each key of `strings`, so a new default text
 * can be translated without a change here.
 */
export const kxDiagram = element(
  'kx-diagram',
  {
    ...plxProperties,
    /** Positions the nodes and links. */
    layout: onlyBound<DiagramLayout>(),
    /** Lists of nodes and links, promises of them, or functions that return either. */
    nodes: onlyBound<ListSource<JsonDiagramNode>>(),
    links: onlyBound<ListSource<DiagramLinkOptions>>(),
    /** Convert the application's own objects to nodes and links. */
    nodeProperties: onlyBound<ToNode>(),
    linkProperties: onlyBound<ToLink>(),
    /**
     * Returns the children of nodes that don't list them. Not called `childNodes`, since every element has that
     * property.
     */
    childData: onlyBound<ChildNodes>().asOption('childNodes'),
    data: object<DiagramDataSource<DiagramNodeOptions, DiagramLinkOptions>>(),
    /** Rows, which the templates in the slots "nodeTemplate" and "linkTemplate" convert to nodes and links. */
    nodeData: object<DataProvider>(),
    linkData: object<DataProvider>(),
    /** Name of the row in the templates. */
    as: string.or(''),
    /** Containers that are open. */
    expanded: anything<KeySet | 'all'>().writeback(),
    /** Renderers for nodes, used if `nodeContent` has none. */
    ...renderers,
    zoomRenderer: renderer,
    nodeContent: record({ ...renderers, zoomRenderer: renderer }).or({}),
    linkContent: record(renderers).or({}),
    tooltip: record({ renderer }).or({}),
    animationOnDataChange: animation,
    animationOnDisplay: animation,
    dnd: anything().or({}),
    emptyText: string,
    hiddenCategories: list(string).or([]).writeback(),
    highlightedCategories: list(string).or([]).writeback(),
    highlightMatch: oneOf('any', 'all').or('all'),
    hoverBehavior: oneOf('dim', 'none').or('none'),
    nodeHighlightMode: oneOf('node', 'nodeAndIncomingLinks', 'nodeAndOutgoingLinks', 'nodeAndLinks').or('node'),
    linkHighlightMode: oneOf('link', 'linkAndNodes').or('link'),
    maxZoom: number.or(1),
    minZoom: number.or(0),
    overview: record({
      rendered: oneOf('on', 'off'),
      fitArea: oneOf('content', 'canvas'),
      preserveAspectRatio: oneOf('meet', 'none'),
      halign: oneOf('start', 'end', 'left', 'right', 'center'),
      valign: oneOf('top', 'middle', 'bottom'),
    }).or({}),
    panDirection: oneOf('auto', 'x', 'y').or('auto'),
    panning: oneOf('none', 'fixed', 'centerContent', 'auto').or('none'),
    panZoomState: anything<PanZoomState>(),
    promotedLinkBehavior: oneOf('none', 'lazy', 'full').or('lazy'),
    selection: list(anything()).or([]).writeback(),
    selectionMode: oneOf('none', 'single', 'multiple').or('none'),
    styleDefaults: anything().or({}),
    touchResponse: oneOf('touchStart', 'auto').or('auto'),
    zooming: oneOf('none', 'auto').or('none'),
    translations: record(Object.fromEntries(Object.keys(strings).map((key) => [key, string]))).or({}),
  },
  {
    slots: ['nodeTemplate', 'linkTemplate', 'nodeContentTemplate', 'linkContentTemplate', 'tooltipTemplate'],
    events: ['kxBeforeExpand', 'kxExpand', 'kxBeforeCollapse', 'kxCollapse'],
    methods: ['renderDefaultHover', 'renderDefaultSelection', 'renderDefaultFocus', ...plxMethods],
  },
);

type Options = OptionsOf<typeof kxDiagram>;

/**
 * The options that `#applyElementRenderers` copies. A name has to exist both on the element and in
 * `nodeContent`.
 */
const NODE_RENDERERS = ['renderer', 'hoverRenderer', 'selectionRenderer', 'focusRenderer', 'zoomRenderer'] as const;

/**
 * Both helpers add the common prefix: 'linkDefaults/color' becomes
 * 'styleDefaults/linkDefaults/color'.
 */
const text = (path: string) => ({ path: `styleDefaults/${path}`, property: StyleProcessor.TEXT });
const background = (path: string) => ({ path: `styleDefaults/${path}`, property: 'background-color' });
/**
 * Looks for the key `hovered` alone and doesn't check the other fields. Code that reads `zoom`
 * therefore supplies 1 if it is missing.
 */
const isState = (value: unknown): value is ItemState => isPlainRecord(value) && 'hovered' in value;

/** Shows nodes and links, which the application positions. */
export class KxDiagram extends PlxBaseComponent<Options, Diagram> {
  static override readonly widgetName = 'kxDiagram';
  static override readonly defaults = kxDiagram.defaults;

  /**
   * Has at most one context for each type and id, that of the newest template. Tooltips aren't in
   * it.
   */
  readonly #templates = new ItemTemplates();
  /** Reused as long as `inputs` don't change, since the source may have loaded more nodes. */
  #local: { readonly inputs: readonly unknown[]; readonly source: LocalDiagramDataSource } | undefined;
  /** The element's own `renderer`, if `nodeContent` currently contains it. */
  #ownRenderer: ItemRenderer | undefined;

  /**
   * Opens a container. Listeners can prevent this if `isVetoable` is true, which means that the user has asked for it.
   */
  expand(nodeId: Id, isVetoable = false): void {
    // A call from code skips the event, because `_trigger` isn't evaluated if `isVetoable` is
    // false. If a listener prevents the event, the diagram isn't told to open anything, and
    // `expanded` keeps its value.
    if (!isVetoable || this._trigger('beforeExpand', null, { nodeId })) this._component?.expand(nodeId);
  }

  collapse(nodeId: Id, isVetoable = false): void {
    if (!isVetoable || this._trigger('beforeCollapse', null, { nodeId })) this._component?.collapse(nodeId);
  }

  /** Renderers call these methods with their context, to add the diagram's default effects. */
  renderDefaultHover(context: PlainRecord): void {
    this.#renderDefault(context);
  }

  renderDefaultSelection(context: PlainRecord): void {
    this.#renderDefault(context);
  }

  renderDefaultFocus(context: PlainRecord): void {
    this.#renderDefault(context);
  }

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): Diagram {
    return new Diagram(context, callback);
  }

  protected override _GetComponentStyleClasses(): readonly string[] {
    return [...super._GetComponentStyleClasses(), 'kx-diagram'];
  }

  /**
   * Maps style classes to the options that take their values from CSS. One class can fill several
   * paths: `kx-diagram-selected` sets the selection color of nodes, links and promoted links
   * alike. Border values are taken from the top side and the top left corner. The background of
   * the overview comes from `border-top-color` of its class, so setting a background color there
   * doesn't change this option.
   */
  protected override _GetChildStyleClasses(): ChildStyleClasses {
    return {
      ...super._GetChildStyleClasses(),
      'kx-diagram-node': [text('nodeDefaults/labelStyle'), background('nodeDefaults/icon/color')],
      'kx-diagram-container': [
        { path: 'styleDefaults/nodeDefaults/_containerStyle/backgroundColor', property: 'background-color' },
        { path: 'styleDefaults/nodeDefaults/_containerStyle/borderColor', property: 'border-top-color' },
        { path: 'styleDefaults/nodeDefaults/_containerStyle/borderRadius', property: 'border-top-left-radius' },
      ],
      'kx-diagram-link': [
        text('linkDefaults/labelStyle'),
        background('linkDefaults/color'),
        background('promotedLink/color'),
      ],
      'kx-diagram-hover-inner': ['nodeDefaults', 'linkDefaults', 'promotedLink'].map((kind) =>
        background(`${kind}/hoverInnerColor`),
      ),
      'kx-diagram-hover-outer': ['nodeDefaults', 'linkDefaults', 'promotedLink'].map((kind) =>
        background(`${kind}/hoverOuterColor`),
      ),
      'kx-diagram-selected': ['nodeDefaults', 'linkDefaults', 'promotedLink'].map((kind) =>
        background(`${kind}/selectionColor`),
      ),
      'kx-diagram-overview': {
        path: 'styleDefaults/_overviewStyles/overview/backgroundColor',
        property: 'border-top-color',
      },
      'kx-diagram-overview-viewport': [
        { path: 'styleDefaults/_overviewStyles/viewport/backgroundColor', property: 'background-color' },
        { path: 'styleDefaults/_overviewStyles/viewport/borderColor', property: 'border-top-color' },
      ],
      'kx-diagram-empty': { path: '_statusMessageStyle', property: StyleProcessor.TEXT },
    };
  }

  protected override _GetComponentDeferredDataPaths(): Readonly<Record<string, readonly string[]>> {
    return { root: ['nodeData', 'linkData'] };
  }

  protected override _GetSimpleDataProviderConfigs(): DataConfigs {
    // Inside the getter below, `this` is the configuration object, so an arrow function provides
    // the widget. The getter reads `expanded` at the time of use, which includes containers opened
    // after this object was built.
    const getExpanded = () => toKeySet(this.#expanded);
    return {
      nodeData: {
        templateName: 'nodeTemplate',
        templateElementName: 'kx-diagram-node',
        resultPath: 'nodes',
        get expandedKeySet() {
          return getExpanded();
        },
      },
      linkData: { templateName: 'linkTemplate', templateElementName: 'kx-diagram-link', resultPath: 'links' },
    };
  }

  /** Nodes and links aren't cloned: there can be thousands, and some of them refer to each other. */
  protected override _GetComponentNoClonePaths(): NoClonePaths {
    // Identity matters as well: `_ProcessOptions` recognizes the source it has stored in `data` by
    // `===`, and `nodeProperties` gets the application's own objects.
    const ownPaths = { nodes: true, links: true, data: true, nodeData: true, linkData: true, expanded: true } as const;
    return { ...super._GetComponentNoClonePaths(), ...ownPaths };
  }

  protected override _GetComponentRendererOptions(): readonly RendererOption[] {
    // Builds paths such as `nodeContent/hoverRenderer`, and gives all renderers of a group the
    // same slot. One template thus serves both the first drawing and later states, and
    // `_WrapInlineTemplateRenderer` tells them apart by the path.
    const optionsOf = (group: string, slot: string, names: readonly string[]) =>
      names.map((name) => ({ path: `${group}/${name}`, slot }));
    return [
      ...optionsOf('nodeContent', 'nodeContentTemplate', [...Object.keys(renderers), 'zoomRenderer']),
      ...optionsOf('linkContent', 'linkContentTemplate', Object.keys(renderers)),
      { path: 'tooltip/renderer', slot: 'tooltipTemplate' },
    ];
  }

  /**
   * State changes reach a template by assignment to its context, which depends on trackable
   * properties.
   */
  protected override get _NeedsTrackableProperties(): boolean {
    return true;
  }

  protected override _IsDraggable(): boolean {
    // Counts only drag settings that contain something. `{ drag: { nodes: {} } }` gives false, and
    // so does a `dnd` that only describes dropping. One entry with one setting is enough for true.
    const dnd = this.store.read('dnd');
    const drag = isPlainRecord(dnd) && isPlainRecord(dnd.drag) ? Object.values(dnd.drag) : [];
    return drag.some((options) => isPlainRecord(options) && Object.keys(options).length > 0);
  }

  protected override _LoadResources(): void {
    this.store.write('_resources', {
      panUp: 'kx-chart-pan-icon',
      panUpHover: 'kx-chart-pan-icon kx-hover',
      panDown: 'kx-chart-pan-icon kx-active',
      collapse: { icon: 'kx-fwk-icon kx-fwk-icon-minus', width: 10, height: 10 },
      expand: { icon: 'kx-fwk-icon kx-fwk-icon-plus', width: 10, height: 10 },
    });
  }

  protected override _ProcessOptions(): void {
    super._ProcessOptions();
    this.#applyElementRenderers();
    const [nodes, links, childNodes] = [this.option('nodes'), this.option('links'), this.option('childNodes')];
    if (nodes) {
      const [toNode, toLink] = [this.option('nodeProperties'), this.option('linkProperties')];
      // Compared by position and identity. A new array or function in one of the five places
      // creates a new source, and nodes loaded by the old one are lost. A list that is changed in
      // place keeps the old source. In the first run there is nothing to compare, so a source is
      // created.
      const inputs = [nodes, links, childNodes, toNode, toLink];
      if (!this.#local?.inputs.every((value, index) => value === inputs[index])) {
        const source = new LocalDiagramDataSource(nodes, links, { childNodes, toNode, toLink });
        this.#local = { inputs: inputs, source };
      }
      // `nodes` takes precedence over a `data` that the application has set. Once `nodes` is gone,
      // the branch below clears `data` only if it still holds the source made here, so the
      // application's own source stays.
      this.store.write('data', this.#local.source);
    } else if (this.#local && this.store.read('data') === this.#local.source) this.store.write('data', null);
    // Without a value no container is open. The string 'all' passes this check and is kept.
    if (!this.store.read('expanded')) this.store.write('expanded', new KeySetImpl());
    this.store.write('_contextHandler', (request: ContentRequest) => this.#createContext(request));
    // A caller may leave out the type. The undefined value then selects the default of
    // `#cleanTemplate`, which is a node.
    this.store.write('_cleanTemplate', (id: Id, type?: unknown) => this.#cleanTemplate(id, type));
    if (this.store.read('nodeData')) this.store.write('_fetchDataHandler', this._getFetchDataHandler('nodeData'));
  }

  protected override _HandleEvent(event: ComponentEvent): void {
    // The events that start with "before" are requests, and the diagram changes only if the widget
    // calls it back. They come from the user, hence the argument true. 'expand' and 'collapse'
    // report a change that is done, so they can't be prevented and only update the option and the
    // listeners.
    if (event.type === 'beforeExpand') this.expand(event.id, true);
    else if (event.type === 'beforeCollapse') this.collapse(event.id, true);
    else if (event.type === 'beforePanZoomReset') this._panZoomReset();
    else if (event.type === 'expand' || event.type === 'collapse') this.#handleExpansion(event.type, event.id);
    else super._HandleEvent(event);
  }

  /** If the whole diagram was visible, it stays so after a resize, unless the user has panned or zoomed. */
  protected _panZoomReset(): void {
    const diagram = this._component;
    // Both conditions are needed: without the second one, a resize would discard the position that
    // the user has chosen.
    if (diagram?.IsResize() && !diagram.isViewChangedByUser()) diagram.resetPanZoom();
  }

  /** A resize keeps all nodes, including their templates. */
  protected override _CleanAllTemplates(sizeOnly = false): void {
    if (sizeOnly) return;
    // Both steps belong together. If the contexts stayed in `#templates`, later state changes
    // would be merged into templates that are already cleaned.
    super._CleanAllTemplates();
    this.#templates.clear();
  }

  /** Keeps the template of an item, so that it can be updated with each new state. */
  protected override _TemplateRenderer(
    context: PlainRecord,
    engine: BindingTemplateEngine,
    template: Element,
    slot: string,
  ): PlainRecord {
    // Contexts are stored by type and id, so keeping one for a tooltip could displace that of the
    // item's content.
    if (slot === 'tooltipTemplate') return super._TemplateRenderer(context, engine, template, slot);
    // The item may have an older template: the diagram also redraws items on its own, for example when a container
    // opens.
    this.#cleanTemplate(context.id, context.type);
    // The template is bound to this trackable copy and not to `context`. `merge` later assigns to
    // the same names, which updates the content in place, and skips names that the first context
    // didn't have.
    const templateContext = this.#templates.create(context, engine);
    const content = super._TemplateRenderer(templateContext, engine, template, slot);
    // The context serves as its own template name. It is unique to this rendering, so
    // `_CleanTemplate`, which is later called with the same object, can't hit a newer template of
    // the item.
    Object.defineProperty(templateContext, '_templateName', { value: templateContext, configurable: true });
    this._AddTemplate(templateContext);
    return content;
  }

  protected override _WrapInlineTemplateRenderer(render: Renderer, slot: string, path: string): Renderer | null {
    const template = this._TemplateHandler.getTemplate(slot);
    // For `nodeContent/hoverRenderer` the kind is 'hover'. `nodeContent/renderer` and
    // `tooltip/renderer` don't match, so their renderer is returned unchanged and runs the
    // template.
    const kind = /(hover|selection|focus|zoom)Renderer$/.exec(path)?.[1];
    if (!template || !kind) return render;
    if (kind === 'zoom') return this.#createZoomRenderer(template);
    // Set by an attribute such as `data-kx-default-hover` on the template, which adds the
    // diagram's own effect to that of the template.
    const hasDefault = this._TemplateHandler.getDataSetBoolean(template, `kx-default-${kind}`);
    return (context) => {
      if (hasDefault) this.#renderDefault(context);
      // The merge has already changed the existing content through its bindings, so there is no
      // new content to return.
      this.#templates.merge(context);
      return null;
    };
  }

  /** A visualization in a template is created only after the template has run. The diagram waits for it. */
  protected override _WrapCustomElementRenderer(renderer: unknown): unknown {
    const wrapped = super._WrapCustomElementRenderer(renderer);
    if (typeof wrapped !== 'function') return wrapped;
    return (context: PlainRecord): unknown => {
      const drawn: unknown = wrapped(context);
      // Links, contexts without an item state and content other than a registered custom element
      // are returned as drawn. Only a visualization in a node goes on to the steps below.
      const isForNode = context.type === 'node' && isState(context.state);
      if (!isForNode || !(drawn instanceof HTMLElement) || !isElementRegistered(drawn.tagName)) return drawn;
      // Content in the context means that the container is open. A closed container or plain node
      // waits for its visualization instead, by means of the promise returned here.
      if (!context.content) return this.#loadVisualization(drawn, context.id);
      Logger.error(`Diagram: <${drawn.localName}> can't contain nodes, and isn't shown for open containers`);
      // Running the template has already stored a context. Its element isn't shown, so the entry
      // is removed again.
      this.#cleanTemplate(context.id);
      return null;
    };
  }

  async #loadVisualization(element: HTMLElement, id: Id): Promise<PlxComponent | HTMLElement | null> {
    // Remembered for comparison: while this method waits, a redraw can store another context under
    // the same id.
    const template = this.#templates.get('node', id);
    // Gives the element its own busy context to wait for. The page's context stays busy until the diagram itself is
    // ready.
    element.dataset.kxContext = '';
    // An element that fails logs its own error.
    await getElementState(element)
      ?.GetCreatedPromise()
      ?.catch(() => undefined);
    const component = this._GetPlxComponent(element, template);
    // The node has been drawn again in the meantime, and this result is outdated. The old context
    // is cleaned here because `_GetPlxComponent` has just received it, after the redraw had
    // already removed it from `#templates`.
    if (this.#templates.get('node', id) !== template) {
      this._CleanTemplate(template);
      return null;
    }
    // The element has no component to place in the scene, so it is returned as ordinary HTML.
    if (!component) return element;
    // Until the component is part of its node, it would cover the diagram.
    component.setVisible(false);
    // If the component were returned earlier, it could be unfinished when the layout asks for the
    // size of its node.
    await PageContext.getContext(element).getBusyContext().whenReady();
    component.setVisible(true);
    return component;
  }

  get #expanded(): KeySet | 'all' | null | undefined {
    return this.option('expanded');
  }

  #applyElementRenderers(): void {
    const [contentRenderer, elementRenderer] = [this.option('nodeContent')?.renderer, this.option('renderer')];
    // A renderer that the application has put into `nodeContent` wins, and everything stays as it
    // is. One that was copied here earlier is recognized by `#ownRenderer` and may be replaced or
    // removed. If `nodeContent` has no renderer, there is work only if the element has one.
    if (contentRenderer ? contentRenderer !== this.#ownRenderer : !elementRenderer) return;
    this.#ownRenderer = elementRenderer ?? undefined;
    // If the element's renderer is null, the `&&` passes null on for all five names, so the copies
    // made earlier disappear together. The other renderers are used only along with `renderer`,
    // not by themselves.
    const renderers = NODE_RENDERERS.map((name) => [name, elementRenderer && this.option(name)]);
    this.store.write('nodeContent', Object.fromEntries(renderers));
  }

  #createZoomRenderer(template: Element): Renderer | null {
    // Without the attribute there is no zoom renderer, and zooming alone doesn't update the
    // template.
    const setting = this._TemplateHandler.getDataSet(template)['kx-zoom-thresholds'];
    if (setting === undefined) return null;
    try {
      // Parsed once for all later zoom steps. Text that isn't a list of numbers is logged and
      // turns off only these updates, while the template is still drawn.
      const thresholds = readThresholds(setting);
      return (context) => {
        const [state, previous] = [context.state, context.previousState];
        if (!isState(state) || !isState(previous)) return null;
        // With [0.5, 1], a step from 0.45 to 0.55 updates the template, but one from 0.55 to 0.95
        // doesn't. Between two thresholds the template therefore keeps showing an older zoom.
        if (isThresholdBetween(thresholds, state.zoom ?? 1, previous.zoom ?? 1)) this.#templates.merge(context);
        return null;
      };
    } catch (error) {
      Logger.error("Diagram: Failed to read 'data-kx-zoom-thresholds':", error);
      return null;
    }
  }

  #createContext({ dataContext, ...request }: ContentRequest): PlainRecord {
    // Later entries win. Fields of `dataContext` replace those of the request with the same name,
    // except for `type`, which is restored at the end because it is part of the key in
    // `#templates` and decides between node and link.
    const ownContext: PlainRecord = {
      component: this.store.read('_widgetConstructor'),
      ...request,
      ...dataContext,
      type: request.type,
    };
    const context = this._FixRendererContext(ownContext);
    if (this.host && request.type === 'node') {
      for (const name of ['renderDefaultHover', 'renderDefaultSelection', 'renderDefaultFocus']) {
        // The function captures the finished context, so a renderer can call it without an
        // argument. It reads the state at the time of the call.
        context[name] = () => this.#renderDefault(context);
      }
    }
    return context;
  }

  #renderDefault({ type, id, state }: PlainRecord): void {
    // Any type other than 'node' is looked up as a link. If the item no longer exists, or the
    // context has no item state, nothing is drawn.
    const item = type === 'node' ? this._component?.getNodeById(id) : this._component?.getLinkById(id);
    if (isState(state)) item?.showDefaultState(state);
  }

  #cleanTemplate(id: Id, type: unknown = 'node'): void {
    // Taking the context out before cleaning means that a second call for the same item finds none
    // and does nothing.
    const templateContext = this.#templates.take(type, id);
    if (templateContext) this._CleanTemplate(templateContext);
  }

  /** Updates the option and notifies listeners. The diagram has already changed. */
  #handleExpansion(type: 'expand' | 'collapse', id: Id): void {
    const keys = toKeySet(this.#expanded);
    // Comes before the event, so that a listener that reads `expanded` already finds the new keys.
    // Without a host only the event is sent.
    if (this.host) this._UserOptionChange('expanded', type === 'expand' ? keys.add([id]) : keys.delete([id]));
    this._trigger(type, null, { nodeId: id });
  }
}

// Has to follow the class, since a class can't be used before its declaration has run.
defineWidget(kxDiagram, KxDiagram);

export type KxDiagramElement = ElementOf<typeof kxDiagram, KxDiagram>;

declare global {
  // Gives `querySelector('kx-diagram')` the type of this element, with its properties, instead of
  // a plain `Element`.
  interface HTMLElementTagNameMap {
    'kx-diagram': KxDiagramElement;
  }
}
