import type { FormField } from '../../../../layout/layoutField.ts';
import { isEmpty, isValues, type Values } from '../../../../templates/record.ts';
import type { ValueChangeDetail } from '../field/index.ts';

type FieldWithLevel = Pick<FormField, 'name' | 'GeographyLevel'> & Partial<Pick<FormField, 'value'>>;

/** A place that the user can choose for an address. `addressGeoRow` contains the places around it. */
export interface GeographyOption {
  readonly MappedLookupCode: unknown;
  readonly value: unknown;
  readonly addressGeoRow: Values;
  readonly label: string;
}

/** Level of countries, the largest places. Labels omit the country, since the address already contains it. */
const countryLevel = 1;
const smallestPlaceLevel = 6;

/** Returns the name of the surrounding place at this level, or of the place itself at its own level. */
const nameAtLevel = (place: Values, level: number): unknown => place[`GeographyLevel${level}Value`];

function describePlace(place: Values, level = 0): string {
  if (!place.GeographyValue) return '';
  const names: unknown[] = [place.GeographyValue];
  for (let largerLevel = level - 1; largerLevel > countryLevel; largerLevel--)
    names.push(nameAtLevel(place, largerLevel));
  return names.filter(Boolean).join(', ');
}

/** Returns the options for a field in which the user searches for places. */
export const getListOfOptions = (
  places: readonly Values[],
  { GeographyLevel }: Pick<FieldWithLevel, 'GeographyLevel'>,
): readonly GeographyOption[] =>
  places.map((place) => ({
    MappedLookupCode: place.GeographyIdentifierId,
    value: place.GeographyValue,
    addressGeoRow: place,
    label: describePlace(place, GeographyLevel),
  }));

export const getFieldAtLevel = <Field extends FieldWithLevel>(
  fields: readonly Field[],
  level: number,
): Field | undefined => fields.find(({ GeographyLevel }) => GeographyLevel === level);

export const getGeographyLevelOfField = (fields: readonly FieldWithLevel[], name: string): number | undefined =>
  fields.find((field) => field.name === name)?.GeographyLevel;

type PlaceEntry = Pick<ValueChangeDetail, 'name' | 'rowValue' | 'previousValue' | 'isTyped'> & {
  readonly value?: unknown;
};

export interface PlaceChange<Field> {
  readonly field: Field;
  readonly value: unknown;
}

/** Whether the user has only corrected or completed the name of a place. */
function isSpellingOf(one: unknown, other: unknown): boolean {
  const [a, b] = [one, other].map((name) => String(name ?? '').toLowerCase()) as [string, string];
  if (!a || !b) return false;
  if (a.startsWith(b) || b.startsWith(a)) return true;
  // "Co. Kerry" and "Kerry" are the same.
  if (a.endsWith(` ${b}`) || b.endsWith(` ${a}`)) return true;
  const length = Math.max(a.length, b.length);
  let [start, end] = [0, 0];
  while (a[start] === b[start]) start++;
  while (start + end < Math.min(a.length, b.length) && a.at(-1 - end) === b.at(-1 - end)) end++;
  return length - start - end <= length / 5;
}

/**
 * Returns the changes to the other fields of an address when the user enters a place in one field. They must be
 * reported in this order. If the field contained another place before, smaller places and the postal code are cleared,
 * since they belong to that place. Larger places are replaced by those around the new place. `typedNames` contains the
 * fields that the user has filled in: their postal code stays, and so do larger places if the new one is only found
 * later, or if it's a typed name. A typed postal code only fills empty fields, since several places can share it.
 */
export function findPlaceChanges<Field extends FieldWithLevel>(
  fields: readonly Field[],
  { name, value: newValue, rowValue, previousValue, isTyped = false }: PlaceEntry,
  typedNames: ReadonlySet<string> = new Set(),
): readonly PlaceChange<Field>[] {
  const level = getGeographyLevelOfField(fields, name);
  if (level === undefined) return [];
  const place = isValues(rowValue) ? rowValue : undefined;
  const isSamePlace = isSpellingOf(newValue, previousValue);
  const hasMoved = !isEmpty(previousValue) && !isSamePlace;
  const changes: PlaceChange<Field>[] = [];
  for (let smaller = level + 1; hasMoved && smaller <= smallestPlaceLevel; smaller++) {
    const field = getFieldAtLevel(fields, smaller);
    if (field) changes.push({ field, value: null });
  }
  const postalCode = fields.find((field) => field.name.endsWith('PostalCode'));
  if (hasMoved && postalCode && postalCode.GeographyLevel === undefined && !typedNames.has(postalCode.name))
    changes.push({ field: postalCode, value: null });
  const isKept = (field: Field) =>
    isTyped && name.endsWith('PostalCode')
      ? !isEmpty(field.value?.peek())
      : typedNames.has(field.name) && (isSamePlace || (isTyped && isEmpty(previousValue)));
  for (let larger = level - 1; place && larger >= countryLevel; larger--) {
    const [field, value] = [getFieldAtLevel(fields, larger), nameAtLevel(place, larger)];
    if (field && value && !isKept(field)) changes.push({ field, value });
  }
  return changes;
}
