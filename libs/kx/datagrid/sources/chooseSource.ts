import { Logger } from '../../kernel/logger.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import { GridDataSource } from '../../providers/older/gridContract.ts';
import { isRecord } from '../../providers/values.ts';
import { DataProviderDataGridDataSource } from './flatSource.ts';
import type { DataGridProvider } from './gridProvider.ts';
import { DataGridProviderDataGridDataSource } from './gridProviderSource.ts';

const isGridProvider = (data: unknown): data is DataGridProvider =>
  isRecord(data) && typeof data.fetchByOffset === 'function' && !('fetchFirst' in data);

const isSource = (data: unknown): data is GridDataSource =>
  data instanceof GridDataSource || (isRecord(data) && typeof data.fetchCells === 'function');

export interface ChosenSource {
  readonly source: GridDataSource | undefined;
  /** Whether rows can be fetched where the user scrolls to. */
  readonly isRandom: boolean;
  destroy(): void;
}

/** The source behind whatever the page gives a grid. */
export function chooseSource(data: unknown, scrollPolicy: string | null): ChosenSource {
  if (isGridProvider(data)) {
    const source = new DataGridProviderDataGridDataSource(data);
    return { source, isRandom: true, destroy: () => source.destroy() };
  }
  if (DataProviderFeatureChecker.isDataProvider(data)) {
    const source = new DataProviderDataGridDataSource(data);
    const isRandom = source.fetchByOffset;
    if (!isRandom && scrollPolicy === 'scroll') {
      Logger.error(
        'kx.DataProvider does not support fetchByOffset and scrollPolicy is set to scroll. scrollPolicy will fall back to auto.',
      );
    }
    return { source, isRandom, destroy: () => source.destroy() };
  }
  return { source: isSource(data) ? data : undefined, isRandom: true, destroy: () => {} };
}
