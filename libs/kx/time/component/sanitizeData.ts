import { isPlainRecord } from '../../kernel/plainRecord.ts';

type DataRecord = Readonly<Record<string, unknown>>;

/** Rows and series hold a list of items. Anything else is one. */
const lists: ReadonlyMap<string, string> = new Map([
  ['series', 'items'],
  ['row', 'tasks'],
]);

const isRecord = (value: unknown): value is DataRecord => typeof value === 'object' && value !== null;

/** Tasks without a template inherit their fields from the application's own record. */
function copy(record: DataRecord): Record<string, unknown> {
  const fields: Record<string, unknown> = {};
  for (const key in record) fields[key] = record[key];
  return fields;
}

function withoutItemData(record: DataRecord): DataRecord {
  const { _itemData, ...others } = copy(record);
  return others;
}

/** What the application has supplied, with the id that it knows the task by. */
function getSupplied({ _itemData: supplied }: DataRecord): DataRecord {
  if (!isRecord(supplied)) return {};
  const { taskId, ...others } = copy(supplied);
  return taskId ? { ...others, id: taskId } : supplied;
}

function sanitizeItem(item: DataRecord): DataRecord {
  if (item._noTemplate) return getSupplied(item);
  return item._itemData ? withoutItemData(item) : item;
}

/** The data of a series, a row, a task or an item, as applications get them: without what the element keeps there for itself. */
export function sanitizeData(data: DataRecord, kind: string): DataRecord {
  const list = lists.get(kind);
  if (!list) return sanitizeItem(data);
  const items = data[list];
  if (!Array.isArray(items) || items.length === 0) return data;
  const first: unknown = items[0];
  const hasNoTemplate = isRecord(first) && !!first._noTemplate;
  const hasTemplate = isRecord(first) && !!first._itemData;
  const supplied = data._itemData;
  const base = hasNoTemplate && isPlainRecord(supplied) ? supplied : data;
  const sanitize = hasNoTemplate ? getSupplied : hasTemplate ? withoutItemData : (item: DataRecord) => item;
  return { ...copy(base), [list]: items.filter(isRecord).map(sanitize) };
}
