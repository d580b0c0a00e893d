import { Row, type RowExport } from '../model/row.ts';
import { isObject } from '../runtime/isObject.ts';
import { MetadataProvider } from './metadataProvider.ts';

const isRowExport = (value: unknown): value is RowExport =>
  isObject(value) && typeof value.shapedTypeDefinition === 'string' && isObject(value.currentValues);

/** Makes a row of what `Row.export` gave. Undefined for anything else, and for a type that the definition lacks by now. */
export async function importRow(exported: unknown): Promise<Row | undefined> {
  if (!isRowExport(exported)) return undefined;
  const shape = await (await MetadataProvider.getInstance()).getShapeType(exported.shapedTypeDefinition);
  if (!shape) return undefined;
  const row = new Row(shape, exported.currentValues, exported.newRow);
  row.setSnapshots([...(exported.snapshots ?? [])]);
  return row;
}
