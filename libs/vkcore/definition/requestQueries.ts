import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { Query } from '../model/query.ts';
import {
  addRelationshipKey,
  getMappedQueryParams as mapQueryParams,
  type QueryRequest,
  replaceFiscalPeriod,
  replaceKeyParam,
  getQueryParams as takeQueryParams,
} from '../util/queryParams.ts';
import type { QueryValues, RecordValues } from '../util/values.ts';
import { searchService } from './hooks.ts';
import { MetadataProvider } from './metadataProvider.ts';
import { getRealTypeOfResource } from './resourceNames.ts';
import { getListQuery } from './shapes.ts';
import { UserSettingsProvider } from './user/userSettingsProvider.ts';

/** The parts of a screen's request for records that determine the parameters of its query. */
export interface RecordRequest extends QueryRequest {
  readonly objectName: string;
  readonly query?: QueryRequest['query'] & { readonly name?: readonly string[] };
  /** For records that belong to another record: the type of that record. */
  readonly context?: { readonly parentState?: { readonly objectName: string } } | undefined;
}

interface KeyedRequest extends QueryRequest {
  query?: { params?: QueryValues | undefined };
}

function report(error: unknown): undefined {
  VKCoreLogger.getLogger().error('Failed to determine the parameters of a query: ', error);
  return undefined;
}

/** Returns undefined on failure. */
export function getMappedQueryParams(query: Query | undefined, request: QueryRequest): RecordValues | undefined {
  try {
    return mapQueryParams(query, request);
  } catch (error) {
    return report(error);
  }
}

/** Returns undefined on failure. `_asker` is the name of the caller or its resource, and isn't used. */
export function getQueryParams(
  _asker: string,
  query: Query | undefined,
  request: QueryRequest,
): RecordValues | undefined {
  try {
    return takeQueryParams(query, request);
  } catch (error) {
    return report(error);
  }
}

/** Returns the parameters for a many-to-many relationship. Undefined on failure. */
export async function getM2MQueryParams(
  request: RecordRequest,
  query: Query | undefined,
): Promise<RecordValues | undefined> {
  try {
    const params = mapQueryParams(query, request);
    const parentName = request.context?.parentState?.objectName ?? '';
    const parent = (await MetadataProvider.getInstance()).findType(parentName);
    const relationship = parent?.getRelationships().get(request.objectName);
    if (relationship && request.row) addRelationshipKey(params, relationship, request.row);
    return params;
  } catch (error) {
    return report(error);
  }
}

/** Whether the company has set up its own fiscal quarters on the server. */
export async function isAccountingCalendarSetUp(): Promise<boolean> {
  return Boolean(await UserSettingsProvider.getInstance().getProfileOption('QHT_COMMON_CALENDAR'));
}

/**
 * If the company has no accounting calendar, replaces the default fiscal period of opportunity queries with one of the
 * regular calendar.
 */
export async function updateQueryParamForClosePeriod(
  request: RecordRequest,
  params: RecordValues | undefined,
): Promise<void> {
  const [name] = request.query?.name ?? [];
  if (request.objectName !== 'opportunities' || !params || !name || (await isAccountingCalendarSetUp())) return;
  replaceFiscalPeriod(await getListQuery('opportunities', name), params);
}

async function getPrimaryKey(resource: string): Promise<string> {
  return (await MetadataProvider.getInstance()).findType(resource)?.primaryKey ?? '';
}

/** Renames the key in a detail request to the type's own name for it. */
export async function replaceParamsKey(resource: string, request: KeyedRequest): Promise<void> {
  const params = request.query?.params;
  if (request.query && params) request.query.params = replaceKeyParam(params, await getPrimaryKey(resource));
}

/** Returns the key of the record that a detail request asks for. */
export async function getPrimaryKeyValueFromRequest(request: RecordRequest): Promise<unknown> {
  const key = await getPrimaryKey(request.objectName);
  return replaceKeyParam(request.query?.params ?? {}, key)[key] ?? request.row?.currentValues[key];
}

/**
 * Whether only the type's own service can run a list's query. The search service doesn't support finders, nor all
 * types.
 */
export async function useBCRestFetchSource(request: RecordRequest, query: Query | undefined): Promise<boolean> {
  if (query && !query.isQuery()) return true;
  return !(await searchService.current.supports(getRealTypeOfResource(request.objectName)));
}
