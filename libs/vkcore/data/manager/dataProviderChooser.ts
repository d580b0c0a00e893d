import { Constants } from '../../constants/index.ts';
import { LocalDataProvider } from '../local/localDataProvider.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';

const providers = {
  [Constants.DATA_FETCH_SOURCE_LOCAL]: LocalDataProvider,
  [Constants.DATA_FETCH_SOURCE_REMOTE]: RemoteDataProvider,
} as const;

/** Source of records: the device or the server. */
export type DataSource = keyof typeof providers;

const isDataSource = (source: string): source is DataSource => Object.hasOwn(providers, source);

export const DataProviderChooser = {
  /** Creates a provider. Undefined for an unknown source. */
  getDataProvider: (source: string): LocalDataProvider | RemoteDataProvider | undefined =>
    isDataSource(source) ? new providers[source]() : undefined,
};
