import { Constants } from '../../constants/index.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { DataManagerFactory } from '../manager/dataManagerFactory.ts';
import type { DataBrokerRequest } from './dataBrokerRequest.ts';

/** Decides which service answers a request for records. */
export class DataBroker {
  static getInstance(): DataBroker {
    return Runtime.current.get(DataBroker);
  }

  async fetchObjects(request: DataBrokerRequest): Promise<CollectionOfRows> {
    return DataManagerFactory.getInstance()
      .createDataManager()
      .fetchObjects(
        request.resourceName ?? '',
        request.viewType,
        request.queryNames,
        request.queryValues,
        request.orderBy,
        request.offset,
        request.fetchLimit,
        request.isLocalRequest ? Constants.DATA_FETCH_SOURCE_LOCAL : Constants.DATA_FETCH_SOURCE_REMOTE,
      );
  }
}
