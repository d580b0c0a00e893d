/*
 * Reads catalogs and reports from the report service, keeps the answers on the device, and
 * prepares chart data from saved searches. A remote read derives a key from the request, posts it
 * with a session token that is obtained on demand, and stores the rows under that key; a local
 * read derives the same key to find them. Charts take another path: the chart's roles are matched
 * with search fields, these become a grouping request, and the answer's buckets become points. The
 * session token is the only state that an instance keeps between calls.
 */
import { DuplicateRequestCheckProvider } from '../../connection/duplicateRequestCheckProvider.ts';
import { Constants } from '../../constants/index.ts';
import { withRecordsOr } from '../../data/local/deviceRecords.ts';
import { askServer, getRequestHandler } from '../../definition/serverAnswers.ts';
import { RestResponse } from '../../errors/restResponse.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { BIQueryRecord } from '../../offline/descriptors/biQueryRecord.ts';
import { createUserCheck } from '../../runtime/createUserCheck.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { ElasticDataProvider } from '../../search/service/elasticDataProvider.ts';
import { ElasticEntityHandler } from '../../search/service/elasticEntityHandler.ts';
import { callService } from '../../search/service/searchCalls.ts';
import { getSearchLanguage } from '../../search/service/searchSchema.ts';
import { resolveRelativeDates } from '../../search/service/userDates.ts';
import { sha1Hex } from '../../util/hashes.ts';
import type { RecordValues } from '../../util/values.ts';
import { bodyOf } from '../bodyOf.ts';
import { requireService } from '../serviceGuard.ts';
import { getAggregations } from './chartAggregation.ts';
import {
  type ChartFields,
  type ChartParameters,
  createChartError,
  getChartFields,
  getGroupForChartType,
  type RoleField,
} from './chartFields.ts';
import { getChartPoints } from './chartPoints.ts';
import { getCatalogBody, getReportBody } from './requestBodies.ts';

type Filters = readonly string[];

/** Creates an empty record for the answer, with the key under which the device stores it. */
function recordFor(type: string, path: string, mask = '', filterExpressions: Filters = []): BIQueryRecord {
  // The key is a hash of this object's JSON text, so the order of the members and of the filters
  // counts: ['a', 'b'] and ['b', 'a'] are stored separately. The defaults give an omitted mask the
  // same key as an empty one. A change here makes records that are already stored impossible to
  // find.
  const query = { type, path, mask, filterExpressions };
  return Object.assign(new BIQueryRecord(), { type, query, queryId: sha1Hex(JSON.stringify(query)) });
}

/**
 * The empty record describes what to look for, and is also the fallback and the result after an
 * error. A failed read is therefore logged but doesn't reject.
 */
async function readStored(errorText: string, emptyRecord: BIQueryRecord): Promise<RecordValues> {
  try {
    return (await withRecordsOr(emptyRecord, (manager) => manager.getBiData(emptyRecord))).getData();
  } catch (error) {
    VKCoreLogger.getLogger().error(errorText, error);
    return emptyRecord.getData();
  }
}

/**
 * Both statuses are taken as a rejected session token. Other failures leave the token in place.
 */
const isRefusal = ({ status }: RestResponse) => status === 401 || status === 403;

/** Reports of the report service, and charts of the records that saved searches find. */
export class BIProvider {
  /**
   * Undefined or empty while no logon has succeeded. Both values make the next request log on.
   */
  #sessionToken: string | undefined;

  static getInstance(): BIProvider {
    return Runtime.current.getOfUser(BIProvider);
  }

  getBISessionToken(): string | undefined {
    return this.#sessionToken;
  }

  /**
   * A token set here is used by the next request without a logon. Undefined discards the current
   * one.
   */
  setBISessionToken(token: string | undefined): void {
    this.#sessionToken = token;
  }

  getBICatalogLocal(path: string, mask?: string): Promise<RecordValues> {
    return readStored('Error fetching local BI catalog: ', recordFor(Constants.BI_TYPE_CATALOG, path, mask));
  }

  /** Returns the folders and reports in a folder: all, or those whose names end with `mask`. */
  async getBICatalogRemote(path: string, mask?: string): Promise<RecordValues> {
    // Stands outside `logged`, so being offline rejects the call without an error entry from here.
    requireService('BI');
    const record = recordFor(Constants.BI_TYPE_CATALOG, path, mask);
    return logged('Error fetching remote BI catalog: ', () =>
      this.#request('webcatalog/getitems', record, (token) => getCatalogBody(path, mask, token)),
    );
  }

  /** Returns no rows if the report last ran more than a day ago. */
  getBIReportLocal(path: string, filters?: Filters): Promise<RecordValues> {
    return readStored('Error fetching local BI report: ', recordFor(Constants.BI_TYPE_REPORT, path, '', filters));
  }

  async getBIReportRemote(path: string, filters: Filters = []): Promise<RecordValues> {
    requireService('BI');
    // The empty mask must be the same as in `getBIReportLocal`, because it is part of the key.
    const record = recordFor(Constants.BI_TYPE_REPORT, path, '', filters);
    return logged('Error fetching BI catalog: ', () =>
      this.#request('xmlquery', record, (token) => getReportBody(path, filters, token)),
    );
  }

  /**
   * Returns the search service's answer. Its `data` contains `chartData`, unless there is nothing to draw. Also adds
   * labels to the roles in `parameters`.
   */
  getSSReportRemote(
    resource: string,
    savedSearchId: string,
    parameters: ChartParameters,
    chartType: string,
  ): Promise<RestResponse> {
    return logged('Error fetching the chart of a saved search: ', async () => {
      const fields = await this.getEntityMetaData(resource, savedSearchId, parameters, chartType);
      const role = getGroupForChartType(chartType);
      // In a pie chart, `role` is 'series', so `group` is the field of the series role here, and
      // the parameters need no `group` at all.
      const { [role]: group, value } = fields;
      const body = this.createGroupByRequestBody(
        savedSearchId,
        parameters,
        fields,
        group?.field,
        'filterGroups',
        value,
      );
      if (!body) throw createChartError(`The records cannot be grouped by the chart's ${role}`);
      const request = await resolveRelativeDates(body, resource);
      const answer = await callService((handler) => handler.invokeSearch(request));
      const labels = { [role]: group?.displayLabel, value: value?.displayLabel ?? 'count' };
      // Changes the caller's settings objects in place, even if the chart turns out to have no
      // points. A value without a label is shown as 'count'.
      for (const [name, paramValue] of Object.entries(labels)) {
        const settings = parameters[name];
        if (isObject(settings)) Object.assign(settings, { paramValue });
      }
      const data = bodyOf(answer);
      const chartData = getChartPoints(data?.aggregations, fields, parameters, chartType);
      if (chartData.length === 0) return answer;
      return new RestResponse(answer.ok, answer.status, answer.statusText, { ...data, chartData }, answer.headers);
    });
  }

  /**
   * Loads the saved search, then the search fields of the resource, and matches them with the
   * chart's settings. Rejects if the search isn't found, or if the service doesn't know the
   * attribute that groups the records.
   */
  async getEntityMetaData(
    resource: string,
    savedSearchId: string,
    parameters: ChartParameters,
    chartType: string,
  ): Promise<ChartFields> {
    const search = await ElasticEntityHandler.getInstance().getSavedSearch(resource, savedSearchId);
    if (!search) throw createChartError('BiProvider:getEntityMetaData - Saved search queryuuid is incorrect');
    const searchFields = await ElasticDataProvider.getInstance().getElasticMappedFieldsForResource(resource);
    return getChartFields(search, searchFields, parameters, chartType);
  }

  /**
   * Undefined if records can't be grouped by the field, such as by a number for which the service defines no ranges.
   */
  createGroupByRequestBody(
    savedSearchId: string,
    { entity }: ChartParameters,
    { savedSearch, group, series }: ChartFields,
    groupField: string | undefined,
    _mode: 'filterGroups',
    value?: RoleField,
  ): object | undefined {
    // Looks up the whole role by its field name, since the grouping also needs the field's type
    // and ranges. If both roles have the same field, `group` wins.
    const grouping = [group, series].find((role) => role?.field === groupField);
    const aggregations = getAggregations(grouping, value);
    if (!aggregations) return undefined;
    // The entity named in the chart's parameters takes precedence over that of the saved search.
    // The limit is 0 because charts are drawn from the aggregations, not from records.
    const body = {
      entity: (isObject(entity) && entity.name) || savedSearch.entityName,
      copiedFrom: savedSearchId,
      language: getSearchLanguage() || 'EN',
      limit: 0,
      aggregations,
      keywords: null,
      q: savedSearch.qParams,
    };
    // Leaves out the search criteria: they can contain names of customers, and users send their logs.
    VKCoreLogger.getLogger().info(`Visualization aggregation payload::${JSON.stringify({ ...body, q: undefined })}`);
    return body;
  }

  async #request(operation: string, record: BIQueryRecord, bodyFor: (token: string) => object): Promise<RecordValues> {
    // Read before sending, because `#send` changes the token. Only a token from an earlier request
    // can be out of date: with 'a' held, a 401 clears it, and the second `#send` logs on and posts
    // again. If the first `#send` had to log on itself, its refusal is final, as is a second one.
    const wasLoggedOn = Boolean(this.#sessionToken);
    let answer = await this.#send(operation, bodyFor);
    // The session token may have expired.
    if (isRefusal(answer) && wasLoggedOn) answer = await this.#send(operation, bodyFor);
    if (!answer.ok) {
      throw new VKCoreError(VKCoreErrorCode.REMOTE_FETCH_FAILED, `The report service failed: ${answer.status}`);
    }
    const data = bodyOf(answer);
    // An answer without rows isn't stored, so it can't replace rows that an earlier request left
    // on the device.
    if (!Array.isArray(data?.Rows)) return { Rows: [] };
    await withRecordsOr(undefined, (manager) => manager.addBiData(Object.assign(record, { data })));
    return data;
  }

  /**
   * Posts one request, logging on first if there is no token. The user check is created before the
   * first await and runs after the logon and after the post, whether they succeed or fail. If it
   * throws, its error replaces their result.
   */
  async #send(operation: string, bodyFor: (token: string) => object): Promise<RestResponse> {
    const throwIfUserChanged = createUserCheck();
    const requests = DuplicateRequestCheckProvider.getInstance();
    // With a token at hand, neither the logon nor its user check runs. If the check throws, the
    // assignment doesn't happen, so the new token isn't kept.
    this.#sessionToken ||= await requests.share('BI logon', () => this.#logOn()).finally(throwIfUserChanged);
    // Copied because another request can change the field during the post. Suppose two reports
    // post with 'a': the first is refused, clears the token and gets 'b'. When the second is
    // refused, 'b' differs from its 'a', so the new token stays.
    const token = this.#sessionToken;
    const handler = await getRequestHandler();
    const answer = await handler
      .post(`${handler.getBIBaseUrl()}/${operation}`, bodyFor(token))
      .finally(throwIfUserChanged);
    // Another report may have signed in again in the meantime.
    if (isRefusal(answer) && this.#sessionToken === token) this.#sessionToken = undefined;
    return answer;
  }

  /**
   * Returns an empty string if the answer has no token. The request is then still posted, with an
   * empty token, and the next one logs on again.
   */
  #logOn(): Promise<string> {
    return logged('Error fetching BI session token: ', async () => {
      const answer = await askServer((handler) => handler.get(`${handler.getBIBaseUrl()}/wykSession/logon`));
      return isObject(answer) ? String(answer.token ?? '') : '';
    });
  }
}
