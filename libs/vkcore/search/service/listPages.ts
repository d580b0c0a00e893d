import { Constants } from '../../constants/index.ts';
import { deliverPage } from '../../data/manager/pageDelivery.ts';
import { describeList } from '../../data/manager/requestedList.ts';
import { getShapedDefinition } from '../../data/manager/shapeLookup.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { getShapeDef } from '../../definition/shapes.ts';
import { logged, orElse } from '../../log/attempts.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Query } from '../../model/query.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import type { RecordPage } from '../../model/recordPage.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { containsWords, toSearchWords } from '../../util/searchText.ts';
import type { RecordValues } from '../../util/values.ts';
import { ElasticURLDefinition } from '../query/elasticURLDefinition.ts';
import { isSearchOperator } from '../query/operators.ts';
import { getRequestKey, readStoredAnswer, searchRemote } from './answers.ts';
import { ElasticEntityHandler } from './elasticEntityHandler.ts';
import { canCallService } from './searchCalls.ts';
import { SearchSchema } from './searchSchema.ts';

/** A request for a page of a type's records, using the type's queries. */
export interface PageQuery extends RecordPage {
  readonly resource: string;
  readonly keywords?: string | undefined;
  readonly keywordFields?: readonly string[] | undefined;
  readonly userRelevantOnly?: boolean | undefined;
  readonly noSort?: boolean | undefined;
}

/** Omits the business objects' query for text search, because the keywords replace it. */
const queriesOf = ({ queryNames, keywords }: PageQuery) =>
  keywords ? queryNames?.filter((name) => name !== 'simpleSearch') : queryNames;

/** The service only finds records that meet all conditions. */
const isSupported = ({ operator, conjunction }: QueryParam) =>
  isSearchOperator(operator) && conjunction?.toLowerCase() !== 'or';

/** The service has no finders. */
const isSendable = (query: Query | undefined) => !query || (query.isQuery() && query.params.every(isSupported));

/** Whether the service is available, and would find the same records as the business objects. */
export async function canAnswer(query: PageQuery): Promise<boolean> {
  if (!canCallService()) return false;
  const shape = await getShapeDef(query.resource);
  if (!shape || !(queriesOf(query) ?? []).every((name) => isSendable(shape.queries.get(name)))) return false;
  if (!(query.dynamicParams ?? []).every(isSupported)) return false;
  return (await ElasticEntityHandler.getInstance().getElasticEntity(query.resource)) !== undefined;
}

async function writeRequest(shape: ShapedTypeDefinition, query: PageQuery) {
  const { offset, limit, orderBy, queryValues, dynamicParams, sort, userRelevantOnly } = query;
  const page = [queriesOf(query), offset, limit, orderBy, queryValues, dynamicParams, sort, userRelevantOnly] as const;
  const definition = new ElasticURLDefinition(shape, undefined, ...page);
  const body = await definition.getElasticPayload(query.keywords, query.keywordFields, query.noSort);
  return { body, sort: definition.getSortCriteria() };
}

/** Returns the records as the server knows them, without pending writes. */
export async function searchPage(query: PageQuery): Promise<CollectionOfRows> {
  const { body, sort } = await writeRequest(await getShapedDefinition(query.resource, Constants.LIST_VIEW), query);
  return Object.assign(await searchRemote(body, query.resource), { sort });
}

async function withPendingWrites(
  query: PageQuery,
  read: (shape: ShapedTypeDefinition) => Promise<CollectionOfRows>,
): Promise<CollectionOfRows> {
  const shape = await getShapedDefinition(query.resource, Constants.LIST_VIEW);
  const words = toSearchWords(query.keywords ?? '');
  const searchAttributes = shape.typeDefinition.getSearchAttribues();
  const canContain = (record: RecordValues) => containsWords(record, searchAttributes, words);
  return deliverPage({ read: () => read(shape), list: { ...describeList({ ...query, shape }), canContain } });
}

export function fetchListPage(query: PageQuery): Promise<CollectionOfRows> {
  return logged('ElasticDataProvider fetchElasticObjects ERROR: ', () =>
    withPendingWrites(query, () => searchPage(query)),
  );
}

/**
 * Reads a page from the device. `querySuccessful` is false if there is no stored response with records. The device may
 * then find newer records in another way. Never waits for the server's schema.
 */
export function readListPage(query: PageQuery): Promise<CollectionOfRows> {
  const offset = Math.max(0, query.offset ?? 0);
  const emptyPage = Object.assign(new CollectionOfRows(), { offset });
  return withPendingWrites(query, (shape) =>
    orElse('ElasticDataProvider fetchLocalElasticObjects ERROR: ', emptyPage, async () => {
      if (!(await SearchSchema.current.isOnDevice(getRealTypeOfResource(query.resource)))) return emptyPage;
      const { body, sort } = await writeRequest(shape, query);
      const page = (await readStoredAnswer(getRequestKey(body))) ?? emptyPage;
      return Object.assign(page, { offset, sort, querySuccessful: page.rows.length > 0 });
    }),
  );
}
