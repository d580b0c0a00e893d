/*
 * Finds the cities that a map lists by id and places them on it. Loading the module indexes the
 * atlas by country and simplified name. Each id is then looked up in that index, projected to the
 * units of the map and handed to `describeCities`. An id without a city, or a city without a
 * point, stops the run with an error.
 */
import type { MapBox } from '../../libs/kx/thematic-map/baseMapRecord.ts';
import { MapProjections } from '../../libs/kx/thematic-map/projections.ts';
import { type City, loadCities } from './atlas.ts';
import { cityIds, knownPoints, spellings } from './cityIds.ts';
import { idPart, lettersOf, withoutMarks } from './names.ts';
import { describeCities, type PlacedCity } from './records.ts';

/** Largest city for each name in each country. */
const cities = new Map<string, City>();
for (const city of loadCities()) {
  const key = `${city.country}/${idPart(city.name)}`;
  // The fallback of -1 lets a city with a population of 0 enter the index. Of two equally large
  // cities, the first one stays.
  if ((cities.get(key)?.population ?? -1) < city.population) cities.set(key, city);
}

function findCity(id: string): { readonly name: string; readonly city: City } {
  const spelling = spellings[id];
  const country = lettersOf(spelling?.country ?? id.slice(0, 3));
  // Without a special spelling, FRA_PARIS is looked up as FR/PARIS.
  const city = cities.get(`${country}/${spelling ? idPart(spelling.source) : id.slice(4)}`);
  if (!city) throw new Error(`No city is known for ${id}`);
  return { name: spelling?.name ?? withoutMarks(city.name), city };
}

export function placeCity(id: string, name: string, { loc }: City, basemap: string): PlacedCity {
  // A known point takes precedence and is used as it is, even where the projection would find
  // none.
  const knownPoint = knownPoints[basemap]?.[id];
  const [longitude, latitude] = loc.coordinates;
  const point = knownPoint ? undefined : MapProjections.project(longitude, latitude, basemap);
  if (!knownPoint && !point) throw new Error(`${id} is outside the map of ${basemap}`);
  return { id, name, point: knownPoint ?? [Math.round(point?.x ?? 0), Math.round(point?.y ?? 0)] };
}

/** Describes the cities that are listed for a map. The map of the world has the cities of all other maps. */
export function describeCitiesOf(basemap: string, bounds: MapBox) {
  const ids = cityIds[basemap] ?? [...new Set(Object.values(cityIds).flat())].sort();
  const placed = ids.map((id) => {
    const { name, city } = findCity(id);
    return placeCity(id, name, city, basemap);
  });
  return describeCities(basemap, bounds, placed);
}
