import { Row, type RowExport } from '../model/row.ts';
import { isObject } from '../runtime/isObject.ts';
import { isChildCollection, type RecordValues } from '../util/values.ts';
import { MetadataProvider } from './metadataProvider.ts';

const isRowExport = (value: unknown): value is RowExport =>
  isObject(value) && typeof value.shapedTypeDefinition === 'string' && isObject(value.currentValues);

/**
 * Changes are detected by the identity of objects, which is lost when an export is stored as text. This makes equal
 * objects identical again.
 */
function shareEqualObjects(states: readonly RecordValues[], objectsByText: Map<string, unknown>): void {
  const share = (values: RecordValues) => {
    for (const [name, value] of Object.entries(values)) {
      if (isChildCollection(value)) value.items.forEach(share);
      else if (typeof value === 'object' && value !== null) {
        const text = JSON.stringify(value);
        if (!objectsByText.has(text)) objectsByText.set(text, value);
        values[name] = objectsByText.get(text);
      }
    }
  };
  states.forEach(share);
}

/**
 * Creates a row from the result of `Row.export`. Undefined for other values, and for types that the definition no
 * longer has. Pass the same `objectsByText` for rows that exchange values, such as those of a form and its child form.
 */
export async function importRow(
  exported: unknown,
  objectsByText = new Map<string, unknown>(),
): Promise<Row | undefined> {
  if (!isRowExport(exported)) return undefined;
  const shape = await (await MetadataProvider.getInstance()).getShapeType(exported.shapedTypeDefinition);
  if (!shape) return undefined;
  const snapshots = [...(exported.snapshots ?? [])];
  const base = exported.base ?? [];
  shareEqualObjects([exported.currentValues, ...snapshots, ...base], objectsByText);
  const row = new Row(shape, exported.currentValues);
  // Must be set after the constructor, which would otherwise add defaults that the user has removed.
  row.setIsNewRow(exported.newRow);
  row.setIsFavorite(exported.favorite ?? row.isFavorite());
  row.setSnapshots(snapshots);
  row.baseEtag = exported.baseEtag ?? null;
  row.isUnanswered = base.length > 0;
  row.base = base;
  return row;
}
