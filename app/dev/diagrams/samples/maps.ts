/*
 * Holds the data for a choice of thematic maps, and turns one entry into options for the map
 * component. `describeMap` takes a `MapSample` and returns one layer of colored areas and one
 * layer with markers and links. Location ids pass through unchanged, so the keys of `areas` and
 * the entries of `cities` have to be ids that belong to the chosen base map and layer.
 */
import type { AreaLayerOptions, DataLayerOptions } from 'kxs/kxthematicmap';

/** A base map with sample sales data. */
export interface MapSample {
  readonly basemap: string;
  /**
   * Decides which ids `areas` needs. The samples with `countries` use codes such as DEU, those
   * with `states` codes such as CA, and those with `counties` longer ones such as TX_HARRIS.
   */
  readonly layer: string;
  /** Revenue by area, as a color strength from 0 to 1. */
  readonly areas: Readonly<Record<string, number>>;
  /**
   * Location ids, which `describeMap` also uses as marker ids. A city that is listed twice would
   * lead to two markers and two links with the same id.
   */
  readonly cities: readonly string[];
  /** A city that isn't in any base map. `x` is its longitude, `y` its latitude. */
  readonly depot: { readonly name: string; readonly x: number; readonly y: number };
}

/**
 * The same text can stand for different places, depending on where it's used: CA_LOS_ANGELES is a
 * city in the sample with states, but an area in the sample with counties.
 */
export const maps: Readonly<Record<string, MapSample>> = {
  'The world': {
    basemap: 'world',
    layer: 'countries',
    areas: { USA: 1, BRA: 0.5, DEU: 0.8, FRA: 0.6, IND: 0.7, AUS: 0.4, ZAF: 0.3, JPN: 0.6, CAN: 0.4 },
    cities: ['FRA_PARIS', 'USA_NEW_YORK', 'JPN_TOKYO', 'BRA_SAO_PAULO'],
    depot: { name: 'Nairobi', x: 36.82, y: -1.29 },
  },
  Europe: {
    basemap: 'europe',
    layer: 'countries',
    areas: { DEU: 1, FRA: 0.7, ESP: 0.5, ITA: 0.6, POL: 0.4, SWE: 0.3, GBR: 0.8 },
    cities: ['FRA_PARIS', 'DEU_BERLIN', 'ESP_MADRID', 'ITA_ROME', 'GBR_LONDON'],
    depot: { name: 'Basel', x: 7.59, y: 47.56 },
  },
  Africa: {
    basemap: 'africa',
    layer: 'countries',
    areas: { EGY: 0.8, NGA: 1, KEN: 0.6, ZAF: 0.9, MAR: 0.4, ETH: 0.3 },
    cities: ['EGY_CAIRO', 'NGA_LAGOS', 'KEN_NAIROBI', 'ZAF_CAPE_TOWN'],
    depot: { name: 'Timbuktu', x: -3.01, y: 16.77 },
  },
  Asia: {
    basemap: 'asia',
    layer: 'countries',
    areas: { CHN: 1, IND: 0.8, JPN: 0.7, IDN: 0.5, SAU: 0.4, KAZ: 0.3 },
    cities: ['CHN_BEIJING', 'JPN_TOKYO', 'THA_BANGKOK', 'SAU_RIYADH'],
    depot: { name: 'Novosibirsk', x: 82.92, y: 55.03 },
  },
  'North America': {
    basemap: 'northAmerica',
    layer: 'countries',
    areas: { USA: 1, CAN: 0.6, MEX: 0.5, CUB: 0.3 },
    cities: ['USA_CHICAGO', 'CAN_TORONTO', 'MEX_MEXICO_CITY', 'USA_LOS_ANGELES'],
    depot: { name: 'Denver', x: -104.99, y: 39.74 },
  },
  'South America': {
    basemap: 'southAmerica',
    layer: 'countries',
    areas: { BRA: 1, ARG: 0.6, CHL: 0.5, PER: 0.4, COL: 0.7 },
    cities: ['BRA_BRASILIA', 'ARG_BUENOS_AIRES', 'PER_LIMA', 'COL_BOGOTA'],
    depot: { name: 'La Paz', x: -68.15, y: -16.5 },
  },
  'Australia and New Zealand': {
    basemap: 'australia',
    layer: 'countries',
    areas: { AUS: 0.6, NZL: 0.9 },
    cities: ['AUS_CANBERRA', 'NZL_WELLINGTON'],
    depot: { name: 'Perth', x: 115.86, y: -31.95 },
  },
  'The states of the USA': {
    basemap: 'usa',
    layer: 'states',
    areas: { CA: 1, TX: 0.8, NY: 0.9, FL: 0.6, WA: 0.5, CO: 0.4, AK: 0.2, HI: 0.3 },
    cities: ['CA_LOS_ANGELES', 'NY_NEW_YORK', 'TX_HOUSTON', 'IL_CHICAGO'],
    depot: { name: 'Denver', x: -104.99, y: 39.74 },
  },
  'The counties of the USA': {
    basemap: 'usa',
    layer: 'counties',
    areas: { CA_LOS_ANGELES: 1, TX_HARRIS: 0.8, IL_COOK: 0.9, AZ_MARICOPA: 0.7 },
    cities: ['NY_NEW_YORK', 'IL_CHICAGO'],
    depot: { name: 'Denver', x: -104.99, y: 39.74 },
  },
};

/** Describes colored areas, a marker for each city, and links from the depot to the cities. */
export function describeMap({ basemap, layer, areas, cities, depot }: MapSample): {
  readonly basemap: string;
  readonly areaLayers: readonly AreaLayerOptions[];
  readonly pointDataLayers: readonly DataLayerOptions[];
} {
  // The opacity starts at 0.3, so an area with a strength of 0 is still tinted. Brazil's strength
  // of 0.5 on the world map becomes 0.3 + 0.7 * 0.5 = 0.65, and a strength of 1 becomes fully
  // opaque.
  const areaData: DataLayerOptions = {
    id: 'revenue',
    selectionMode: 'multiple',
    areas: Object.entries(areas).map(([location, strength]) => ({
      id: location,
      location,
      color: 'var(--accent)',
      opacity: 0.3 + 0.7 * strength,
    })),
  };
  // Cities are placed by their location id, the depot by its coordinates. The links refer to
  // marker ids in this same layer, so no city may have the id `depot`.
  const places: DataLayerOptions = {
    id: 'places',
    selectionMode: 'multiple',
    markers: [
      ...cities.map((location) => ({ id: location, location })),
      { id: 'depot', x: depot.x, y: depot.y, shape: 'diamond', width: 12, height: 12, shortDesc: depot.name },
    ],
    links: cities.map((id) => ({ id: `to ${id}`, startLocation: { id: 'depot' }, endLocation: { id } })),
  };
  return { basemap, areaLayers: [{ layer, labelType: 'long', areaDataLayer: areaData }], pointDataLayers: [places] };
}
