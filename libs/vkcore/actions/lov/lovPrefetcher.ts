import { RESTVersionProvider } from '../../connection/restVersionProvider.ts';
import { Constants } from '../../constants/index.ts';
import { LOVDataProvider } from '../../data/lov/lovDataProvider.ts';
import {
  getPrefetchedFields,
  isDCLCustomAttribute,
  isLovUrlTopLevelResource,
} from '../../data/lov/prefetchedFields.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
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
  /** Decides when the list of a field is fetched, and whether. Its failure ends the walk. */
  readonly inTurn?: (path: string, fetch: () => Promise<void>) => Promise<void>;
  /** Hears how much of the walk is done, from 0 to 1. */
  readonly tell?: ((done: number) => void) | undefined;
}

/** One list after the other. One that fails is passed over, as is one that a screen has just fetched. */
async function fetchLovDataForShapeForTraversal(
  shape: ShapedTypeDefinition,
  { objectName, inTurn = (_path, fetch) => fetch(), tell }: PrimingRequest,
  prefix = '',
): Promise<void> {
  const paths = getPaths(shape, prefix, true);
  for (const [place, path] of paths.entries()) {
    await inTurn(path, async () => {
      try {
        const provider = LOVDataProvider.getInstance();
        const kept = await provider.getLov(objectName, path);
        if (!kept || !isFresh(kept.getTimestamp(), store.getState())) await provider.getLovFromRemote(objectName, path);
      } catch (error) {
        VKCoreLogger.getLogger().error('Error fetching lov for traversal: ', error);
      }
    });
    tell?.((place + 1) / paths.length);
  }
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
