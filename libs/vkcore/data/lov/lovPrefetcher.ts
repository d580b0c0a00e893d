import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { State } from '../../state/rootReducer.ts';
import { store } from '../../state/store.ts';
import { fetchLov } from '../actions/lov/fetchLov.ts';
import type { LovRequest } from '../actions/lov/lovActions.ts';
import { getNextOffset } from '../actions/requests/nextOffset.ts';
import { getNextFetchObjectsSeq, getNextLovObjectsSeq } from '../actions/requests/requestNumbers.ts';
import {
  getDynamicParams,
  getOrderBy,
  getQueryNames,
  getRelatedQueryNames,
  updateRequestWithSearchParams,
} from '../actions/requests/selectedQueries.ts';
import { LOVDataProvider } from './lovDataProvider.ts';
import { getPrefetchedFields, isDCLCustomAttribute, isLovUrlTopLevelResource } from './prefetchedFields.ts';

const getVersion = async () => (await getRequestHandler()).getRESTFwkVersion();

const toPath = (prefix: string, name: string) => (prefix ? `${prefix}.${name}` : name);

function fireFetchLovAction(request: LovRequest, path: string, row: Row | undefined): void {
  void store.dispatch(fetchLov(request, path, row));
}

/** `prefix` is the child collection that the shape is of. */
async function fetchLovDataForShape(shape: ShapedTypeDefinition, request: LovRequest, prefix = ''): Promise<void> {
  for (const name of getPrefetchedFields(shape, await getVersion(), false)) {
    fireFetchLovAction(request, toPath(prefix, name), request.row);
  }
}

/** One list after the other. One that fails is passed over. */
async function fetchLovDataForShapeForTraversal(
  shape: ShapedTypeDefinition,
  { objectName }: Pick<LovRequest, 'objectName'>,
  prefix = '',
): Promise<void> {
  for (const name of getPrefetchedFields(shape, await getVersion(), true)) {
    try {
      await LOVDataProvider.getInstance().getLovFromRemote(objectName, toPath(prefix, name));
    } catch (error) {
      VKCoreLogger.getLogger().error('Error fetching lov for traversal: ', error);
    }
  }
}

/** Runs on the shape of a view, and on those of its child collections after it. */
async function forShapes(
  resource: string,
  viewType: string,
  work: (shape: ShapedTypeDefinition, childName?: string) => Promise<void>,
): Promise<void> {
  const shape = (await MetadataProvider.getInstance()).findShape(resource, viewType);
  if (!shape) return;
  await work(shape);
  for (const child of shape.children.values()) await work(child, child.id);
}

/** Fetches the lists that the fields of a view are chosen from. */
export const LovPrefetcher = {
  /** For a screen that opens the view. Nobody waits for the lists, and it never fails. */
  async fetchLovDataForShapeType(resource: string, viewType: string, request: LovRequest): Promise<void> {
    const logger = VKCoreLogger.getLogger();
    try {
      await forShapes(resource, viewType, (shape, childName) =>
        fetchLovDataForShape(shape, childName === undefined ? request : { ...request, childName }, childName),
      );
    } catch (error) {
      logger.error(`The lists of values for ${resource} could not be fetched: `, error);
    }
  },

  /** For times without a server: the device keeps the lists. */
  fetchLovDataForShapeTypeForTraversal(
    resource: string,
    viewType: string,
    request: Pick<LovRequest, 'objectName'>,
  ): Promise<void> {
    return forShapes(resource, viewType, (shape, childName) =>
      fetchLovDataForShapeForTraversal(shape, request, childName),
    );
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
    getNextOffset(getState().detail[key]?.related?.[relatedKey]?.data, Constants.FETCH_LIMIT),
};
