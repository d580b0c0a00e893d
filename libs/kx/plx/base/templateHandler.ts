import { checkType } from '../../elements/checkType.ts';
import { KestrixElementError } from '../../elements/elementError.ts';
import type { PropertiesMetadata } from '../../elements/metadata.ts';
import { checkEnumValues, getPropertyMetadata } from '../../elements/propertyMetadata.ts';
import { getElementState, getPropertiesForElementTag } from '../../elements/registry.ts';
import { getSlotMap } from '../../elements/slots.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { Logger } from '../../kernel/logger.ts';
import type { BindingTemplateEngine } from '../../kernel/templateEngine.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import type {
  ChangedItem,
  DataConfig,
  DataConfigs,
  FetchedRow,
  FetchedRows,
  HandlerEvent,
  ItemFromRow,
  ItemOrInvalid,
  OptionValues,
  TreeEntry,
} from './contract.ts';
import { getConvertedFields } from './convertRecords.ts';

/** Checks a value that a template sets on an element, as that element would. Returns the value to use. */
function validateProperty(
  template: Element,
  properties: PropertiesMetadata,
  path: readonly string[],
  value: unknown,
): unknown {
  const name = path.join('.');
  const metadata = getPropertyMetadata(name, properties);
  if (!metadata) return value;
  const content = template instanceof HTMLTemplateElement ? template.content : template;
  const element = content.firstElementChild ?? template;
  try {
    checkEnumValues(element, name, value, metadata);
  } catch (error) {
    if (error instanceof Error) throw new KestrixElementError(template, error.message, { cause: error });
    throw error;
  }
  return checkType(element, name, value, metadata);
}

export interface TemplateHost {
  /** Element whose slots contain the templates. */
  readonly element: HTMLElement;
  readonly configs: DataConfigs;
  /** Whether items without a template are copies of their rows, instead of objects that inherit from them. */
  readonly copiesRows: boolean;
  readonly needsTrackableProperties: boolean;
  /** Returns the name by which the application's templates refer to the context of an item. */
  readonly getAlias: () => unknown;
  readonly emit: (event: HandlerEvent) => void;
  readonly waitForBindings: () => Promise<void>;
}

/** Values that expressions in an item's template can read. */
export interface ItemContext {
  readonly data: unknown;
  readonly key: unknown;
  /** Index among the rows with the same parent. */
  readonly index: number;
  readonly componentElement: Element;
  /** Only in trees: data of all parent rows, from the top. */
  readonly parentData?: readonly unknown[];
  readonly parentKey?: unknown;
}

interface StoredItem {
  readonly data: ItemFromRow;
  readonly context: ItemContext;
  readonly stopUpdates?: () => void;
}

export interface ItemRequest {
  readonly isTree: boolean;
  /** Key of the row whose children are converted. */
  readonly parentKey?: unknown;
  readonly useCache?: boolean;
  readonly isChildFetch?: boolean;
}

const isTreeEntry = (value: unknown): value is TreeEntry =>
  typeof value === 'object' && value !== null && 'value' in value;

const nameFor = (name: DataConfig['templateName'], row: FetchedRow) => (typeof name === 'function' ? name(row) : name);

/**
 * Converts rows to items that a component can draw, with the templates in the slots of its element. Without a template,
 * rows are used as they are.
 */
export class TemplateHandler {
  readonly #host: TemplateHost;
  #engine: Promise<BindingTemplateEngine> | undefined;
  /** Items by data option, or by slot for templates that a widget passes to `processNodeTemplate` itself. */
  readonly #items = new Map<string, KeyMap<unknown, StoredItem>>();
  readonly #results = new Map<string, OptionValues>();
  readonly #componentResults = new Map<string, unknown>();
  /** Changes that haven't been reported yet. */
  #changes: ChangedItem[] = [];

  constructor(host: TemplateHost) {
    this.#host = host;
  }

  getTemplateEngine(): Promise<BindingTemplateEngine> {
    const { element, needsTrackableProperties } = this.#host;
    this.#engine ??= Config.__getTemplateEngine({ customElement: element, needsTrackableProperties }).catch(
      (error: unknown) => {
        throw new Error(`Error loading template engine: ${error}`, { cause: error });
      },
    );
    return this.#engine;
  }

  /** Elements without templates don't need the engine. */
  async getTemplateEngineIfNeeded(): Promise<BindingTemplateEngine | undefined> {
    return this.getTemplates().size > 0 ? this.getTemplateEngine() : undefined;
  }

  /** Returns the templates by slot. */
  getTemplates(): ReadonlyMap<string, readonly HTMLTemplateElement[]> {
    const { element } = this.#host;
    const slots = Object.entries(getElementState(element)?.getSlotMap() ?? getSlotMap(element));
    return new Map(
      slots.flatMap(([slot, nodes]) => {
        const templates = nodes.filter((node) => node instanceof HTMLTemplateElement);
        return templates.length > 0 ? [[slot, templates]] : [];
      }),
    );
  }

  getTemplate(slot: string): HTMLTemplateElement | undefined {
    return this.getTemplates().get(slot)?.[0];
  }

  /** Returns the data attributes of a template, such as "data-kx-default-focus", by their names without "data-". */
  getDataSet(template: Element): Readonly<Record<string, string>> {
    const attributes = [...template.attributes].filter(({ name }) => name.startsWith('data-'));
    return Object.fromEntries(attributes.map(({ name, value }) => [name.slice('data-'.length), value]));
  }

  getDataSetBoolean(template: Element, name: string): boolean {
    const value = this.getDataSet(template)[name];
    return value !== undefined && value !== 'false';
  }

  /**
   * Returns what a widget stored with `setComponentResults`. These results are cleared together with the option's
   * items.
   */
  getComponentResults(dataProperty: string): unknown {
    return this.#componentResults.get(dataProperty);
  }

  setComponentResults(dataProperty: string, results: unknown): void {
    this.#componentResults.set(dataProperty, results);
  }

  /** Returns all items of a data option, with the path where the component expects them. */
  processTemplates(
    dataProperty: string,
    rows: FetchedRows,
    engine: BindingTemplateEngine | undefined,
    { isTree, parentKey, useCache = false, isChildFetch = false }: ItemRequest,
  ): OptionValues {
    const cached = useCache ? this.#results.get(dataProperty) : undefined;
    if (cached) return cached;
    const config = this.#host.configs[dataProperty];
    if (!config?.templateName || !config.templateElementName || !config.resultPath) return { paths: [], values: [] };
    const parent = parentKey === undefined ? undefined : this.#items.get(dataProperty)?.get(parentKey);
    const parentData = parent && [...(parent.context.parentData ?? []), parent.context.data];
    const items = this.#makeItems({ dataProperty, config, engine, isTree }, rows, parentKey, parentData);
    const value = config.processOptionData ? config.processOptionData(items) : items;
    if (isChildFetch && parent) parent.data[config.resultPath] = value;
    const result = { paths: [config.resultPath], values: [value] };
    if (useCache) this.#results.set(dataProperty, result);
    return result;
  }

  /**
   * Returns an item as its template describes it. The item is updated when values that the template reads change, until
   * it's cleared.
   */
  processNodeTemplate(
    dataProperty: string,
    engine: BindingTemplateEngine,
    template: Element,
    elementName: string,
    context: ItemContext,
    key: unknown,
    storeUnderDataProperty = false,
  ): ItemFromRow {
    const { element, getAlias } = this.#host;
    const slot = template.getAttribute('slot') ?? '';
    const properties = getPropertiesForElementTag(elementName);
    const alias = getAlias();
    const elementDescription = {
      template,
      name: elementName,
      properties,
      validate: (path: readonly string[], value: unknown) => validateProperty(template, properties, path, value),
    };
    const node = engine.resolveProperties(
      element,
      elementDescription,
      context,
      typeof alias === 'string' ? alias : null,
    );
    const item: ItemFromRow = { ...node.peek(), id: key, _itemData: context.data };
    const stopUpdates = node.subscribe((next) => {
      Object.assign(item, next);
      this.#reportChange(dataProperty, slot, { key, data: item });
    });
    this.#storeItem(storeUnderDataProperty ? dataProperty : slot, key, { data: item, context, stopUpdates });
    return item;
  }

  /** Clears the items of one data option, or of all. */
  clear(dataProperty?: string): void {
    const { configs } = this.#host;
    const names =
      dataProperty === undefined
        ? [...this.#items.keys(), ...this.#results.keys(), ...this.#componentResults.keys()]
        : [dataProperty, ...(configs[dataProperty]?.derivedTemplates ?? [])];
    for (const name of names) {
      for (const { stopUpdates } of this.#items.get(name)?.values() ?? []) stopUpdates?.();
      this.#items.delete(name);
      this.#results.delete(name);
      this.#componentResults.delete(name);
    }
  }

  #makeItems(
    source: { dataProperty: string; config: DataConfig; engine: BindingTemplateEngine | undefined; isTree: boolean },
    { data, keys }: FetchedRows,
    parentKey: unknown,
    parentData: readonly unknown[] = [],
  ): readonly ItemOrInvalid[] {
    const { config, isTree } = source;
    const templates = this.getTemplates();
    return data.map((entry, index) => {
      const [rowEntry, keyEntry] = [entry, keys[index]];
      const row = isTree && isTreeEntry(rowEntry) ? rowEntry.value : rowEntry;
      const key = isTree && isTreeEntry(keyEntry) ? keyEntry.value : keyEntry;
      const context: ItemContext = {
        data: row,
        key,
        index,
        componentElement: this.#host.element,
        ...(isTree && { parentData, parentKey: parentKey ?? null }),
      };
      const item = this.#makeItem(source, { data: row, key }, context, templates);
      if (item && isTree && isTreeEntry(rowEntry) && isTreeEntry(keyEntry) && rowEntry.children && keyEntry.children) {
        const childRows = { data: rowEntry.children, keys: keyEntry.children };
        const children = this.#makeItems(source, childRows, key, [...parentData, row]);
        if (config.processChildrenData) config.processChildrenData(item, { data: row, key }, children);
        else item[config.resultPath] = children;
      }
      return item;
    });
  }

  #makeItem(
    {
      dataProperty,
      config,
      engine,
    }: { dataProperty: string; config: DataConfig; engine?: BindingTemplateEngine | undefined },
    row: FetchedRow,
    context: ItemContext,
    templates: ReturnType<TemplateHandler['getTemplates']>,
  ): ItemOrInvalid {
    try {
      const template = templates.get(nameFor(config.templateName, row))?.[0];
      const elementName = nameFor(config.templateElementName, row);
      if (template && engine) {
        return this.processNodeTemplate(dataProperty, engine, template, elementName, context, row.key, true);
      }
      const item = this.#shapeRow(row, elementName, config.resultPath);
      this.#storeItem(dataProperty, row.key, { data: item, context });
      return item;
    } catch (error) {
      Logger.error('Failed to create an item of a visualization:', error);
      return undefined;
    }
  }

  /**
   * Never writes to the row. `_noTemplate` and `_plxNoClone` let the component draw the item without copying it. The
   * field `listName` is for child items, so its value is only used if it's an array.
   */
  #shapeRow({ data, key }: FetchedRow, elementName: string, listName: string): ItemFromRow {
    const ownFields: ItemFromRow = { ...getConvertedFields(data, elementName), id: key, _itemData: data };
    if (typeof data !== 'object' || data === null) return { ...ownFields, _noTemplate: true, _plxNoClone: true };
    if (listName in data) {
      const list: unknown = Reflect.get(data, listName);
      ownFields[listName] = Array.isArray(list) ? list : undefined;
    }
    // Defines the fields in a literal. Assigning them would fail for fields that are read-only in the row.
    if (!this.#host.copiesRows) return { __proto__: data, ...ownFields, _noTemplate: true, _plxNoClone: true };
    const flag = { value: true, writable: true, configurable: true };
    return Object.defineProperties({ ...data, ...ownFields }, { _noTemplate: flag, _plxNoClone: flag });
  }

  #storeItem(name: string, key: unknown, item: StoredItem): void {
    const items = this.#items.get(name) ?? new KeyMap<unknown, StoredItem>();
    items.get(key)?.stopUpdates?.();
    this.#items.set(name, items.set(key, item));
  }

  /** Reports changes in quick succession together. */
  #reportChange(dataProperty: string, templateName: string, change: ChangedItem): void {
    this.#changes.push(change);
    if (this.#changes.length > 1) return;
    const { emit, waitForBindings } = this.#host;
    emit({ type: 'notReady' });
    const notify = async () => {
      try {
        await waitForBindings();
      } finally {
        const data = this.#changes;
        this.#changes = [];
        emit({ type: 'dataUpdated', dataProperty, templateName, data });
      }
    };
    notify().catch((error: unknown) => Logger.error('Failed to update a visualization from its templates:', error));
  }
}
