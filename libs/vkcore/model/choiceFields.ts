import type { Attribute } from './attribute.ts';

const has = (name: string, ending: string) => name.toLowerCase().endsWith(ending);

/** Whether a custom field holds the key of a record that users choose: "Partner_Id_c" beside "Partner_c". */
export function isDCLCustomField({ name, isLov }: Pick<Attribute, 'name' | 'isLov'>): boolean {
  return isLov && has(name, '_id_c');
}

/** Whether it says how a record counts in forecasts. Screens need that list whatever it depends on. */
export function isVNYForecastType({ name, isLov }: Pick<Attribute, 'name' | 'isLov'>): boolean {
  return isLov && (has(name, 'forecasttype') || has(name, 'forecasttypecode'));
}
