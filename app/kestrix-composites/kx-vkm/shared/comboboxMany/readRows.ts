import type { DataProvider } from 'kxs/kxdataprovider';
import { isValues } from '../../../../templates/record.ts';

export interface Row {
  readonly key: unknown;
  readonly label: string;
}

/** All that a provider offers. Lists of values are short enough for that. */
export async function readRows(provider: DataProvider | null | undefined, itemText = 'label'): Promise<readonly Row[]> {
  if (!provider) return [];
  const { value } = await provider.fetchFirst({ size: -1 })[Symbol.asyncIterator]().next();
  return value.data.map((row, index) => ({
    key: value.metadata[index]?.key,
    label: isValues(row) ? String(row[itemText] ?? '') : '',
  }));
}
