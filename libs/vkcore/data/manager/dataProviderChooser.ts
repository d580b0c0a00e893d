import { Constants } from '../../constants/index.ts';
import { LocalDataProvider } from '../local/localDataProvider.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';

const providers = {
  [Constants.DATA_FETCH_SOURCE_LOCAL]: LocalDataProvider,
  [Constants.DATA_FETCH_SOURCE_REMOTE]: RemoteDataProvider,
} as const;

/** Where records are read: on the device or from the server. */
export type DataSource = keyof typeof providers;

const isDataSource = (source: string): source is DataSource => Object.hasOwn(providers, source);

export const DataProviderChooser = {
  /** A new one. Undefined for another source. */
  getDataProvider: (source: string): LocalDataProvider | RemoteDataProvider | undefined =>
    isDataSource(source) ? new providers[source]() : undefined,
};
