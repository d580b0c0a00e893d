import type { FormField } from '../../../../layout/layoutField.ts';
import type { Values } from '../../../../templates/record.ts';

type Placed = Pick<FormField, 'name' | 'GeographyLevel'>;

/** A place that the user can choose for an address. `addressGeoRow` contains the places around it. */
export interface GeographyOption {
  readonly MappedLookupCode: unknown;
  readonly value: unknown;
  readonly addressGeoRow: Values;
  readonly label: string;
}

/** Level of countries. Labels omit the country, since the address already contains it. */
const countryLevel = 1;
const smallestPlaces = 6;

/** Returns the name of the surrounding place at this level, or of the place itself at its own level. */
const nameAtLevel = (place: Values, level: number): unknown => place[`GeographyLevel${level}Value`];

function describe(place: Values, level = 0): string {
  if (!place.GeographyValue) return '';
  const names: unknown[] = [place.GeographyValue];
  for (let around = level - 1; around > countryLevel; around--) names.push(nameAtLevel(place, around));
  return names.filter(Boolean).join(', ');
}

/** Returns the options for the field in which the user searches. */
export const getListOfOptions = (
  places: readonly Values[],
  { GeographyLevel }: Pick<Placed, 'GeographyLevel'>,
): readonly GeographyOption[] =>
  places.map((place) => ({
    MappedLookupCode: place.GeographyIdentifierId,
    value: place.GeographyValue,
    addressGeoRow: place,
    label: describe(place, GeographyLevel),
  }));

export const getFieldAtLevel = <Field extends Placed>(fields: readonly Field[], level: number): Field | undefined =>
  fields.find(({ GeographyLevel }) => GeographyLevel === level);

export const getGeographyLevelOfField = (fields: readonly Placed[], name: string): number | undefined =>
  fields.find((field) => field.name === name)?.GeographyLevel;

export interface PlaceChange<Field> {
  readonly field: Field;
  readonly value: unknown;
}

/**
 * Returns the changes that a new place causes in the rest of the address, in the order in which they must be reported.
 * Smaller places are cleared, since they belong to the old place. Larger places are replaced by those around the new
 * one.
 */
export function followPlace<Field extends Placed>(
  fields: readonly Field[],
  name: string,
  place: Values | undefined,
): readonly PlaceChange<Field>[] {
  const level = getGeographyLevelOfField(fields, name);
  if (level === undefined) return [];
  const changes: PlaceChange<Field>[] = [];
  for (let smaller = level + 1; smaller <= smallestPlaces; smaller++) {
    const field = getFieldAtLevel(fields, smaller);
    if (field) changes.push({ field, value: null });
  }
  for (let larger = level - 1; place && larger >= countryLevel; larger--) {
    const [field, value] = [getFieldAtLevel(fields, larger), nameAtLevel(place, larger)];
    if (field && value) changes.push({ field, value });
  }
  return changes;
}
