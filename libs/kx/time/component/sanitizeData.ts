import { isPlainRecord } from '../../kernel/plainRecord.ts';

type DataRecord = Readonly<Record<string, unknown>>;

/** Property with the items of a series or row. Other kinds of data are single items. */
const listProperties: ReadonlyMap<string, string> = new Map([
  ['series', 'items'],
  ['row', 'tasks'],
]);

const isRecord = (value: unknown): value is DataRecord => typeof value === 'object' && value !== null;

/** Copies inherited fields too: tasks without a template inherit theirs from the application's record. */
function copy(record: DataRecord): Record<string, unknown> {
  const fields: Record<string, unknown> = {};
  for (const key in record) fields[key] = record[key];
  return fields;
}

function withoutItemData(record: DataRecord): DataRecord {
  const { _itemData, ...others } = copy(record);
  return others;
}

/** Returns the record that the application supplied, with its `taskId` as the `id`. */
function getSupplied({ _itemData: supplied }: DataRecord): DataRecord {
  if (!isRecord(supplied)) return {};
  const { taskId, ...others } = copy(supplied);
  return taskId ? { ...others, id: taskId } : supplied;
}

function sanitizeItem(item: DataRecord): DataRecord {
  if (item._noTemplate) return getSupplied(item);
  return item._itemData ? withoutItemData(item) : item;
}

/** Removes the element's internal fields from a series, row, task or item before the application gets it. */
export function sanitizeData(data: DataRecord, kind: string): DataRecord {
  const listProperty = listProperties.get(kind);
  if (!listProperty) return sanitizeItem(data);
  const items = data[listProperty];
  if (!Array.isArray(items) || items.length === 0) return data;
  const first: unknown = items[0];
  const hasNoTemplate = isRecord(first) && !!first._noTemplate;
  const hasTemplate = isRecord(first) && !!first._itemData;
  const supplied = data._itemData;
  const base = hasNoTemplate && isPlainRecord(supplied) ? supplied : data;
  const sanitize = hasNoTemplate ? getSupplied : hasTemplate ? withoutItemData : (item: DataRecord) => item;
  return { ...copy(base), [listProperty]: items.filter(isRecord).map(sanitize) };
}
