import type { RequestHandler } from '../../connection/requestHandler.ts';
import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import type { RestResponse } from '../../errors/restResponse.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged, loggedWithCode, orElse } from '../../log/attempts.ts';
import type { Action } from '../../model/action.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { findNewValues } from '../../model/knownStates.ts';
import { type PageArguments, type ShapedPage, toPageRequest } from '../../model/recordPage.ts';
import { toKeyCondition } from '../../model/restQuery.ts';
import { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { SortCriterion, toOrderParameter } from '../../model/sortCriterion.ts';
import { type DynamicSort, UrlDefinition } from '../../model/urlDefinition.ts';
import { subtractReceivedWrites } from '../../offline/hooks.ts';
import { type ChangeTree, isChildChange } from '../../util/changes.ts';
import { getEcid } from '../../util/ecid.ts';
import { isSameKey } from '../../util/keys.ts';
import { findSelfLinkFromRow, unquoteEtag } from '../../util/recordContext.ts';
import { type ChildCollection, isChildCollection, type QueryValues } from '../../util/values.ts';
import { markSentFiles } from '../attachments/temporaryFiles.ts';
import { getGraphQLRequestText } from '../local/graphQL/requestText.ts';
import { type Receipt, RemoteDataUpdaterFactory, ServerwinDataUpdater } from '../updaters/remoteDataUpdaterFactory.ts';
import { askGraphQLPage, type GraphQLBody } from './askGraphQL.ts';
import { readListRange, toListPart } from './listRange.ts';
import { createPageUrl } from './pageUrl.ts';
import { findRequestedKey, pickRequestedRecord } from './requestedRecord.ts';
import { requireServer } from './serverGuard.ts';
import { hasUnansweredWrites } from './unansweredWrites.ts';
import { expectRecord, throwInvalidAnswer } from './writes/answers.ts';
import { BatchedUpdate } from './writes/batchedUpdate.ts';
import { sendTogether } from './writes/batchedWrites.ts';
import { createInBatch, readCreated } from './writes/createdRow.ts';
import { deleteRecord } from './writes/deleteRecord.ts';
import { hasCode } from './writes/failures.ts';
import { createPayload, createPayloadWithItems } from './writes/payload.ts';
import { toParameterText, toPayloadText } from './writes/payloadText.ts';
import { withRecord } from './writes/presence.ts';
import { getAction, getSelfLink } from './writes/recordLinks.ts';
import { updateRecord } from './writes/updateRecord.ts';
import { rejectWebPage } from './writes/writtenRecord.ts';

/** A page of a child collection, and its URL. */
export interface ChildPage {
  readonly url: string;
  readonly data: ChildCollection;
}

/** Reads and writes records of the server's business objects. Creating an instance is cheap. */
export class RemoteDataProvider {
  /** Attribute that contains the time of a record's last change on the server. */
  readonly lastUpdateFieldName: string = 'LastUpdateDate';

  /** `signal` aborts a running write, with all requests that it needs. */
  constructor(private readonly signal?: AbortSignal) {}

  async getPage(page: ShapedPage): Promise<CollectionOfRows> {
    requireServer('getObjects');
    return pickRequestedRecord(await readPage(page), page, (record) => this.refetchObject(record));
  }

  /** Like `getPage`, from the GraphQL service. Returns its answer unchanged. */
  getPageGQL(page: ShapedPage): ReturnType<typeof askGraphQLPage> {
    const { offset = 0, limit = Constants.FETCH_LIMIT, shape } = page;
    const { resource, primaryKey: keyName } = shape.typeDefinition;
    const createQuery = (from: number, count: number) =>
      getGraphQLRequestText.current({ ...page, offset: from, limit: count });
    return withFetchErrorCode(async () => {
      const description = `objects request for "${resource}"`;
      const list = { createQuery, offset, limit, keyName, key: findRequestedKey(page) };
      return askGraphQLPage(list, description, VKCoreErrorCode.REMOTE_FETCH_FAILED);
    });
  }

  getObjects(...args: PageArguments): Promise<CollectionOfRows> {
    return this.getPage(toPageRequest(...args).page);
  }

  getObjectsGQL(...args: PageArguments): Promise<GraphQLBody> {
    return this.getPageGQL(toPageRequest(...args).page);
  }

  /** Reads a page of a dynamic choice list. Its URL depends on the record with the choice. */
  async getDCLObjects(
    shapedType: ShapedTypeDefinition,
    queryNames: readonly string[] | undefined,
    queryValues: QueryValues | undefined,
    offset: number | undefined,
    limit: number | undefined,
    endpoint: string,
  ): Promise<CollectionOfRows> {
    requireServer('getDCLObjects');
    return readPage({ shape: shapedType, queryNames, queryValues, offset, limit, endpoint, excludesChildren: true });
  }

  /** Undefined if it fails. */
  getSortedChildObjects(
    row: Row,
    childName: string,
    sort: readonly DynamicSort[] | undefined,
    offset: number,
    limit: number,
  ): Promise<ChildPage | undefined> {
    return orElse('Exception in getSortedChildObjects: ', undefined, async () => {
      requireServer('refecth');
      const handler = await getRequestHandler();
      const load = async (from: number, count: number) => {
        const { ok, data } = await handler.get(this.generateChildURL(row, childName, sort, from, count));
        return (ok && toListPart(data, from)) || throwInvalidAnswer('it should list items');
      };
      const keyName = Row.getChildPrimaryKeyName(childName, row.getDefinition().typeDefinition) ?? '';
      const { items, hasMore } = await readListRange(load, offset, limit, (item) => item[keyName]);
      const url = this.generateChildURL(row, childName, sort, offset, limit);
      return { url, data: { items, hasMore, offset, limit, count: items.length } };
    });
  }

  /** Returns the type of an activity, such as "TASK". Undefined if it's unknown. */
  getActivityFunctionCodeForPrimaryKey(primaryKey: string | number): Promise<string | undefined> {
    return orElse('Exception in getActivityFunctionCodeForPrimaryKey: ', undefined, async () => {
      const handler = await getRequestHandler();
      const type = (await MetadataProvider.getInstance()).findType('activities');
      const condition = toKeyCondition(
        { primaryKey: 'ActivityId', attributes: type?.attributes ?? new Map() },
        primaryKey,
      );
      const query = `q=${encodeURIComponent(condition)}&fields=ActivityId,ActivityFunctionCode&links=self&onlyData=true`;
      const { ok, data } = await handler.get(`${handler.getCrmRestApiUrl()}/activities?${query}`);
      const items = ok && isChildCollection(data) ? data.items : [];
      const code = items.find(({ ActivityId }) => isSameKey(ActivityId, primaryKey))?.ActivityFunctionCode;
      return typeof code === 'string' ? code : undefined;
    });
  }

  /** Reads the record from the server again, with the child collections of the row's shape. */
  async refetchObject(row: Row): Promise<Row> {
    requireServer('refecth');
    const shapedType = row.getDefinition();
    return withFetchErrorCode(async () => {
      const url = new UrlDefinition(shapedType, getSelfLink(row));
      url.includesConflictIds = await hasUnansweredWrites();
      const action = getAction(shapedType.typeDefinition, 'get', true).clone();
      action.setEndpoint(url.getURI());
      const { data, headers } = await invoke(action, url, await this.#getHandler());
      const found = new Row(shapedType, expectRecord(data, shapedType.primaryKey, row.getPrimaryKeyValue()));
      if (found.getEtag() === '' && headers.etag) found.baseEtag = unquoteEtag(headers.etag);
      if (url.includesConflictIds) await subtractReceivedWrites.current([found]);
      return found;
    });
  }

  /**
   * Creates a record, and returns the server's version in a new row. Returns `row` if the answer doesn't identify the
   * new record. Never changes `row`.
   */
  createObject(row: Row, changes: ChangeTree): Promise<Row> {
    return logged('RDP createObject error ', async () => {
      const { typeDefinition } = row.getDefinition();
      const action = getAction(typeDefinition, 'create', false);
      const text = toPayloadText(await createPayloadWithItems(row, changes), typeDefinition);
      const url = new UrlDefinition(row.getDefinition(), action.getEndpoint(), text);
      const answer = await (await this.#getHandler()).invokeAction(action, url).catch(refuseMissingCollection);
      const created = await readCreated(row, changes, answer?.data, this);
      await markSentFiles([changes]);
      return created;
    });
  }

  /**
   * Sends changes according to the company's conflict policy. Returns the same row with the server's current values. If
   * the server kept its own values instead of the user's, they are the row's conflict values.
   */
  updateObject(row: Row, changes: ChangeTree, receipt: Receipt = 'none'): Promise<Row> {
    return logged('RDP updateObject error ', async () => {
      const updater = await RemoteDataUpdaterFactory.getInstance(row, changes, this, receipt);
      const handler = await this.#getHandler();
      // Only a batch can create and delete child items.
      await withRecord(row, handler, async () => {
        if (Object.values(changes).some(isChildChange)) {
          await sendTogether(handler, row, [new BatchedUpdate(row, updater, this, handler)]);
        } else {
          await updateRecord(row, changes, updater, handler, this, receipt !== 'none');
        }
      });
      row.savedValues = findNewValues(updater.getRemoteRow()?.currentValues, row.currentValues);
      await markSentFiles([changes]);
      return row;
    });
  }

  /**
   * Deletes a record. Also returns true if the company's policy keeps it because of a conflict. The row's conflict
   * values are then an empty object. With `keepsOthersChanges`, a record that another user has changed is always kept.
   */
  deleteObject(row: Row, keepsOthersChanges = false): Promise<true> {
    return logged<true>('RDP deleteObject error ', async () => {
      const updater = keepsOthersChanges
        ? new ServerwinDataUpdater(row, {}, this)
        : await RemoteDataUpdaterFactory.getInstance(row, {}, this);
      const handler = await this.#getHandler();
      await withRecord(row, handler, () =>
        deleteRecord(row, updater, keepsOthersChanges, this.lastUpdateFieldName, handler, this),
      );
      return true;
    });
  }

  /**
   * Saves all the records or none. Returns the same rows for existing records, and rows like those of `createObject`
   * for new ones.
   */
  sendMultipleChanges(rows: readonly Row[], changes: readonly ChangeTree[]): Promise<readonly Row[]> {
    return logged('RDP sendMultipleChanges error ', async () => {
      const [first] = rows;
      if (!first) return [];
      const handler = await this.#getHandler();
      const writes = rows.map(async (row, index) => {
        const rowChanges = changes[index] ?? {};
        if (row.isNewRow()) return createInBatch(row, rowChanges, this);
        return new BatchedUpdate(row, await RemoteDataUpdaterFactory.getInstance(row, rowChanges, this), this, handler);
      });
      const saved = await sendTogether(handler, first, await Promise.all(writes));
      await markSentFiles(changes);
      return saved;
    });
  }

  invokeCustomMethod(row: Row | undefined, action: Action, parameters: unknown): Promise<true> {
    const list = Array.isArray(parameters) ? parameters : [parameters];
    const text = toParameterText(list, row?.getDefinition().typeDefinition);
    const body = `{"name":${JSON.stringify(action.getName())},"parameters":${text}}`;
    return logged('RDP invokeCustomMethod error ', async () => {
      const call = async () => callAction(await this.#getHandler(), action, action.getEndpoint(), body);
      return row ? withRecord(row, await this.#getHandler(), call) : call();
    });
  }

  invokeAnalyzeText(action: Action, data: unknown): Promise<true> {
    const url = `${action.getEndpoint()}/action/${action.getName()}`;
    return logged('RDP invokeAnalyzeText error ', async () =>
      callAction(await this.#getHandler(), action, url, { payload: JSON.stringify(data) }),
    );
  }

  /** Returns records of the server that may be duplicates of a new one. */
  fetchDuplicates(resource: string, row: Row, changes: ChangeTree): Promise<RestResponse> {
    return logged('RDP fetchDuplicates error ', async () => {
      const payload = toPayloadText(await createPayload(row, changes), row.getDefinition().typeDefinition);
      const body = `{${JSON.stringify(resource.replace(/s$/, ''))}:${payload}}`;
      return (await this.#getHandler()).invokeFetchDuplicates(resource, body);
    });
  }

  /** Returns the record's URL. Undefined if the server doesn't know the record. */
  findSelfLink(row: Row): string | undefined {
    return findSelfLinkFromRow(row);
  }

  /**
   * Returns the URL of a page of child items. The page is also stored under this URL, so it must depend only on the
   * arguments.
   */
  generateChildURL(
    row: Row,
    childName: string,
    sort: readonly DynamicSort[] | undefined,
    offset: number,
    limit: number,
  ): string {
    const { attributes } = row.getDefinition().typeDefinition.children.get(childName) ?? {};
    const order = toOrderParameter((sort ?? []).map(SortCriterion.from), attributes);
    const parameters = [...(order ? [order] : []), `offset=${offset}`, `limit=${limit}`];
    return `${getSelfLink(row)}/child/${childName}?${parameters.join('&')}`;
  }

  #getHandler(): Promise<RequestHandler> {
    return getRequestHandler(this.signal);
  }
}

async function callAction(handler: RequestHandler, action: Action, url: string, body: unknown): Promise<true> {
  const [contentType] = action.getRequestType() ?? [];
  const { data } = await handler.invokeCustomMethod(url, action.getMethod() ?? 'POST', contentType, body);
  rejectWebPage(data);
  return true;
}

/** The collection for new records always exists, so "not found" can't come from the service itself. */
function refuseMissingCollection(error: unknown): never {
  if (hasCode(error, VKCoreErrorCode.NOT_FOUND)) return throwInvalidAnswer('it does not know the collection', error);
  throw error;
}

function readPage(page: ShapedPage): Promise<CollectionOfRows> {
  const { shape, offset = 0, limit = Constants.FETCH_LIMIT } = page;
  return withFetchErrorCode(async () => {
    let ecid: string | undefined;
    const includesConflictIds = await hasUnansweredWrites();
    const sendRequest = async (from: number, count: number) => {
      const url = createPageUrl({ ...page, offset: from, limit: count });
      url.includesConflictIds = includesConflictIds;
      const { data, headers } = await invoke(getAction(shape.typeDefinition, 'get', false), url);
      ecid ??= getEcid(headers);
      const part = toListPart(data, from);
      if (part) return part;
      throw new Error("The answer isn't a list of records");
    };
    const { items, hasMore } = await readListRange(sendRequest, offset, limit, (item) => item[shape.primaryKey]);
    const rows = items.map((item) => new Row(shape, item));
    if (includesConflictIds) await subtractReceivedWrites.current(rows);
    return Object.assign(new CollectionOfRows(), {
      rows,
      hasMore,
      offset,
      querySuccessful: true,
      source: Constants.DATA_FETCH_SOURCE_REMOTE,
      ecid,
    });
  });
}

async function invoke(action: Action, url: UrlDefinition, handler?: RequestHandler): Promise<RestResponse> {
  const response = await (handler ?? (await getRequestHandler())).invokeAction(action, url);
  if (response?.ok) return response;
  const message = `Error in request ${response?.status} : ${response?.statusText}`;
  throw new VKCoreError(VKCoreErrorCode.REMOTE_FETCH_FAILED, message);
}

const withFetchErrorCode = <T>(read: () => Promise<T>): Promise<T> =>
  loggedWithCode('Exception fetching data: ', VKCoreErrorCode.REMOTE_FETCH_FAILED, read, 'Remote Fetch Failed');
