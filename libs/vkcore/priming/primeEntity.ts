import { Constants } from '../constants/index.ts';
import { DataBroker } from '../data/broker/dataBroker.ts';
import { DataBrokerRequest } from '../data/broker/dataBrokerRequest.ts';
import type { TraversalEntity } from '../definition/applicationDefinition.ts';
import { useGQL } from '../definition/graphQL.ts';
import { searchService } from '../definition/hooks.ts';
import { getRealTypeOfResource } from '../definition/resourceNames.ts';
import { isSearchServiceMissing } from '../definition/searchAvailability.ts';
import type { Row } from '../model/row.ts';
import { GQLDataProvider } from '../search/graphQL/gqlDataProvider.ts';
import { ElasticDataProvider } from '../search/service/elasticDataProvider.ts';
import { ElasticEntityHandler } from '../search/service/elasticEntityHandler.ts';
import { canCallService } from '../search/service/searchCalls.ts';
import { getSavedSearchUses, resetSavedSearchAccessCount } from '../usage/savedSearchUse.ts';
import type { PrimingRun } from './primingRun.ts';
import { isFresh, isWanted, setTraversalTime } from './primingTimes.ts';
import { effortsOf, type ReportProgress, splitProgress } from './progress.ts';
import { RecordReader } from './recordReader.ts';

const { DETAIL_VIEW, FETCH_LIMIT, LIST_VIEW } = Constants;

interface DefaultSearch {
  /** Undefined if the type's list opens without a saved search, or if the search service doesn't support the type. */
  readonly id?: string | undefined;
  /** False if the search service hasn't answered, so that nobody knows whether there is a default search. */
  readonly isKnown: boolean;
}

/** Finds the saved search that the type's list opens with. */
function findDefaultSearch(run: PrimingRun, { name, savedSearchId }: TraversalEntity): Promise<DefaultSearch> {
  return run.step(async () => {
    try {
      if (!canCallService() || !(await searchService.current.supports(getRealTypeOfResource(name)))) {
        const hasAnswered =
          canCallService() && ElasticEntityHandler.getInstance().getElasticEntitiesMap() !== undefined;
        return { isKnown: hasAnswered || isSearchServiceMissing() };
      }
      const searches = await ElasticDataProvider.getInstance().getListOfSavedSearches(name);
      const defaultSearch = searches.find((search) => (savedSearchId ? search.id === savedSearchId : search.default));
      return { id: defaultSearch?.id, isKnown: true };
    } catch (error) {
      run.logger.warn(`Failed to find the default search of ${name}: `, error);
      return { isKnown: false };
    }
  });
}

async function readDefaultSearch(run: PrimingRun, reader: RecordReader, name: string, id: string): Promise<Row[]> {
  const request = [name, id, FETCH_LIMIT] as const;
  const askGraphQL = () =>
    GQLDataProvider.getInstance().getSavedSearchResultRemoteWithDetailShapeForTraversal(...request);
  const fullResult = useGQL() ? await run.step(askGraphQL) : undefined;
  if (fullResult) return fullResult.rows;
  const { rows } = await run.step(() => ElasticDataProvider.getInstance().getSavedSearchResult(...request));
  await run.attempt('Error when traversal _fetchCanonicalShapeForSavedSearch', () =>
    reader.readDetails(rows.map((row) => row.getPrimaryKeyValue())),
  );
  return rows;
}

function readUsedSearch(run: PrimingRun, resourceName: string, savedSearchQueryId: string): Promise<Row[]> {
  return run.step(async () => {
    try {
      const request = Object.assign(new DataBrokerRequest(), { resourceName, savedSearchQueryId });
      return (await DataBroker.getInstance().fetchObjects(request)).rows;
    } finally {
      // Also resets the count after a failure: a search that the company has withdrawn would otherwise fail in every
      // run.
      if (!run.isOver()) resetSavedSearchAccessCount(resourceName, savedSearchQueryId);
    }
  });
}

/**
 * Reads the entities' lists of values, unless they were read recently. Without them, records show codes, and forms
 * offer no choices. Cards need theirs first.
 */
export async function primeListsOfValues(
  run: PrimingRun,
  entities: readonly TraversalEntity[],
  isForced: boolean,
): Promise<void> {
  const dueEntities = entities.filter(({ name }) => isForced || !isFresh(name));
  for (const viewType of [LIST_VIEW, DETAIL_VIEW] as const) {
    const read = (entity: TraversalEntity) =>
      run.attempt(`Failed to read the lists of values of ${entity.name}: `, async () =>
        (await RecordReader.of(run, entity)).readListsOfValues(viewType),
      );
    await Promise.all(dueEntities.map(read));
  }
}

/**
 * Reads an entity's records and everything that belongs to them. Unless forced, skips saved searches that aren't due.
 */
export async function primeEntity(
  run: PrimingRun,
  entity: TraversalEntity,
  isForced: boolean,
  reportProgress: ReportProgress,
): Promise<void> {
  const { name } = entity;
  const [reportSearch, reportRecords, reportPickerList, reportRelated] = splitProgress(
    reportProgress,
    effortsOf(entity),
  );
  const reader = await RecordReader.of(run, entity);
  const { id: defaultSearch, isKnown: isSearchKnown } = await findDefaultSearch(run, entity);
  reportSearch?.(1);
  const isDue = isForced || defaultSearch === undefined || !isFresh(name);
  const rows: Row[] = [];
  if (defaultSearch === undefined) {
    rows.push(...(await reader.readList(reportRecords)));
  } else {
    if (isDue) rows.push(...(await readDefaultSearch(run, reader, name, defaultSearch)));
    for (const { resource, id, time, count } of getSavedSearchUses()) {
      if (resource !== name || id === defaultSearch || !(isForced || isWanted(time, count))) continue;
      rows.push(...(await readUsedSearch(run, name, id)));
    }
    reportRecords?.(1);
    if (isDue && entity.prepareForPicker) await reader.readList(reportPickerList);
  }
  await reader.readRelated(rows, reportRelated);
  run.throwIfOver();
  // Otherwise, the next start of the app would also skip the default search, and its list would be missing offline.
  if (isDue && isSearchKnown) setTraversalTime(name);
}

/** Reads single records completely, with everything that belongs to them. Failures are only logged. */
export async function primeRecords(
  run: PrimingRun,
  entities: readonly TraversalEntity[],
  records: readonly { readonly objectType: string; readonly primaryKey: string }[],
): Promise<void> {
  for (const entity of entities) {
    // Ignores case, since servers also write "callreports".
    const recordsOfEntity = records.filter(({ objectType }) => objectType.toLowerCase() === entity.name.toLowerCase());
    if (recordsOfEntity.length === 0) continue;
    await run.attempt('Error in individual record traversal _fetchCanonicalShapeForSavedSearch', async () => {
      const reader = await RecordReader.of(run, entity);
      await reader.readRelated(await reader.readDetails(recordsOfEntity.map(({ primaryKey }) => primaryKey)));
    });
  }
}
