import type { DataProvider } from '../../providers/contract.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import type { KeySet } from '../../providers/keys/keySet.ts';
import type { DataConfigs, FetchedRows, HandlerEvent } from './contract.ts';
import { LiveRows } from './liveRows.ts';
import { toFetchedRows } from './rowLevels.ts';
import { RowReader } from './rowReader.ts';

/** Fetches the rows of a widget's data options, and notifies the widget when they change. */
export class PlxDataProviderHandler {
  readonly #configs: DataConfigs;
  readonly #emit: (event: HandlerEvent) => void;
  readonly #waitForBindings: () => Promise<void>;
  readonly #clientId = Symbol('visualisation');
  readonly #liveRows = new Map<string, LiveRows>();

  constructor(configs: DataConfigs, emit: (event: HandlerEvent) => void, waitForBindings: () => Promise<void>) {
    this.#configs = configs;
    this.#emit = emit;
    this.#waitForBindings = waitForBindings;
  }

  readonly isDataProvider = DataProviderFeatureChecker.isDataProvider;
  readonly isTreeDataProvider = DataProviderFeatureChecker.isTreeDataProvider;

  /** With `useCache`, the rows are fetched only once, and then kept up to date. */
  async fetchAllData(provider: DataProvider, dataProperty: string, useCache: boolean): Promise<FetchedRows> {
    const reader = new RowReader(provider, this.#configs[dataProperty], this.#clientId);
    if (!useCache) return toFetchedRows(await reader.readLevel(), reader.isTree);
    let liveRows = this.#liveRows.get(dataProperty);
    if (liveRows?.provider !== provider) {
      liveRows?.release();
      liveRows = new LiveRows(provider, reader, {
        dataProperty,
        notify: this.#emit,
        waitForBindings: this.#waitForBindings,
      });
      this.#liveRows.set(dataProperty, liveRows);
    }
    return liveRows.read();
  }

  /** Fetches the children of a row that the user expanded. */
  async fetchChildrenData(
    dataProperty: string,
    provider: DataProvider,
    parentKey: unknown,
    expandedKeySet: KeySet,
  ): Promise<FetchedRows> {
    const liveRows = this.#liveRows.get(dataProperty);
    if (liveRows?.provider === provider) return liveRows.readChildren(parentKey, expandedKeySet);
    const reader = new RowReader(provider, this.#configs[dataProperty], this.#clientId);
    return toFetchedRows((await reader.readChildren(parentKey, 0, expandedKeySet)) ?? [], true);
  }

  /** Drops the rows of one option, or of all, and stops keeping them up to date. */
  release(dataProperty?: string): void {
    for (const [name, liveRows] of this.#liveRows) {
      if (dataProperty !== undefined && name !== dataProperty) continue;
      liveRows.release();
      this.#liveRows.delete(name);
    }
  }
}
