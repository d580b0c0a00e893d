import dayjs, { type ManipulateType } from 'dayjs';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { isObject } from '../../runtime/isObject.ts';
import { CoreDateFormatter } from '../../util/coreDateFormatter.ts';
import { FieldMapping } from './fieldMapping.ts';

/** Beginning of a day, month or year relative to the current one, such as "now/M-1M". */
const relativeDate = /^now\/([dMy])(?:([+-]\d+)([dMy]))?$/;

const formatter = new CoreDateFormatter({ isElastic: true });

/** Returns other values unchanged. `type` is that of the attribute which the value is compared with. */
function resolveDate(value: string, type: string | undefined): string {
  const [, start, count = '0', unit = 'd'] = relativeDate.exec(value) ?? [];
  if (!start || !(type === 'date' || type === 'datetime')) return value;
  const date = dayjs()
    .startOf(start as ManipulateType)
    .add(Number(count), unit as ManipulateType)
    .toDate();
  return type === 'date' ? formatter.formatDate(date) : formatter.formatDateTime(date);
}

/**
 * Replaces relative dates in the body of a search, such as those of saved searches. Otherwise, days and months would
 * begin in the server's time zone, not the user's. Stored responses are found by the original body, on later days too.
 */
export async function resolveRelativeDates(body: object, resource: string | undefined): Promise<object> {
  if (!resource || !JSON.stringify(body).includes('"now/')) return body;
  const [fields, provider] = await Promise.all([FieldMapping.of(resource), MetadataProvider.getInstance()]);
  const attributes = provider.findType(resource)?.attributes;
  const resolve = (value: unknown, field: unknown): unknown => {
    if (typeof value === 'string') {
      return resolveDate(value, attributes?.get(fields?.attributeOf(String(field)) ?? '')?.type.toLowerCase());
    }
    if (Array.isArray(value)) return value.map((each) => resolve(each, field));
    if (!isObject(value)) return value;
    return resolveAll(value, value.attribute ?? field);
  };
  const resolveAll = (values: object, field?: unknown) =>
    Object.fromEntries(Object.entries(values).map(([name, value]) => [name, resolve(value, field)]));
  return resolveAll(body);
}
