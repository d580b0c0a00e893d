import { Constants } from '../../constants/index.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged } from '../../log/attempts.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { RecordPage } from '../../model/recordPage.ts';
import { LocalDataProvider } from '../local/localDataProvider.ts';
import type { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { DataProviderChooser, type DataSource } from './dataProviderChooser.ts';
import { joinQueries } from './listConditions.ts';
import { deliverPage } from './pageDelivery.ts';
import { getShapedDefinition } from './shapeLookup.ts';

/** A page of records from the device, or from their type's own service. */
export interface PageFetch extends RecordPage {
  readonly resource: string;
  readonly viewType: string;
  readonly source: DataSource;
  /** For answers of the server that the device is not to keep. */
  readonly isNotKept?: boolean | undefined;
  /** The device has nothing past the first page when it never saw the wanted one. */
  readonly isNextPage?: boolean | undefined;
}

/** Opening one record counts as a use of it, seeing it in a list does not. */
export const countsAccess = (viewType: string): boolean => viewType !== Constants.LIST_VIEW;

export function chooseProvider(source: DataSource): LocalDataProvider | RemoteDataProvider {
  const provider = DataProviderChooser.getDataProvider(source);
  if (provider) return provider;
  throw new VKCoreError(VKCoreErrorCode.INVALID_REQUEST, `No records can be read from "${source}"`);
}

export function fetchPage(request: PageFetch): Promise<CollectionOfRows> {
  const { resource, viewType, source, isNotKept, isNextPage, ...wanted } = request;
  return logged('Error fetchObjects: ', async () => {
    const shape = await getShapedDefinition(resource, viewType);
    const page = { ...wanted, shape };
    const keep = async (answer: CollectionOfRows) => {
      if (!isNotKept) await new LocalDataProvider().storePage(page, answer);
    };
    const { queryNames, queryValues, dynamicParams } = page;
    const conditions = joinQueries(shape, queryNames, queryValues, dynamicParams);
    return deliverPage({
      read: () => chooseProvider(source).getPage(page, { countsAccess: countsAccess(viewType), isNextPage }),
      storage: source === Constants.DATA_FETCH_SOURCE_REMOTE ? { keep } : undefined,
      list: viewType === Constants.LIST_VIEW ? { shape, conditions } : undefined,
    });
  });
}
