import { createTaskQueue } from 'platform';
import { RESTVersionProvider } from '../../connection/restVersionProvider.ts';
import { Constants } from '../../constants/index.ts';
import { LOVDataProvider } from '../../data/lov/lovDataProvider.ts';
import {
  getDependentFields,
  getPrefetchedFields,
  isDCLCustomAttribute,
  isLovUrlTopLevelResource,
} from '../../data/lov/prefetchedFields.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { orElse } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { LOVDescrip } from '../../offline/descriptors/lovDescrip.ts';
import type { State } from '../../state/rootReducer.ts';
import { store } from '../../state/store.ts';
import { getNextPage } from '../requests/nextOffset.ts';
import { getNextFetchObjectsSeq, getNextLovObjectsSeq } from '../requests/requestNumbers.ts';
import {
  getDynamicParams,
  getOrderBy,
  getQueryNames,
  getRelatedQueryNames,
  updateRequestWithSearchParams,
} from '../requests/selectedQueries.ts';
import { fetchLov, isFresh } from './fetchLov.ts';
import type { LovRequest } from './lovActions.ts';

/** Returns the paths of the fields whose lists are prefetched. `prefix` is the name of the shape's child collection. */
function getPaths(shape: ShapedTypeDefinition, prefix: string, isPriming: boolean): readonly string[] {
  const names = getPrefetchedFields(shape, RESTVersionProvider.getInstance().getRESTFwkVersion(), isPriming);
  return prefix ? names.map((name) => `${prefix}.${name}`) : names;
}

function fireFetchLovAction(request: LovRequest, path: string, row: Row | undefined): void {
  void store.dispatch(fetchLov({ isPrefetched: true, ...request }, path, row));
}

function fetchLovDataForShape(shape: ShapedTypeDefinition, request: LovRequest, prefix = ''): void {
  for (const path of getPaths(shape, prefix, false)) fireFetchLovAction(request, path, request.row);
}

/** Request to prime the device: to store the lists on it for offline use. */
interface PrimingRequest extends Pick<LovRequest, 'objectName'> {
  /**
   * Decides whether and when to fetch the list at a URL. If it rejects, the whole run stops. By default, lists are
   * fetched one by one.
   */
  readonly enqueue?: (url: string | undefined, fetch: () => Promise<void>) => Promise<void>;
}

/** If a field has more values than this, the lists that depend on it aren't prefetched. */
const maxParentValues = 10;

const fetchOneByOne = (): NonNullable<PrimingRequest['enqueue']> => {
  const enqueue = createTaskQueue();
  return (_url, fetch) => enqueue(fetch);
};

const skipOnError = <T>(work: () => Promise<T>) => orElse('Error fetching lov for traversal: ', undefined, work);

const fetchUnlessFresh = (readStored: () => Promise<LOVDescrip | undefined>, fetch: () => Promise<unknown>) =>
  skipOnError(async () => {
    const storedList = await readStored();
    if (!storedList || !isFresh(storedList.getTimestamp(), store.getState())) await fetch();
  });

/** Fetches the lists of a shape. Skips lists that fail or that are still fresh. */
async function fetchLovDataForShapeForTraversal(
  shape: ShapedTypeDefinition,
  { objectName, enqueue = fetchOneByOne() }: PrimingRequest,
  prefix = '',
): Promise<void> {
  const provider = LOVDataProvider.getInstance();
  const fetchListOf = async (path: string) => {
    const url = await skipOnError(() => provider.getLovUrl(objectName, path));
    const readStored = () => provider.getLov(objectName, path);
    await enqueue(url, () => fetchUnlessFresh(readStored, () => provider.getLovFromRemote(objectName, path)));
  };
  await Promise.all(getPaths(shape, prefix, true).map(fetchListOf));
  const dependents = getDependentFields(shape, RESTVersionProvider.getInstance().getRESTFwkVersion());
  for (const [name, parent] of dependents) {
    const [path, parentPath] = [name, parent].map((each) => (prefix ? `${prefix}.${each}` : each));
    const fetchListAt = (url: string) =>
      enqueue(url, () =>
        fetchUnlessFresh(
          () => provider.getLovByUrl(url),
          () => provider.getLovByUrlFromRemote(url),
        ),
      );
    await Promise.all((await findDependentUrls(objectName, path, parentPath)).map(fetchListAt));
  }
}

/**
 * Returns the URLs of a dependent list, one for each value in the stored list of its parent field. Empty if there are
 * too many values: the device then only stores the lists that the user opens.
 */
async function findDependentUrls(objectName: string, path = '', parentPath = ''): Promise<readonly string[]> {
  return orElse('Failed to find the lists that depend on a field: ', [], async () => {
    const provider = LOVDataProvider.getInstance();
    const storedList = await provider.getLov(objectName, parentPath);
    const items = (await provider.transformLovData(objectName, parentPath, storedList?.getData())) ?? [];
    if (items.length > maxParentValues) return [];
    const source = await provider.getLovSourceAttribute(objectName, parentPath);
    const urls = items.map(({ LookupCode }) =>
      provider.getChildUrlFromParentLovData(objectName, path, items, source, LookupCode, parentPath),
    );
    return (await Promise.all(urls)).filter((url) => url !== undefined);
  });
}

/** Returns the shape of a view, and the shapes of its child collections with their names. */
async function getShapes(
  resource: string,
  viewType: string,
): Promise<readonly (readonly [ShapedTypeDefinition, string?])[]> {
  const shape = (await MetadataProvider.getInstance()).findShape(resource, viewType);
  return shape ? [[shape], ...[...shape.children.values()].map((child) => [child, child.id] as const)] : [];
}

/** Fetches the lists of values for the fields of a view. */
export const LovPrefetcher = {
  /** Fetches the lists for a screen that opens the view. They load in the background. Never rejects. */
  async fetchLovDataForShapeType(resource: string, viewType: string, request: LovRequest): Promise<void> {
    const logger = VKCoreLogger.getLogger();
    try {
      for (const [shape, childName] of await getShapes(resource, viewType)) {
        fetchLovDataForShape(shape, { ...request, childName }, childName);
      }
    } catch (error) {
      logger.error(`Failed to fetch the lists of values for ${resource}: `, error);
    }
  },

  /** Fetches the lists that the device stores for offline use. */
  async fetchLovDataForShapeTypeForTraversal(
    resource: string,
    viewType: string,
    request: PrimingRequest,
  ): Promise<void> {
    for (const [shape, childName] of await getShapes(resource, viewType)) {
      await fetchLovDataForShapeForTraversal(shape, request, childName);
    }
  },

  fetchLovDataForShape,
  fetchLovDataForShapeForTraversal,
  isDCLCustomAttribute,
  isLovUrlTopLevelResource,
  fireFetchLovAction,
  getRequestHandler,

  getNextFetchObjectsSeq,
  getNextLovObjectsSeq,
  getQueryNames,
  updateRequestWithSearchParams,
  getOrderBy,
  getDynamicParams,
  getRelatedQueryNames,

  /** Returns the offset of the next page of related records. */
  getRelatedOffset: (key: string, relatedKey: string, getState: () => State): number =>
    getNextPage(getState().detail[key]?.related?.[relatedKey]?.data, Constants.FETCH_LIMIT).offset,
};
