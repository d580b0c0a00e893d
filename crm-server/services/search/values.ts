import { toCompanyCurrency } from 'definition';
import { isJsonObject, type Json, type JsonObject, Refusal } from '../../route.ts';
import type { FieldKind, FieldSeed } from './entitySeed.ts';

export const objectsOf = (list: Json | undefined): readonly JsonObject[] =>
  Array.isArray(list) ? list.filter(isJsonObject) : [];

const relativeTime = /^now(?:\/([dM]))?(?:([+-]\d+)([dM]))?$/;

/** Returns the moment of a date, of a time, or of a text such as "now/M-1M", the beginning of the previous month. */
export function toMoment(text: string, now = new Date()): number {
  const match = relativeTime.exec(text);
  if (!match) return Date.parse(/^\d{4}-\d\d-\d\d$/.test(text) ? `${text}T00:00` : text);
  const [, start, count = '0', unit] = match;
  const date = new Date(now);
  if (start) date.setHours(0, 0, 0, 0);
  if (start === 'M') date.setDate(1);
  if (unit === 'M') {
    const month = date.getMonth() + Number(count);
    const lastDay = new Date(date.getFullYear(), month + 1, 0).getDate();
    date.setMonth(month, Math.min(date.getDate(), lastDay));
  } else {
    date.setDate(date.getDate() + Number(count));
  }
  return date.getTime();
}

/** Converts a value so that it can be compared with others of its kind. */
export function toComparable(value: Json | undefined, kind: FieldKind): string | number {
  const text = String(value).toLowerCase();
  if (kind === 'String') return text;
  if (kind === 'Boolean') return Number(text === 'true' || text === 'y');
  return kind === 'Date' || kind === 'DateTime' ? toMoment(String(value)) : Number(value);
}

/** Amounts that are always in the company's currency, even if the record has another one. */
const companyAmounts: ReadonlySet<string> = new Set(['SumOfOpenOpportunitiesRevenue']);

/** Converts amounts of money to the company's currency, so that they can be compared and added up. */
export function toNumber(value: Json, { kind, name }: Pick<FieldSeed, 'kind' | 'name'>, record: JsonObject): number {
  const isConverted = kind === 'Currency' && !companyAmounts.has(name);
  return isConverted ? toCompanyCurrency(value, record.CurrencyCode) : Number(value);
}

const earthRadii = new Map([
  ['km', 6371],
  ['mi', 3959],
]);

/**
 * Returns a function that measures how far a place is from the point in the request. Records contain places as
 * "latitude,longitude".
 */
export function distanceFrom({ latitude, longitude, distanceUnit = 'km' }: JsonObject): (place: Json) => number {
  const radius = earthRadii.get(String(distanceUnit));
  if (!radius || typeof latitude !== 'number' || typeof longitude !== 'number') {
    throw new Refusal(400, 'A distance needs a latitude, a longitude, and "km" or "mi"');
  }
  const radians = (degrees: number) => (degrees * Math.PI) / 180;
  const haversine = (degrees: number) => Math.sin(radians(degrees) / 2) ** 2;
  return (place) => {
    const [north = Number.NaN, east = Number.NaN] = String(place).split(',').map(Number);
    const narrowing = Math.cos(radians(latitude)) * Math.cos(radians(north));
    return 2 * radius * Math.asin(Math.sqrt(haversine(north - latitude) + narrowing * haversine(east - longitude)));
  };
}
