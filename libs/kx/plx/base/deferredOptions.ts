import { isPromise } from '../../kernel/isPromise.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { Logger } from '../../kernel/logger.ts';
import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';
import type { BindingTemplateEngine } from '../../kernel/templateEngine.ts';
import type { DataProvider } from '../../providers/contract.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import { JsonUtils } from '../util/jsonUtils.ts';
import type { FetchedRows, HandlerEvent, OptionValues, PlxComponent } from './contract.ts';
import { convertRecords } from './convertRecords.ts';
import { readPath, writePath } from './optionPaths.ts';
import { PlxDataProviderHandler } from './plxDataProviderHandler.ts';
import { TemplateHandler } from './templateHandler.ts';
import { WidgetHooks } from './widgetHooks.ts';

const isOptionValues = (value: unknown): value is OptionValues =>
  isPlainRecord(value) && Array.isArray(value.paths) && Array.isArray(value.values);

/** Creates the component's options from those of the element, whose data may take a while to load. */
export abstract class DeferredOptions<Options extends BaseOptions, Component extends PlxComponent> extends WidgetHooks<
  Options,
  Component
> {
  /** Identifies the current render, so that data requested by an older one is ignored. */
  protected _renderCount = 0;
  protected _numDeferredObjs = 0;
  protected _optionsCopy: PlainRecord | undefined;
  /** Rows that are being fetched, by option. Renders in quick succession share them. */
  readonly #pendingRows = new Map<string, Promise<unknown>>();
  #dataProviderHandler: PlxDataProviderHandler | undefined;
  #templateHandler: TemplateHandler | undefined;

  protected get _DataProviderHandler(): PlxDataProviderHandler {
    this.#dataProviderHandler ??= new PlxDataProviderHandler(
      this._GetSimpleDataProviderConfigs(),
      this._GetDPEventHandler(),
      () => this._GetThrottlePromise(),
    );
    return this.#dataProviderHandler;
  }

  protected get _TemplateHandler(): TemplateHandler {
    this.#templateHandler ??= new TemplateHandler({
      element: this._getRootElement(),
      configs: this._GetSimpleDataProviderConfigs(),
      copiesRows: this._UseObjectAssignForShapedData(),
      needsTrackableProperties: this._NeedsTrackableProperties,
      getAlias: () => this.readOption('as'),
      emit: this._GetDPEventHandler(),
      waitForBindings: () => this._GetThrottlePromise(),
    });
    return this.#templateHandler;
  }

  protected abstract _GetDPEventHandler(): (event: HandlerEvent) => void;

  protected abstract _RenderComponent(options: PlainRecord, sizeOnly?: boolean): void;

  protected abstract _MakeReady(): void;

  /** Fills options that the application doesn't set with values from style sheets. */
  protected abstract _ProcessStyles(options: PlainRecord): void;

  /** Releases the rows of one option or of all, and the items created from them. */
  protected _ReleaseData(dataProperty?: string): void {
    this.#dataProviderHandler?.release(dataProperty);
    this.#templateHandler?.clear(dataProperty);
    if (dataProperty === undefined) this.#pendingRows.clear();
    else this.#pendingRows.delete(dataProperty);
  }

  /** Returns false if some data is still loading. The component is then drawn when all data has arrived. */
  protected _resolveDeferredDataItems(): boolean {
    const { root = [], ...lists } = this._GetComponentDeferredDataPaths();
    if (this.host) for (const path of root) this.#deferList(path);
    const options = this.store.readAll();
    // Rows are never copied here, because there can be thousands.
    const uncopiedPaths = Object.fromEntries(
      root.filter((path) => !path.includes('/')).map((path) => [path, true as const]),
    );
    const copy = JsonUtils.clone(options, undefined, { ...this._GetComponentNoClonePaths(), ...uncopiedPaths });
    this._optionsCopy = copy;
    this._ProcessStyles(copy);
    this._numDeferredObjs = 0;
    this._FixCustomRenderers(copy);
    for (const path of root) this._resolveDeferredDataItem(options, copy, path);
    for (const [name, paths] of Object.entries(lists)) {
      const [sources, copies] = [options[name], copy[name]];
      if (!Array.isArray(sources) || !Array.isArray(copies)) continue;
      for (const [index, source] of sources.entries()) {
        const target: unknown = copies[index];
        if (!isPlainRecord(source) || !isPlainRecord(target)) continue;
        for (const path of paths) this._resolveDeferredDataItem(source, target, path);
      }
    }
    if (this._numDeferredObjs > 0) return false;
    this.#convertRecords(copy);
    return true;
  }

  /**
   * If the source has a function, a promise or a data provider at this path, writes the result into the copy when it
   * arrives.
   */
  protected _resolveDeferredDataItem(source: Readonly<PlainRecord>, copy: PlainRecord, path: string): void {
    const value = readPath(source, path);
    if (typeof value === 'function') {
      this._DeferValue(new Promise((resolve) => resolve(value(this._GetDataContext(source)))), copy, path);
    } else if (DataProviderFeatureChecker.isDataProvider(value)) {
      this._DeferValue(this.#getRows(value, path), copy, path);
    } else if (isPromise(value)) {
      this._DeferValue(value, copy, path);
    }
  }

  /**
   * If the value can't be loaded, logs the error and draws the component without it. If the component is then empty, it
   * says that loading has failed.
   */
  protected _DeferValue(
    value: PromiseLike<unknown>,
    copy: PlainRecord,
    path: string,
    { otherwise = [] }: { readonly otherwise?: unknown } = {},
  ): void {
    const renderCount = this._renderCount;
    this._numDeferredObjs++;
    const draw = async () => {
      let result: unknown;
      try {
        result = await value;
      } catch (error) {
        Logger.error(`Failed to load the data for '${path}':`, error);
        if (renderCount === this._renderCount) this.#showFetchError();
        result = otherwise;
      }
      const { paths, values } = isOptionValues(result) ? result : { paths: [path], values: [result] };
      this._renderDeferredData(renderCount, copy, paths, values);
    };
    draw().catch((error: unknown) => {
      Logger.error('Failed to draw a visualization:', error);
      this._MakeReady();
    });
  }

  protected _renderDeferredData(
    renderCount: number,
    copy: PlainRecord,
    paths: readonly string[],
    values: readonly unknown[],
  ): void {
    if (renderCount !== this._renderCount) return;
    for (const [index, path] of paths.entries()) writePath(copy, path, values[index]);
    this._numDeferredObjs--;
    if (this._numDeferredObjs > 0 || !this._optionsCopy) return;
    this.#convertRecords(this._optionsCopy);
    this._RenderComponent(this._optionsCopy);
  }

  /** If data is loading, adds a change that the user makes to the options of the next drawing. */
  protected _KeepInDrawing(path: string, value: unknown): void {
    if (this._numDeferredObjs > 0 && this._optionsCopy) writePath(this._optionsCopy, path, value);
  }

  /** Converts rows to items of the component. Override this if the widget's items are structured differently. */
  protected _ProcessTemplates(
    dataProperty: string,
    rows: FetchedRows,
    engine: BindingTemplateEngine | undefined,
    isTree: boolean,
    parentKey?: unknown,
    useCache = false,
    isChildFetch = false,
  ): OptionValues {
    return this._TemplateHandler.processTemplates(dataProperty, rows, engine, {
      isTree,
      parentKey,
      useCache,
      isChildFetch,
    });
  }

  /** Replaces the application's renderers with functions that the component can call. */
  protected _FixCustomRenderers(_options: PlainRecord): void {}

  /** Converts only lists that the application provides itself. Rows of data providers are converted already. */
  #convertRecords(options: PlainRecord): void {
    for (const [path, elementName] of Object.entries(this._GetRecordLists())) {
      const [name = '', ...inner] = path.split('/');
      if (this.store.read(name)) options[name] = convertRecords(options[name], elementName, inner);
    }
  }

  /** Replaces the text for empty data, because the data isn't empty: it couldn't be loaded. */
  #showFetchError(): void {
    const options = this._optionsCopy;
    if (!options) return;
    const text = Translations.getTranslatedString('kx-plxBaseComponent.msgFetchFailed');
    options.emptyText = text;
    options.translations = { ...Object(options.translations), labelNoData: text };
  }

  /**
   * Stores a promise of the list instead of the list. Otherwise, setting the same list again after changing it would
   * count as no change.
   */
  #deferList(name: string): void {
    const value = this.store.read(name);
    if (Array.isArray(value)) this.store.write(name, Promise.resolve(value));
  }

  #getRows(provider: DataProvider, dataProperty: string): Promise<unknown> {
    const pendingRequest = this.#pendingRows.get(dataProperty);
    if (pendingRequest) return pendingRequest;
    const isTree = DataProviderFeatureChecker.isTreeDataProvider(provider);
    const read = async () => {
      const [engine, rows] = await Promise.all([
        this._TemplateHandler.getTemplateEngineIfNeeded(),
        this._DataProviderHandler.fetchAllData(provider, dataProperty, true),
      ]);
      // The provider was replaced or released. Caching its items would make the next renders show them as those of the
      // new provider.
      if (this.#pendingRows.get(dataProperty) !== request) return { paths: [], values: [] };
      return this._ProcessTemplates(dataProperty, rows, engine, isTree, undefined, true);
    };
    const request: Promise<unknown> = read().finally(() => {
      if (this.#pendingRows.get(dataProperty) === request) this.#pendingRows.delete(dataProperty);
    });
    this.#pendingRows.set(dataProperty, request);
    return request;
  }
}
