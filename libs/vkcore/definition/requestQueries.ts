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

/** As much of a screen's request for records as its query needs. */
export interface RecordRequest extends QueryRequest {
  readonly objectName: string;
  readonly query?: QueryRequest['query'] & { readonly name?: readonly string[] };
  /** For records that belong to another one: where that one is from. */
  readonly context?: { readonly parentState?: { readonly objectName: string } } | undefined;
}

interface KeyedRequest extends QueryRequest {
  query?: { params?: QueryValues | undefined };
}

function report(error: unknown): undefined {
  VKCoreLogger.getLogger().error('The parameters of a query could not be worked out: ', error);
  return undefined;
}

/** Undefined after a failure. */
export function getMappedQueryParams(query: Query | undefined, request: QueryRequest): RecordValues | undefined {
  try {
    return mapQueryParams(query, request);
  } catch (error) {
    return report(error);
  }
}

/** Undefined after a failure. Callers name themselves or their resource first, which changes nothing. */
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

/** For records related to the request's one in both directions. Undefined after a failure. */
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

/** Whether the server knows the company's own quarters. */
export async function isAccountingCalendarSetUp(): Promise<boolean> {
  return Boolean(await UserSettingsProvider.getInstance().getProfileOption('QHT_COMMON_CALENDAR'));
}

/** Without an accounting calendar, opportunities of the next quarter are those of the plain calendar. */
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

/** Gives the key in a detail request the name that the type has for it. */
export async function replaceParamsKey(resource: string, request: KeyedRequest): Promise<void> {
  const params = request.query?.params;
  if (request.query && params) request.query.params = replaceKeyParam(params, await getPrimaryKey(resource));
}

/** The key of the record that a detail request asks for. */
export async function getPrimaryKeyValueFromRequest(request: RecordRequest): Promise<unknown> {
  const key = await getPrimaryKey(request.objectName);
  return replaceKeyParam(request.query?.params ?? {}, key)[key] ?? request.row?.getCurrentValues()[key];
}

/** Whether only the type's own service can run a list's query: the search service knows no finders, and not all types. */
export async function useBCRestFetchSource(request: RecordRequest, query: Query | undefined): Promise<boolean> {
  if (query && !query.isQuery()) return true;
  return !(await searchService.current.finds(getRealTypeOfResource(request.objectName)));
}
