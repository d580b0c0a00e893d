import type { model } from 'vkcore';
import type { MapMarker, MapPoint } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';
import { Constants } from '../../vocabulary/index.ts';
import { calculateDistanceBetweenTwoLatLongPoints, pinIdOf, readPoint } from './geo.ts';

/** Types that can appear on the map. */
export type NearbyType = (typeof Constants.AROUND_ME_RESOURCES)[number];

/**
 * A found record and its position. If the position were stored in the row, saving the row would send it to the server.
 */
export interface LocatedRecord {
  readonly objectName: NearbyType;
  readonly row: model.Row;
  readonly geoCoords: MapPoint;
  /** Distance from the center of the searched area, in miles. */
  readonly geoDistance: number;
}

/** Attributes that contain the position in the search service, by type. */
export const objectToGeoAttrMap: Readonly<Record<NearbyType, string>> = {
  accounts: Constants.GEOLOCATION_ATTRIBUTE_ACC_CONT,
  contacts: Constants.GEOLOCATION_ATTRIBUTE_ACC_CONT,
  leads: Constants.GEOLOCATION_ATTRIBUTE_LEAD,
  opportunities: Constants.GEOLOCATION_ATTRIBUTE_OPTY,
};

/** Leaves out records without a position. */
export function locate(rows: readonly model.Row[], objectName: NearbyType, center: MapPoint): LocatedRecord[] {
  const attribute = objectToGeoAttrMap[objectName];
  return rows.flatMap((row) => {
    const geoCoords = readPoint(row.elasticValues?.[attribute] ?? row.get(attribute));
    if (!geoCoords) return [];
    const geoDistance = calculateDistanceBetweenTwoLatLongPoints(center, geoCoords);
    return [{ objectName, row, geoCoords, geoDistance }];
  });
}

/** Sorts by distance, then by type, then by title. */
export function sortList<Found extends Pick<LocatedRecord, 'objectName' | 'geoDistance'>>(
  records: readonly Found[],
  titleOf: (record: Found) => unknown,
): readonly Found[] {
  const { compare } = new Intl.Collator();
  const rank = new Map<string, number>(Constants.AROUND_ME_RESOURCE_PRIORITY.map((name, index) => [name, index]));
  const rankOf = ({ objectName }: Found) => rank.get(objectName) ?? rank.size;
  return records.toSorted(
    (one, other) =>
      one.geoDistance - other.geoDistance ||
      rankOf(one) - rankOf(other) ||
      compare(String(titleOf(one) ?? ''), String(titleOf(other) ?? '')),
  );
}

/** Groups the records by pin id. */
export function indexPins(records: readonly LocatedRecord[]): ReadonlyMap<string, readonly LocatedRecord[]> {
  const pins = new Map<string, LocatedRecord[]>();
  for (const record of records) {
    const id = pinIdOf(record.geoCoords);
    const current = pins.get(id);
    if (current) current.push(record);
    else pins.set(id, [record]);
  }
  return pins;
}

interface TypeFacts {
  readonly labelSingular: string;
  readonly icon: string;
}

export const toMarker = (
  { objectName, row, geoCoords: { latitude, longitude } }: LocatedRecord,
  { labelSingular, icon }: TypeFacts = { labelSingular: '', icon: '' },
): MapMarker => ({
  objectName,
  objectLabel: labelSingular,
  primaryKeyName: row.getDefinition().typeDefinition.primaryKey,
  primaryKeyValue: String(row.getPrimaryKeyValue()),
  iconName: icon,
  coordinates: [latitude, longitude],
});
