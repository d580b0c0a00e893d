import { Row, type RowExport } from '../model/row.ts';
import { isObject } from '../runtime/isObject.ts';
import { isChildCollection, type RecordValues } from '../util/values.ts';
import { MetadataProvider } from './metadataProvider.ts';

const isRowExport = (value: unknown): value is RowExport =>
  isObject(value) && typeof value.shapedTypeDefinition === 'string' && isObject(value.currentValues);

/** Changes are told by the identity of objects, which an export loses that was kept as text. */
function shareEqualObjects(states: readonly RecordValues[]): void {
  const known = new Map<string, unknown>();
  const share = (values: RecordValues) => {
    for (const [name, value] of Object.entries(values)) {
      if (isChildCollection(value)) value.items.forEach(share);
      else if (typeof value === 'object' && value !== null) {
        const text = JSON.stringify(value);
        if (!known.has(text)) known.set(text, value);
        values[name] = known.get(text);
      }
    }
  };
  states.forEach(share);
}

/** Makes a row of what `Row.export` gave. Undefined for anything else, and for a type that the definition lacks by now. */
export async function importRow(exported: unknown): Promise<Row | undefined> {
  if (!isRowExport(exported)) return undefined;
  const shape = await (await MetadataProvider.getInstance()).getShapeType(exported.shapedTypeDefinition);
  if (!shape) return undefined;
  const snapshots = [...(exported.snapshots ?? [])];
  shareEqualObjects([exported.currentValues, ...snapshots]);
  const row = new Row(shape, exported.currentValues);
  // Only now: it has had its defaults, and what the user took out of them stays out.
  row.setIsNewRow(exported.newRow);
  row.setIsFavorite(exported.favorite ?? row.isFavorite());
  row.setSnapshots(snapshots);
  row.baseEtag = exported.baseEtag ?? null;
  return row;
}
