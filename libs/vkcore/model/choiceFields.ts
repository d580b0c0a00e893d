import type { Attribute } from './attribute.ts';

const endsWith = (name: string, ending: string) => name.toLowerCase().endsWith(ending);

/** Whether a custom field contains the key of a record that users choose, like "Partner_Id_c" for "Partner_c". */
export function isDCLCustomField({ name, isLov }: Pick<Attribute, 'name' | 'isLov'>): boolean {
  return isLov && endsWith(name, '_id_c');
}

/**
 * Whether the attribute decides how a record counts in forecasts. Its whole list of values is always fetched, even if
 * it depends on another attribute.
 */
export function isVNYForecastType({ name, isLov }: Pick<Attribute, 'name' | 'isLov'>): boolean {
  return isLov && (endsWith(name, 'forecasttype') || endsWith(name, 'forecasttypecode'));
}
