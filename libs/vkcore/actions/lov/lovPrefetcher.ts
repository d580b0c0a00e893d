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

/** Paths of the fields whose lists are fetched. `prefix` is the child collection that the shape is of. */
function getPaths(shape: ShapedTypeDefinition, prefix: string, isPriming: boolean): readonly string[] {
  const names = getPrefetchedFields(shape, RESTVersionProvider.getInstance().getRESTFwkVersion(), isPriming);
  return prefix ? names.map((name) => `${prefix}.${name}`) : names;
}

function fireFetchLovAction(request: LovRequest, path: string, row: Row | undefined): void {
  void store.dispatch(fetchLov({ isAhead: true, ...request }, path, row));
}

function fetchLovDataForShape(shape: ShapedTypeDefinition, request: LovRequest, prefix = ''): void {
  for (const path of getPaths(shape, prefix, false)) fireFetchLovAction(request, path, request.row);
}

interface PrimingRequest extends Pick<LovRequest, 'objectName'> {
  /** Decides when the list at an address is fetched, and whether. Its failure ends the walk. */
  readonly inTurn?: (url: string | undefined, fetch: () => Promise<void>) => Promise<void>;
  /** Called with how much of the walk is done, from 0 to 1. */
  readonly tell?: ((done: number) => void) | undefined;
}

/** The most values of a field for each of which the list of a field that depends on it is fetched. */
const mostParentValues = 10;

const orPassOver = <T>(work: () => Promise<T>) => orElse('Error fetching lov for traversal: ', undefined, work);

const fetchUnlessFresh = (readKept: () => Promise<LOVDescrip | undefined>, fetch: () => Promise<unknown>) =>
  orPassOver(async () => {
    const kept = await readKept();
    if (!kept || !isFresh(kept.getTimestamp(), store.getState())) await fetch();
  });

/** One list after the other. One that fails is passed over, as is one that a screen has just fetched. */
async function fetchLovDataForShapeForTraversal(
  shape: ShapedTypeDefinition,
  { objectName, inTurn = (_url, fetch) => fetch(), tell }: PrimingRequest,
  prefix = '',
): Promise<void> {
  const provider = LOVDataProvider.getInstance();
  const paths = getPaths(shape, prefix, true);
  for (const [place, path] of paths.entries()) {
    const url = await orPassOver(() => provider.getLovUrl(objectName, path));
    const readKept = () => provider.getLov(objectName, path);
    await inTurn(url, () => fetchUnlessFresh(readKept, () => provider.getLovFromRemote(objectName, path)));
    tell?.((place + 1) / paths.length);
  }
  const dependents = getDependentFields(shape, RESTVersionProvider.getInstance().getRESTFwkVersion());
  for (const [name, parent] of dependents) {
    const [path, parentPath] = [name, parent].map((each) => (prefix ? `${prefix}.${each}` : each));
    for (const url of await findDependentUrls(objectName, path, parentPath)) {
      const readKept = () => provider.getLovByUrl(url);
      await inTurn(url, () => fetchUnlessFresh(readKept, () => provider.getLovByUrlFromRemote(url)));
    }
  }
}

/**
 * Where the list of a field is for each value of the one that it depends on, as the device has that one's list. None when
 * these are too many: the device then only gets the lists that the user opens.
 */
async function findDependentUrls(objectName: string, path = '', parentPath = ''): Promise<readonly string[]> {
  return orElse('The lists that depend on a field could not be found: ', [], async () => {
    const provider = LOVDataProvider.getInstance();
    const kept = await provider.getLov(objectName, parentPath);
    const items = (await provider.transformLovData(objectName, parentPath, kept?.getData())) ?? [];
    if (items.length > mostParentValues) return [];
    const source = await provider.getLovSourceAttribute(objectName, parentPath);
    const urls = items.map(({ LookupCode }) =>
      provider.getChildUrlFromParentLovData(objectName, path, items, source, LookupCode, parentPath),
    );
    return (await Promise.all(urls)).filter((url) => url !== undefined);
  });
}

/** The shape of a view and those of its child collections, each with the collection's name. */
async function getShapes(
  resource: string,
  viewType: string,
): Promise<readonly (readonly [ShapedTypeDefinition, string?])[]> {
  const shape = (await MetadataProvider.getInstance()).findShape(resource, viewType);
  return shape ? [[shape], ...[...shape.children.values()].map((child) => [child, child.id] as const)] : [];
}

/** Fetches the lists that the fields of a view are chosen from. */
export const LovPrefetcher = {
  /** For a screen that opens the view. Nobody waits for the lists, and it never fails. */
  async fetchLovDataForShapeType(resource: string, viewType: string, request: LovRequest): Promise<void> {
    const logger = VKCoreLogger.getLogger();
    try {
      for (const [shape, childName] of await getShapes(resource, viewType)) {
        fetchLovDataForShape(shape, { ...request, childName }, childName);
      }
    } catch (error) {
      logger.error(`The lists of values for ${resource} could not be fetched: `, error);
    }
  },

  /** For times without a server: the device keeps the lists. */
  async fetchLovDataForShapeTypeForTraversal(
    resource: string,
    viewType: string,
    request: PrimingRequest,
  ): Promise<void> {
    const shapes = await getShapes(resource, viewType);
    for (const [place, [shape, childName]] of shapes.entries()) {
      const tell = (done: number) => request.tell?.((place + done) / shapes.length);
      await fetchLovDataForShapeForTraversal(shape, { ...request, tell }, childName);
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

  /** Where the next page of a record's related list begins. */
  getRelatedOffset: (key: string, relatedKey: string, getState: () => State): number =>
    getNextPage(getState().detail[key]?.related?.[relatedKey]?.data, Constants.FETCH_LIMIT).offset,
};
