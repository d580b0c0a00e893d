import { Constants } from '../constants/index.ts';
import { DataBroker } from '../data/broker/dataBroker.ts';
import { DataBrokerRequest } from '../data/broker/dataBrokerRequest.ts';
import type { TraversalEntity } from '../definition/applicationDefinition.ts';
import { useGQL } from '../definition/graphQL.ts';
import { searchService } from '../definition/hooks.ts';
import { getRealTypeOfResource } from '../definition/resourceNames.ts';
import type { Row } from '../model/row.ts';
import { GQLDataProvider } from '../search/graphQL/gqlDataProvider.ts';
import { ElasticDataProvider } from '../search/service/elasticDataProvider.ts';
import { canCallService } from '../search/service/searchCalls.ts';
import { getSavedSearchUses, resetSavedSearchAccessCount } from '../usage/savedSearchUse.ts';
import type { PrimingRun } from './primingRun.ts';
import { isFresh, isWanted, setTraversalTime } from './primingTimes.ts';
import { divide, effortsOf, type Tell } from './progress.ts';
import { RecordReader } from './recordReader.ts';

const { DETAIL_VIEW, FETCH_LIMIT, LIST_VIEW } = Constants;

/** The search that the type's list opens with. Undefined where the search service cannot run one. */
function findDefaultSearch(run: PrimingRun, name: string): Promise<string | undefined> {
  return run.step(async () => {
    try {
      if (!canCallService() || !(await searchService.current.finds(getRealTypeOfResource(name)))) return undefined;
      const searches = await ElasticDataProvider.getInstance().getListOfSavedSearches(name);
      return searches.find((search) => search.default)?.id;
    } catch (error) {
      run.logger.warn(`${name} is primed without its saved searches: `, error);
      return undefined;
    }
  });
}

async function readDefaultSearch(run: PrimingRun, reader: RecordReader, name: string, id: string): Promise<Row[]> {
  const request = [name, id, FETCH_LIMIT] as const;
  const askGraphQL = () =>
    GQLDataProvider.getInstance().getSavedSearchResultRemoteWithDetailShapeForTraversal(...request);
  const whole = useGQL() ? await run.step(askGraphQL) : undefined;
  if (whole) return whole.rows;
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
      // After a failure too: a search that the company has withdrawn would fail every run.
      if (!run.isOver()) resetSavedSearchAccessCount(resourceName, savedSearchQueryId);
    }
  });
}

/** Reads the lists of values that the cards of the entities show, for those that are due. Without them, cards show codes. */
export async function primeCardTexts(
  run: PrimingRun,
  entities: readonly TraversalEntity[],
  isForced: boolean,
): Promise<void> {
  for (const entity of entities.filter(({ name }) => isForced || !isFresh(name))) {
    await run.attempt(`The lists of values for cards of ${entity.name} could not be read: `, async () =>
      (await RecordReader.of(run, entity)).readListsOfValues(LIST_VIEW),
    );
  }
}

/**
 * Reads an entity's records with what belongs to them. Unless it is forced, only the saved searches that are due.
 */
export async function primeEntity(
  run: PrimingRun,
  entity: TraversalEntity,
  isForced: boolean,
  tell: Tell,
): Promise<void> {
  const { name } = entity;
  const [tellSearch, tellRecords, tellPickerList, tellRelated, tellLists] = divide(tell, effortsOf(entity));
  const reader = await RecordReader.of(run, entity);
  const usual = await findDefaultSearch(run, name);
  tellSearch?.(1);
  const isDue = isForced || usual === undefined || !isFresh(name);
  const rows: Row[] = [];
  if (usual === undefined) {
    rows.push(...(await reader.readList(tellRecords)));
  } else {
    if (isDue) rows.push(...(await readDefaultSearch(run, reader, name, usual)));
    for (const { resource, id, time, count } of getSavedSearchUses()) {
      if (resource !== name || id === usual || !(isForced || isWanted(time, count))) continue;
      rows.push(...(await readUsedSearch(run, name, id)));
    }
    tellRecords?.(1);
    if (isDue && entity.prepareForPicker) await reader.readList(tellPickerList);
  }
  await reader.readRelated(rows, tellRelated);
  // Also without records: the user may create the first one in a dead spot.
  if (isDue || rows.length > 0) await reader.readListsOfValues(DETAIL_VIEW, tellLists);
  run.throwIfOver();
  if (isDue) setTraversalTime(name);
}

/** Reads single records whole, with what belongs to them. A failure is only logged. */
export async function primeRecords(
  run: PrimingRun,
  entities: readonly TraversalEntity[],
  records: readonly { readonly objectType: string; readonly primaryKey: string }[],
): Promise<void> {
  for (const entity of entities) {
    // Servers write "callreports" too.
    const own = records.filter(({ objectType }) => objectType.toLowerCase() === entity.name.toLowerCase());
    if (own.length === 0) continue;
    await run.attempt('Error in individual record traversal _fetchCanonicalShapeForSavedSearch', async () => {
      const reader = await RecordReader.of(run, entity);
      await reader.readRelated(await reader.readDetails(own.map(({ primaryKey }) => primaryKey)));
    });
  }
}
