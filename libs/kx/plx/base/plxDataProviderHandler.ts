import type { DataProvider } from '../../providers/contract.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import type { KeySet } from '../../providers/keys/keySet.ts';
import type { DataConfigs, FetchedRows, HandlerEvent } from './contract.ts';
import { FollowedRows } from './followedRows.ts';
import { toFetchedRows } from './rowLevels.ts';
import { RowReader } from './rowReader.ts';

/** Fetches the rows of a widget's data options, and notifies the widget when they change. */
export class PlxDataProviderHandler {
  readonly #configs: DataConfigs;
  readonly #emit: (event: HandlerEvent) => void;
  readonly #settled: () => Promise<void>;
  readonly #clientId = Symbol('visualisation');
  readonly #followed = new Map<string, FollowedRows>();

  constructor(configs: DataConfigs, emit: (event: HandlerEvent) => void, settled: () => Promise<void>) {
    this.#configs = configs;
    this.#emit = emit;
    this.#settled = settled;
  }

  readonly isDataProvider = DataProviderFeatureChecker.isDataProvider;
  readonly isTreeDataProvider = DataProviderFeatureChecker.isTreeDataProvider;

  /** With `useCache`, the rows are fetched only once, and then kept up to date. */
  async fetchAllData(provider: DataProvider, dataProperty: string, useCache: boolean): Promise<FetchedRows> {
    const reader = new RowReader(provider, this.#configs[dataProperty], this.#clientId);
    if (!useCache) return toFetchedRows(await reader.readLevel(), reader.isTree);
    let followed = this.#followed.get(dataProperty);
    if (followed?.provider !== provider) {
      followed?.release();
      followed = new FollowedRows(provider, reader, { dataProperty, notify: this.#emit, settled: this.#settled });
      this.#followed.set(dataProperty, followed);
    }
    return followed.read();
  }

  /** Fetches the children of a row that the user expanded. */
  async fetchChildrenData(
    dataProperty: string,
    provider: DataProvider,
    parentKey: unknown,
    expandedKeySet: KeySet,
  ): Promise<FetchedRows> {
    const followed = this.#followed.get(dataProperty);
    if (followed?.provider === provider) return followed.readChildren(parentKey, expandedKeySet);
    const reader = new RowReader(provider, this.#configs[dataProperty], this.#clientId);
    return toFetchedRows((await reader.readChildren(parentKey, 0, expandedKeySet)) ?? [], true);
  }

  /** Drops the rows of one option, or of all, and stops keeping them up to date. */
  release(dataProperty?: string): void {
    for (const [name, followed] of this.#followed) {
      if (dataProperty !== undefined && name !== dataProperty) continue;
      followed.release();
      this.#followed.delete(name);
    }
  }
}
