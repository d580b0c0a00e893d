/*
 * Builds the map of the United States as four layers: country, states, counties and cities. Shapes
 * are assigned to states by the first two digits of their census number, and shapes without a
 * listed state are dropped before anything is drawn. One `Outlines` object draws the country,
 * states and counties. The ids tie the layers together, since a county's id starts with that of
 * its state.
 */
import type { BaseMapRecord, MapBox } from '../../libs/kx/thematic-map/baseMapRecord.ts';
import { loadCities, loadUsa, polygonsOf, type Shape } from './atlas.ts';
import { placeCity } from './cities.ts';
import { idPart, withoutMarks } from './names.ts';
import { Outlines } from './outlines.ts';
import { type Area, describeAreas, describeCities } from './records.ts';

const bounds: MapBox = [2, -7, 7879, 4924];

/** States by their numbers in the census. Territories have numbers too, but aren't on the map. */
const statesByNumber: Readonly<Record<string, string>> = Object.fromEntries(
  `01 AL, 02 AK, 04 AZ, 05 AR, 06 CA, 08 CO, 09 CT, 10 DE, 11 DC, 12 FL, 13 GA, 15 HI, 16 ID, 17 IL, 18 IN, 19 IA, 20 KS,
  21 KY, 22 LA, 23 ME, 24 MD, 25 MA, 26 MI, 27 MN, 28 MS, 29 MO, 30 MT, 31 NE, 32 NV, 33 NH, 34 NJ, 35 NM, 36 NY, 37 NC,
  38 ND, 39 OH, 40 OK, 41 OR, 42 PA, 44 RI, 45 SC, 46 SD, 47 TN, 48 TX, 49 UT, 50 VT, 51 VA, 53 WA, 54 WV, 55 WI, 56 WY`
    .split(',')
    .map((state) => state.trim().split(' ')),
);

/**
 * Works for states and counties alike, as both ids begin with the state's number: `48` and `48201`
 * give `TX`. An unlisted number or a missing id gives undefined.
 */
const stateOf = ({ id = '' }: Shape) => statesByNumber[id.slice(0, 2)];

/**
 * Names by full county number. They take precedence over those of the source.
 */
const countyNames: Readonly<Record<string, string>> = { '11001': 'Washington', '24037': 'St Marys' };

/** In each state, the numbers of cities that don't belong to a county begin at 510. */
const isCity = ({ id = '' }: Shape) => Number(id.slice(2)) >= 510;

/**
 * Adds "(City)" only if a county of the same state has the same name, as with Baltimore in
 * Maryland. County ids are made from these names, so two equal names in a state would give the
 * same id.
 */
function nameCounties(counties: readonly Shape[]): ReadonlyMap<Shape, string> {
  // Includes the state, because many county names occur in several states.
  const keyOf = (county: Shape) => `${stateOf(county)}/${county.properties.name}`;
  const countyKeys = new Set(counties.filter((county) => !isCity(county)).map(keyOf));
  return new Map(
    counties.map((county) => {
      // Drops the period after a leading "St" or "Ste": "St. Louis" becomes "St Louis".
      const name = countyNames[county.id ?? ''] ?? withoutMarks(county.properties.name).replace(/^(Ste?)\./, '$1');
      return [county, isCity(county) && countyKeys.has(keyOf(county)) ? `${name} (City)` : name];
    }),
  );
}

/** Parts of New York that the source also lists as cities. */
const boroughs = new Set(['Brooklyn', 'Manhattan', 'Queens', 'Staten Island', 'The Bronx']);
/** Cities that aren't county seats, but are too large to leave out. */
const furtherCities = new Set(
  `AZ Chandler, AZ Glendale, AZ Mesa, AZ Scottsdale, CA Anaheim, CA Chula Vista, CA Fremont, CA Irvine, CA Long Beach,
  CO Aurora, CT Bridgeport, FL Hialeah, FL Port Saint Lucie, FL St. Petersburg, MO Kansas City, NC Greensboro, NH Manchester,
  NV Henderson, NY New York City, TX Arlington, TX Garland, TX Irving, TX Plano, VA Norfolk, WA Bellevue`
    .split(',')
    .map((city) => city.trim()),
);
/**
 * Applied only after the cities are chosen, so `boroughs` and `furtherCities` must use the
 * spelling of the source, such as "Port Saint Lucie".
 */
const cityNames: Readonly<Record<string, string>> = {
  'New York City': 'New York',
  'Port Saint Lucie': 'Port St. Lucie',
  'Saint Paul': 'St. Paul',
  'Washington, D.C.': 'Washington',
};

/**
 * State capitals and the national capital are included whatever their size. County seats and the
 * further cities need at least 100,000 inhabitants.
 */
function describeUsaCities() {
  const cities = loadCities().filter(
    ({ country, name, adminCode, featureCode, population }) =>
      country === 'US' &&
      !boroughs.has(name) &&
      (['PPLA', 'PPLC'].includes(featureCode) ||
        (featureCode === 'PPLA2' && population >= 100_000) ||
        (furtherCities.has(`${adminCode} ${name}`) && population >= 100_000)),
  );
  const placed = cities.map((city) => {
    const name = cityNames[city.name] ?? withoutMarks(city.name);
    return placeCity(`${city.adminCode}_${idPart(name)}`, name, city, 'usa');
  });
  // Compares ids by character codes, so the order depends neither on the source nor on the locale.
  return describeCities(
    'usa',
    bounds,
    placed.toSorted((a, b) => (a.id < b.id ? -1 : 1)),
  );
}

export function describeUsa(): readonly BaseMapRecord[] {
  const source = loadUsa();
  const outlines = new Outlines(source, 'usa', bounds);
  // `stateOf` serves as the filter here, which removes the territories from states and counties.
  const shapesOf = (layer: string) => (source.objects[layer]?.geometries ?? []).filter(stateOf);
  const draw = (...shapes: Shape[]) => outlines.draw(shapes.flatMap(polygonsOf));
  const byId = (a: Area, b: Area) => (a.id < b.id ? -1 : 1);

  const states = shapesOf('states');
  const stateAreas = states
    .map((state) => ({ id: stateOf(state) ?? '', name: state.properties.name, polygons: draw(state) }))
    .toSorted(byId);
  const countyAreas = [...nameCounties(shapesOf('counties'))]
    .map(([county, name]) => ({ id: `${stateOf(county)}_${idPart(name)}`, name, polygons: draw(county) }))
    .toSorted(byId);
  // Keeps the sorted order of `countyAreas`. The ids are later joined with commas, so they must
  // not contain any.
  const countiesOf = (state: string) => countyAreas.map(({ id }) => id).filter((id) => id.startsWith(`${state}_`));
  // All states go into a single call, so that the country is drawn as one area.
  const country = { id: 'USA', name: 'United States', polygons: draw(...states) };

  const map = { basemap: 'usa', bounds };
  return [
    describeAreas({
      ...map,
      layer: 'country',
      level: 0,
      areas: [country],
      parents: {},
      boxes: { USA: [1220, 1100, 4600, 2500] },
    }),
    describeAreas({
      ...map,
      layer: 'states',
      level: 1,
      areas: stateAreas,
      parents: { USA: stateAreas.map(({ id }) => id).join() },
      boxes: {},
    }),
    describeAreas({
      ...map,
      layer: 'counties',
      level: 2,
      areas: countyAreas,
      parents: Object.fromEntries(stateAreas.map(({ id }) => [id, countiesOf(id).join()])),
    }),
    describeUsaCities(),
  ];
}
