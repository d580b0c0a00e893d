import { toItems } from '../../data/lov/listItems.ts';
import { LOVDataProvider } from '../../data/lov/lovDataProvider.ts';
import type { LovItem } from '../../state/slices/lov.ts';
import { store } from '../../state/store.ts';
import type { RecordValues } from '../../util/values.ts';
import type { ScriptFieldContext } from './scriptFieldContext.ts';

type Items = readonly LovItem[] | undefined;

/** Lists of values for scripts. They come from the device if possible, otherwise from the server. */
export class ScriptLovAccess {
  /**
   * The lists that are being read. Without this check, two lists that depend on each other would cause an endless loop.
   */
  readonly #reading = new Set<string>();

  constructor(readonly context: ScriptFieldContext) {}

  getLovDataProvider(): LOVDataProvider {
    return LOVDataProvider.getInstance();
  }

  getLovData(attribute: string): Promise<Items> {
    return this.getLovDataForResource(this.context.resource, attribute);
  }

  /** If the list depends on another list, returns only the values that match the record's value in that list. */
  async getLovDataForResource(resource: string, attribute: string): Promise<Items> {
    const name = `${resource}.${attribute}`;
    if (this.#reading.has(name)) return undefined;
    this.#reading.add(name);
    try {
      return await this.#readList(resource, attribute);
    } finally {
      this.#reading.delete(name);
    }
  }

  /** Returns the values of a list that belong to a value of its parent list, from the device or from the server. */
  async getLovByUrl(
    resource: string,
    attribute: string,
    parentAttribute: string,
    parentValue: unknown,
    remote: boolean,
  ): Promise<Items> {
    const provider = this.getLovDataProvider();
    const url = await provider.getChildUrlFromParentLovData(
      resource,
      attribute,
      await this.#getParentItems(resource, parentAttribute),
      await provider.getLovSourceAttribute(resource, parentAttribute),
      parentValue,
      parentAttribute,
    );
    if (url === undefined) return undefined;
    const items = remote
      ? await provider.getLovByUrlFromRemote(url)
      : toItems((await provider.getLovByUrl(url))?.getData());
    return provider.transformLovData(resource, attribute, items);
  }

  /** Returns the list that a screen currently shows. */
  async getLovDataFromState(resource: string, stateAttribute: string): Promise<Items> {
    return store.getState().lov[resource]?.[stateAttribute]?.data;
  }

  /**
   * Returns the key of a list in the state. A list that depends on another one has an entry for each value of that
   * list.
   */
  async getLovStateAttribute(resource: string, attribute: string, parentAttribute?: string): Promise<string> {
    if (parentAttribute === undefined || !this.context.row) return attribute;
    return `${attribute}_${await this.#getUsualValue(resource, parentAttribute)}`;
  }

  async #readList(resource: string, attribute: string): Promise<Items> {
    const provider = this.getLovDataProvider();
    if (!(await provider.getLovAttribute(resource, attribute))?.isLov) return undefined;
    const parent = await this.#getParentAttribute(resource, attribute);
    if (parent !== undefined && this.context.row) {
      const value = await this.#getParentValue(resource, parent);
      const items = value
        ? ((await this.getLovByUrl(resource, attribute, parent, value, false)) ??
          (await this.getLovByUrl(resource, attribute, parent, value, true)))
        : undefined;
      if (items) return items;
    }
    const displayedItems = await this.getLovDataFromState(
      resource,
      await this.getLovStateAttribute(resource, attribute, parent),
    );
    if (displayedItems) return displayedItems;
    const storedItems = toItems((await provider.getLov(resource, attribute))?.getData());
    const items = storedItems ?? (await provider.getLovFromRemote(resource, attribute));
    return provider.transformLovData(resource, attribute, items);
  }

  async #getParentAttribute(resource: string, attribute: string): Promise<string | undefined> {
    const provider = this.getLovDataProvider();
    const type = await provider.getTypeDef(resource, attribute);
    const lovAttribute = await provider.getLovAttribute(resource, attribute);
    return lovAttribute && type?.isChildLov(lovAttribute) ? lovAttribute.getParentLov() : undefined;
  }

  async #getParentValue(resource: string, parent: string): Promise<unknown> {
    return this.context.row?.get(parent) || this.#getUsualValue(resource, parent);
  }

  /** Returns the record's value of the field, or the default value if it has none. */
  async #getUsualValue(resource: string, attribute: string): Promise<unknown> {
    const items = await this.#getParentItems(resource, attribute);
    const { row, childIndex } = this.context;
    return this.getLovDataProvider().getDefaultValueFromLovData(resource, attribute, items, row, { childIndex });
  }

  async #getParentItems(resource: string, attribute: string): Promise<RecordValues[]> {
    return [...((await this.getLovDataForResource(resource, attribute)) ?? [])];
  }
}
