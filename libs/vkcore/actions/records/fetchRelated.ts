import { Constants } from '../../constants/index.ts';
import { getM2MQueryParams, getQueryParams, useBCRestFetchSource } from '../../definition/requestQueries.ts';
import { getListQuery } from '../../definition/shapes.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { isEmptyValue } from '../../model/querySet.ts';
import type { FunctionAction } from '../../state/store.ts';
import { type PrepareRemote, readDeviceThenServer, readRemote } from '../answers.ts';
import { type ListQuery, resolveListQuery } from '../lists/listQuery.ts';
import { readBusinessObjects, readPage } from '../lists/readPage.ts';
import { LovPrefetcher } from '../lov/lovPrefetcher.ts';
import { getNextPage } from '../requests/nextOffset.ts';
import { addRequestNumber } from '../requests/requestNumbers.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { getRelatedQueryNames, toRecordRequest } from '../requests/selectedQueries.ts';
import { toServerValues } from '../requests/serverValues.ts';
import { nextRelatedPhases, relatedPhases } from './relatedActions.ts';
import { findRelationValues, type RelationValues, toRelationConditions } from './relationConditions.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, FETCH_LIMIT, LIST_VIEW } = Constants;

/** Type of requests for a many-to-many relation, which is stored in a child collection. */
const manyToMany = 'm2m';

interface RelatedQuery extends ListQuery {
  /**
   * True if nothing limits the query to the records of one parent. The query would then return all records of the type.
   */
  readonly isUnrestricted: boolean;
  /**
   * Operator for the query's values if the type has no query for these records. The values are then the only
   * conditions.
   */
  readonly relationOperator?: RelationValues['operator'];
}

async function resolveRelatedQuery(request: RouteDef): Promise<RelatedQuery> {
  const names = getRelatedQueryNames(request);
  const [name = ''] = names;
  const selected = { ...request, query: { ...request.query, name: names }, limit: FETCH_LIMIT };
  const [relation, query] = await Promise.all([
    getListQuery(request.objectName, name),
    resolveListQuery(selected, (record, recordQuery) =>
      request.type === manyToMany && record.row
        ? getM2MQueryParams(record, recordQuery)
        : getQueryParams(record.objectName, recordQuery, record),
    ),
  ]);
  if (!relation) {
    const { values: queryValues, operator } = await findRelationValues(selected);
    return {
      ...query,
      queryValues,
      useElastic: false,
      relationOperator: operator,
      isUnrestricted: Object.values(queryValues).some(isEmptyValue),
    };
  }
  const requiredParams = relation.getParams().filter(({ value }) => value === undefined);
  const isNarrowed = query.dynamicParams?.some(({ value }) => !isEmptyValue(value)) ?? false;
  const isSearched = request.useElastic !== false;
  return {
    ...query,
    useElastic: isSearched && !(await useBCRestFetchSource(toRecordRequest(selected, name), relation)),
    isUnrestricted:
      !isNarrowed && requiredParams.length > 0 && requiredParams.every(({ id }) => isEmptyValue(query.queryValues[id])),
  };
}

/**
 * Returns a definite empty answer for an unrestricted query, because a record without the necessary values can't have
 * related records.
 */
async function readRelated(
  query: RelatedQuery,
  source: typeof local | typeof remote,
  shown?: CollectionOfRows,
): Promise<CollectionOfRows> {
  if (query.isUnrestricted) {
    return Object.assign(new CollectionOfRows(), { querySuccessful: true, isCachedAnswer: true });
  }
  const { relationOperator: operator, queryValues: values } = query;
  if (!operator) return readPage(query, source, shown);
  const conditions = await toRelationConditions(query.resource, { values, operator });
  const dynamicParams = [...(query.dynamicParams ?? []), ...conditions];
  return readBusinessObjects({ ...query, dynamicParams }, source, shown !== undefined);
}

const prepareServerRead =
  (request: RouteDef, shown?: CollectionOfRows): PrepareRemote<CollectionOfRows> =>
  async () => {
    const query = await resolveRelatedQuery(request);
    const queryValues = await toServerValues(query.queryValues);
    return queryValues && (() => readRelated({ ...query, queryValues }, remote, shown));
  };

/** Fetches the first page of records that are related to a shown one. Resolves when the device has answered. */
export const fetchRelatedObjects =
  (key: string, relatedKey: string, request: RouteDef): FunctionAction<Promise<void>> =>
  (dispatch) => {
    const sentRequest = addRequestNumber(request);
    const { objectName } = request;
    // Cards of related records also show the meanings of codes.
    void LovPrefetcher.fetchLovDataForShapeType(objectName, LIST_VIEW, { objectName });
    return dispatch(
      readDeviceThenServer({
        phases: relatedPhases(key, relatedKey, sentRequest),
        readLocal: async () => readRelated(await resolveRelatedQuery(sentRequest), local),
        prepareRemote: prepareServerRead(sentRequest),
      }),
    );
  };

/** Fetches the next page of related records, and adds it. Resolves when the device has answered. */
export const fetchNextRelated =
  (key: string, relatedKey: string, request: RouteDef): FunctionAction<Promise<void>> =>
  (dispatch, getState) => {
    const current = getState().detail[key]?.related?.[relatedKey]?.data;
    const { offset, storedOffset } = getNextPage(current, FETCH_LIMIT);
    const sentRequest = { ...addRequestNumber(request), offset };
    return dispatch(
      readDeviceThenServer({
        phases: nextRelatedPhases(key, relatedKey, sentRequest),
        readLocal: async () =>
          readRelated(await resolveRelatedQuery({ ...sentRequest, offset: storedOffset }), local, current),
        prepareRemote: prepareServerRead(sentRequest, current),
        isNextPage: true,
      }),
    );
  };

/** Reads the next page only from the server. Resolves when the answer is shown. */
export const fetchNextRelatedRemote =
  (key: string, relatedKey: string, request: RouteDef, offset: number): FunctionAction<Promise<void>> =>
  (dispatch, getState) => {
    const sentRequest = { ...addRequestNumber(request), offset };
    const existing = getState().detail[key]?.related?.[relatedKey]?.data;
    return dispatch(
      readRemote(nextRelatedPhases(key, relatedKey, sentRequest), prepareServerRead(sentRequest, existing)),
    );
  };
