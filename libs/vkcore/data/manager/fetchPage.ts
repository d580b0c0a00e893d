import { Constants } from '../../constants/index.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged } from '../../log/attempts.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import type { RecordPage } from '../../model/recordPage.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import type { QueryValues } from '../../util/values.ts';
import { LocalDataProvider } from '../local/localDataProvider.ts';
import { getSortOrder } from '../remote/pageUrl.ts';
import type { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { DataProviderChooser, type DataSource } from './dataProviderChooser.ts';
import { deliverPage } from './pageDelivery.ts';
import { describeList } from './requestedList.ts';
import { addChoiceLink } from './selfLinks.ts';
import { getShapedDefinition } from './shapeLookup.ts';

/** A request for a page of records, from the device or from the business objects. */
export interface PageFetch extends RecordPage {
  readonly resource: string;
  readonly viewType: string;
  readonly source: DataSource;
  /** True if the device must not store the server's answer. */
  readonly isNotStored?: boolean | undefined;
  /** True for a further page. The device then returns nothing if it never stored that page. */
  readonly isNextPage?: boolean | undefined;
}

/** The arguments of `DataManager.fetchObjects` that describe a page. */
export type PageProperties = [
  resource: string,
  viewType: string,
  queryNames: readonly string[] | undefined,
  queryValues: QueryValues | undefined,
  orderBy: string | undefined,
  offset: number | undefined,
  limit: number | undefined,
];

/** All arguments of `DataManager.fetchObjects`. */
export type FetchArguments = [
  ...page: PageProperties,
  source: DataSource,
  dynamicParams?: readonly QueryParam[] | undefined,
  sort?: readonly DynamicSort[] | undefined,
  isNotStored?: boolean | undefined,
  isNextPage?: boolean | undefined,
];

/** Converts the arguments of `DataManager.fetchObjects` to a request. */
export function toPageFetch(...args: FetchArguments): PageFetch {
  const [resource, viewType, queryNames, queryValues, orderBy, offset, limit, source, ...others] = args;
  const [dynamicParams, sort, isNotStored, isNextPage] = others;
  const page = { queryNames, queryValues, orderBy, offset, limit, dynamicParams, sort };
  return { ...page, resource, viewType, source, isNotStored, isNextPage };
}

/** Whether reading records for a view counts as using them. Opening a record does, seeing it in a list doesn't. */
export const countsAccess = (viewType: string): boolean => viewType !== Constants.LIST_VIEW;

function chooseProvider(source: DataSource): LocalDataProvider | RemoteDataProvider {
  const provider = DataProviderChooser.getDataProvider(source);
  if (provider) return provider;
  throw new VKCoreError(VKCoreErrorCode.INVALID_REQUEST, `No records can be read from "${source}"`);
}

export function fetchPage(request: PageFetch): Promise<CollectionOfRows> {
  const { resource, viewType, source, isNotStored, isNextPage, ...recordPage } = request;
  return logged('Error fetchObjects: ', async () => {
    const shape = await getShapedDefinition(resource, viewType);
    const page = { ...recordPage, shape };
    const keep = async (answer: CollectionOfRows) => {
      if (!isNotStored) await new LocalDataProvider().storePage(page, answer);
    };
    return deliverPage({
      read: () => chooseProvider(source).getPage(page, { countsAccess: countsAccess(viewType), isNextPage }),
      storage: source === Constants.DATA_FETCH_SOURCE_REMOTE ? { keep } : undefined,
      list: viewType === Constants.LIST_VIEW ? { ...describeList(page), sort: getSortOrder(page) } : undefined,
    });
  });
}

/** Reads a page of a dynamic choice list from the URL that the record provides. */
export function fetchChoicePage(request: PageFetch & { readonly url: string }): Promise<CollectionOfRows> {
  const { resource, viewType, source, url, queryNames, queryValues, offset, limit } = request;
  return logged('Error fetchObjects: ', async () => {
    const shape = await getShapedDefinition(resource, viewType);
    const page = { shape, queryNames, queryValues, offset, limit, endpoint: url, excludesChildren: true };
    const keep = (answer: CollectionOfRows) => {
      for (const row of answer.rows) addChoiceLink(shape.typeDefinition, row.currentValues);
      return new LocalDataProvider().storePage(page, answer);
    };
    return deliverPage({
      read: () => chooseProvider(source).getDCLObjects(shape, queryNames, queryValues, offset, limit, url),
      storage: source === Constants.DATA_FETCH_SOURCE_REMOTE ? { keep } : undefined,
    });
  });
}
