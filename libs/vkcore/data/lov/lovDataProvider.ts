import { DuplicateRequestCheckProvider } from '../../connection/duplicateRequestCheckProvider.ts';
import { RESTVersionProvider } from '../../connection/restVersionProvider.ts';
import { Constants } from '../../constants/index.ts';
import { useGQL } from '../../definition/graphQL.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { orElse } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Attribute } from '../../model/attribute.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { LovSelection } from '../../model/lov.ts';
import { Row } from '../../model/row.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { LOVDescrip } from '../../offline/descriptors/lovDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { LovItem } from '../../state/slices/lov.ts';
import { hashUrl } from '../../util/hashes.ts';
import type { RecordValues } from '../../util/values.ts';
import { registerAnswer } from '../local/storedAnswers.ts';
import { deliverPage } from '../manager/pageDelivery.ts';
import { addChoiceLink } from '../manager/selfLinks.ts';
import { getShapedDefinition } from '../manager/shapeLookup.ts';
import { findDefaultChoice } from './defaultChoice.ts';
import { findDependentAddress } from './dependentList.ts';
import { fetchList } from './fetchList.ts';
import { findFieldValue, findOwner } from './fieldPath.ts';
import { readGraphQLList } from './hooks.ts';
import { getListAddress, isNewFramework } from './listAddress.ts';
import {
  addCodesAndMeanings,
  getSourceName,
  isBlank,
  isPartial,
  type ListItems,
  selectItem,
  toItems,
} from './listItems.ts';
import { ListPrefetchQueue, type ListPriority } from './listPrefetchQueue.ts';
import { readStoredList, storeList } from './storedLists.ts';

/** The child item that has the field, if it isn't a field of the record itself. */
interface ChildPosition {
  readonly childIndex?: number | undefined;
}

/** Returns the stored list if it has more values than the incomplete new one. */
async function chooseLongerList(url: string, part: ListItems): Promise<ListItems> {
  const stored = toItems((await readStoredList(url))?.getData()) ?? [];
  return stored.length > part.length ? Object.assign(stored, { ecid: part.ecid, isPartial: true }) : part;
}

const getVersion = () => RESTVersionProvider.getInstance().getRESTFwkVersion();

/**
 * Provides the lists of values that users choose from. Fields are identified by a path: "attribute" or
 * "child.attribute". Each caller gets its own array, and can add codes and meanings for its field.
 */
export class LOVDataProvider {
  static getInstance(): LOVDataProvider {
    return Runtime.current.get(LOVDataProvider);
  }

  /** Returns the type that declares the field. For "child.attribute", that's the type of the child collection. */
  async getTypeDef(resource: string, path: string): Promise<TypeDefinition | undefined> {
    return findOwner((await MetadataProvider.getInstance()).findType(resource), path);
  }

  async getLovAttribute(resource: string, path: string): Promise<Attribute | undefined> {
    return (await MetadataProvider.getInstance()).findType(resource)?.getAttribute(path);
  }

  /** Returns the attribute of the list's values that is stored in the field. */
  async getLovSourceAttribute(resource: string, path: string): Promise<string | undefined> {
    return getSourceName((await this.getLovAttribute(resource, path))?.lov);
  }

  /**
   * Returns the URL of the field's list, which is also the key of the stored list. Undefined if an old server has no
   * such list.
   */
  async getLovUrl(resource: string, path: string): Promise<string | undefined> {
    const type = (await MetadataProvider.getInstance()).findType(resource);
    return getListAddress(type, path, getVersion());
  }

  /** Returns the URL of a dependent list for a choice in its parent list. Undefined if there is none. */
  async getChildUrlFromParentLovData(
    resource: string,
    path: string,
    parentItems: readonly RecordValues[] | undefined,
    parentKeyName: string | undefined,
    parentValue: unknown,
    parentPath: string,
  ): Promise<string | undefined> {
    const parent = { path: parentPath, value: parentValue, items: parentItems, keyName: parentKeyName };
    return findDependentAddress(await this.getLovUrl(resource, path), parent, getVersion());
  }

  /** Fetches a list from the server. `onlyData` omits the links of the values, if the server supports that. */
  fetchLov(url: string, onlyData = true): Promise<ListItems | undefined> {
    return fetchList(url, onlyData && isNewFramework(getVersion()));
  }

  /**
   * Fetches a list from the server, and stores it on the device. Simultaneous calls share a request, because many
   * fields use the same list.
   */
  async getLovByUrlFromRemote(
    url: string,
    { isPrefetched, isNeededByCards }: ListPriority = {},
  ): Promise<ListItems | undefined> {
    const queue = ListPrefetchQueue.getInstance();
    const fetch = () => this.fetchLov(url);
    if (!isPrefetched) queue.fetchNow(url);
    else if (isNeededByCards) queue.prioritize(url);
    // Use a hash, because the key is logged and URLs can contain values of records.
    const items = await DuplicateRequestCheckProvider.getInstance().share(`lov ${hashUrl(url)}`, async () => {
      const fetched = await (isPrefetched ? queue.enqueue(url, fetch) : fetch());
      if (fetched && isPartial(fetched)) return chooseLongerList(url, fetched);
      void storeList(url, fetched);
      return fetched;
    });
    return items && Object.assign([...items], { ecid: items.ecid, isPartial: isPartial(items) });
  }

  /** Fetches the list for a field from the server. */
  async getLovFromRemote(resource: string, path: string, priority?: ListPriority): Promise<ListItems | undefined> {
    const graphQLList = useGQL() && readGraphQLList.current ? await this.getLOVFromGQL(resource, path) : undefined;
    if (graphQLList) return graphQLList;
    const url = await this.getLovUrl(resource, path);
    return url === undefined ? undefined : this.getLovByUrlFromRemote(url, priority);
  }

  /** Fetches the records that the user can choose from in a field, with the list shape of their type. */
  async getDclByUrlFromRemote(url: string, resource: string): Promise<CollectionOfRows> {
    const shape = await getShapedDefinition(resource, Constants.LIST_VIEW);
    const type = shape.typeDefinition;
    const items = (await this.fetchLov(url, false)) ?? [];
    for (const item of items) addChoiceLink(type, item);
    const answer = Object.assign(new CollectionOfRows(), {
      rows: items.map((item) => new Row(shape, item)),
      querySuccessful: true,
      source: Constants.DATA_FETCH_SOURCE_REMOTE,
      ecid: items.ecid,
    });
    const keep = async () => {
      if (isPartial(items)) return;
      const manager = await PersistenceManager.getInstance();
      const urlId = await registerAnswer(manager, { url, objectType: resource });
      if (urlId !== undefined) await manager.storeObjects(urlId, items, type, true);
    };
    return deliverPage({ read: async () => answer, storage: { keep } });
  }

  /** Returns the stored list of a field. Undefined if it was never fetched. */
  async getLov(resource: string, path: string): Promise<LOVDescrip | undefined> {
    const url = await this.getLovUrl(resource, path);
    return url === undefined ? undefined : this.getLovByUrl(url);
  }

  /** Returns a stored list. Undefined if it was never fetched. */
  readonly getLovByUrl = readStoredList;

  /** Rejects without a reason if the GraphQL service has no list for the field. */
  async getLOVDescripFromGQL(resource: string, path: string): Promise<LOVDescrip> {
    const attribute = await this.getLovAttribute(resource, path);
    if (attribute?.getAttributeDependencies() || attribute?.getParentLov()) return Promise.reject();
    const data = await orElse('GQL LOV error: ', undefined, () => readGraphQLList.current?.(resource, path));
    return data ? Object.assign(new LOVDescrip(), { timestamp: Date.now(), data }) : Promise.reject();
  }

  /** Fetches a field's list from the GraphQL service. The device stores it like the REST service's list. */
  async getLOVFromGQL(resource: string, path: string): Promise<ListItems | undefined> {
    try {
      const items = toItems((await this.getLOVDescripFromGQL(resource, path)).getData());
      const url = await this.getLovUrl(resource, path);
      if (url !== undefined) void storeList(url, items);
      return items && [...items];
    } catch (error) {
      VKCoreLogger.getLogger().warn('Get LOV From GQL error: ', error);
      return undefined;
    }
  }

  /** Adds a `LookupCode` and a `Meaning` to the values, if the server uses other names for them. */
  async transformLovData(resource: string, path: string, items: unknown): Promise<LovItem[] | undefined> {
    if (!Array.isArray(items)) return undefined;
    const list: RecordValues[] = items;
    addCodesAndMeanings(list, (await this.getLovAttribute(resource, path))?.lov);
    return list;
  }

  /** Returns the record's value of the attribute, with its meaning from the list. */
  getSelectedMeaing(name: string, items: unknown, values: RecordValues | undefined): LovSelection {
    return Array.isArray(items) ? selectItem(items, values?.[name]) : new LovSelection();
  }

  /** Returns the value that decides which choices dependent lists have: the record's value, or the default. */
  async getDefaultValueFromLovData(
    resource: string,
    path: string,
    items: readonly RecordValues[] | undefined,
    row?: Row,
    { childIndex }: ChildPosition = {},
  ): Promise<unknown> {
    const value = findFieldValue(row, path, childIndex);
    if (!isBlank(value) && value !== 0) return value;
    return findDefaultChoice(await this.getLovAttribute(resource, path), items);
  }
}
