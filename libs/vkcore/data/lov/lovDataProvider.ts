import { DuplicateRequestCheckProvider } from '../../connection/duplicateRequestCheckProvider.ts';
import { RESTVersionProvider } from '../../connection/restVersionProvider.ts';
import { Constants } from '../../constants/index.ts';
import { useGQL } from '../../definition/graphQL.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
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
import { fileAnswer } from '../local/storedAnswers.ts';
import { deliverPage } from '../manager/pageDelivery.ts';
import { addChoiceLink } from '../manager/selfLinks.ts';
import { getShapedDefinition } from '../manager/shapeLookup.ts';
import { findDefaultChoice } from './defaultChoice.ts';
import { findDependentAddress } from './dependentList.ts';
import { fetchList } from './fetchList.ts';
import { findFieldValue, findOwner } from './fieldPath.ts';
import { readGraphQLList } from './hooks.ts';
import { keepList, readKeptList } from './keptLists.ts';
import { getListAddress, isNewFramework } from './listAddress.ts';
import { getSourceName, isBlank, isPartial, type ListItems, nameItems, selectItem, toItems } from './listItems.ts';
import { type ListNeed, ListTurns } from './listTurns.ts';

/** Which item of a child collection a field belongs to. */
interface ChildPlace {
  readonly childIndex?: number | undefined;
}

/** An old list that is whole has more of the values than a new one that is not. */
async function preferKept(url: string, part: ListItems): Promise<ListItems> {
  const kept = toItems((await readKeptList(url))?.getData()) ?? [];
  return kept.length > part.length ? Object.assign(kept, { ecid: part.ecid, isPartial: true }) : part;
}

const getVersion = () => RESTVersionProvider.getInstance().getRESTFwkVersion();

/**
 * The lists of values that fields are chosen from. Fields are named by paths: "attribute" or "child.attribute". Every
 * caller gets an array of its own, and may name the values in it for its field.
 */
export class LOVDataProvider {
  static getInstance(): LOVDataProvider {
    return Runtime.current.get(LOVDataProvider);
  }

  /** The type that has the field: the child collection's for "child.attribute". */
  async getTypeDef(resource: string, path: string): Promise<TypeDefinition | undefined> {
    return findOwner((await MetadataProvider.getInstance()).findType(resource), path);
  }

  async getLovAttribute(resource: string, path: string): Promise<Attribute | undefined> {
    return (await MetadataProvider.getInstance()).findType(resource)?.getAttribute(path);
  }

  /** The attribute of the list's values that fills the field. */
  async getLovSourceAttribute(resource: string, path: string): Promise<string | undefined> {
    return getSourceName((await this.getLovAttribute(resource, path))?.lov);
  }

  /** Where the server has the field's list. Also names the kept one. Undefined on old servers that have none. */
  async getLovUrl(resource: string, path: string): Promise<string | undefined> {
    const type = (await MetadataProvider.getInstance()).findType(resource);
    return getListAddress(type, path, getVersion());
  }

  /** Where the part of a field's list is that belongs to a choice in another. Undefined when there is none. */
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

  /** The server's list. `onlyData` leaves out the links of its values, where the server can. */
  fetchLov(url: string, onlyData = true): Promise<ListItems | undefined> {
    return fetchList(url, onlyData && isNewFramework(getVersion()));
  }

  /** The server's list, which the device keeps. Many fields share one: all that ask at the same time share a request. */
  async getLovByUrlFromRemote(url: string, { isAhead, isMissed }: ListNeed = {}): Promise<ListItems | undefined> {
    const turns = ListTurns.getInstance();
    const fetch = () => this.fetchLov(url);
    if (!isAhead) turns.hurry(url);
    else if (isMissed) turns.prefer(url);
    // The log tells the key, and addresses can hold values of records.
    const items = await DuplicateRequestCheckProvider.getInstance().share(`lov ${hashUrl(url)}`, async () => {
      const fetched = await (isAhead ? turns.take(url, fetch) : fetch());
      if (fetched && isPartial(fetched)) return preferKept(url, fetched);
      void keepList(url, fetched);
      return fetched;
    });
    return items && Object.assign([...items], { ecid: items.ecid, isPartial: isPartial(items) });
  }

  /** The server's list for a field. */
  async getLovFromRemote(resource: string, path: string, need?: ListNeed): Promise<ListItems | undefined> {
    const known = useGQL() && readGraphQLList.current ? await this.getLOVFromGQL(resource, path) : undefined;
    if (known) return known;
    const url = await this.getLovUrl(resource, path);
    return url === undefined ? undefined : this.getLovByUrlFromRemote(url, need);
  }

  /** Records that a field can be set to, as their type lists them. */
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
      const urlId = await fileAnswer(manager, { url, objectType: resource });
      if (urlId !== undefined) await manager.storeObjects(urlId, items, type, true);
    };
    return deliverPage({ read: async () => answer, storage: { keep } });
  }

  /** The field's list as the device keeps it. Undefined when it was never fetched. */
  async getLov(resource: string, path: string): Promise<LOVDescrip | undefined> {
    const url = await this.getLovUrl(resource, path);
    return url === undefined ? undefined : this.getLovByUrl(url);
  }

  /** A list as the device keeps it. Undefined when it was never fetched. */
  getLovByUrl(url: string): Promise<LOVDescrip | undefined> {
    return readKeptList(url);
  }

  /** Rejects without a reason when the GraphQL service has no list for the field. */
  async getLOVDescripFromGQL(resource: string, path: string): Promise<LOVDescrip> {
    const attribute = await this.getLovAttribute(resource, path);
    if (attribute?.getAttributeDependencies() || attribute?.getParentLov()) return Promise.reject();
    const items = await readGraphQLList.current?.(resource, path).catch((error: unknown) => {
      VKCoreLogger.getLogger().error('GQL LOV error: ', error);
    });
    if (!items) return Promise.reject();
    const list = new LOVDescrip();
    list.setTimestamp(Date.now());
    list.setData(items);
    return list;
  }

  /** The GraphQL service's list for a field, which the device keeps as if it were the usual one. */
  async getLOVFromGQL(resource: string, path: string): Promise<ListItems | undefined> {
    try {
      const items = toItems((await this.getLOVDescripFromGQL(resource, path)).getData());
      const url = await this.getLovUrl(resource, path);
      if (url !== undefined) void keepList(url, items);
      return items && [...items];
    } catch (error) {
      VKCoreLogger.getLogger().warn('Get LOV From GQL error: ', error);
      return undefined;
    }
  }

  /** Gives the values in an array a `LookupCode` and a `Meaning`, where the server calls them otherwise. */
  async transformLovData(resource: string, path: string, items: unknown): Promise<LovItem[] | undefined> {
    if (!Array.isArray(items)) return undefined;
    const list: RecordValues[] = items;
    nameItems(list, (await this.getLovAttribute(resource, path))?.lov);
    return list;
  }

  /** The one of a list's values that a record has in the attribute. */
  getSelectedMeaing(name: string, items: unknown, values: RecordValues | undefined): LovSelection {
    return Array.isArray(items) ? selectItem(items, values?.[name]) : new LovSelection();
  }

  /** The code that decides what can be chosen in lists that depend on the field: the record's, else the usual one. */
  async getDefaultValueFromLovData(
    resource: string,
    path: string,
    items: readonly RecordValues[] | undefined,
    row?: Row,
    { childIndex }: ChildPlace = {},
  ): Promise<unknown> {
    const value = findFieldValue(row, path, childIndex);
    if (!isBlank(value) && value !== 0) return value;
    return findDefaultChoice(await this.getLovAttribute(resource, path), items);
  }
}
