/*
 * Wraps the data of a grid in a source that fits its kind, or takes it as it is if it's a source
 * already. The checks run from grid providers to data providers to sources, and the first match
 * wins. The caller gets the source together with a destroy function, which ends only what was
 * created here.
 */
import { Logger } from '../../kernel/logger.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import { GridDataSource } from '../../providers/gridContract.ts';
import { isRecord } from '../../providers/values.ts';
import { DataProviderDataGridDataSource } from './flatSource.ts';
import type { DataGridProvider } from './gridProvider.ts';
import { DataGridProviderDataGridDataSource } from './gridProviderSource.ts';

/**
 * A flat data provider may have fetchByOffset too, so fetchFirst tells the two apart.
 */
const isGridProvider = (data: unknown): data is DataGridProvider =>
  isRecord(data) && typeof data.fetchByOffset === 'function' && !('fetchFirst' in data);

const isSource = (data: unknown): data is GridDataSource =>
  data instanceof GridDataSource || (isRecord(data) && typeof data.fetchCells === 'function');

export interface ChosenSource {
  readonly source: GridDataSource | undefined;
  /** Whether rows can be fetched from any position. */
  readonly hasRandomAccess: boolean;
  destroy(): void;
}

/** Returns a source for the `data` of a grid. */
export function chooseSource(data: unknown): ChosenSource {
  if (isGridProvider(data)) {
    const source = new DataGridProviderDataGridDataSource(data);
    return { source, hasRandomAccess: true, destroy: () => source.destroy() };
  }
  if (DataProviderFeatureChecker.isDataProvider(data)) {
    const source = new DataProviderDataGridDataSource(data);
    return { source, hasRandomAccess: source.fetchByOffset, destroy: () => source.destroy() };
  }
  const source = isSource(data) ? data : undefined;
  if (data && !source)
    Logger.error('The data of a grid must be a data provider or a grid source. Other values are ignored.');
  // The given source stays alive, since it wasn't created here.
  return { source, hasRandomAccess: true, destroy: () => {} };
}
