/*
 * Turns the plans of the maps into records of continents, countries and cities. The source is
 * loaded and split into pieces once, and all maps share the result. For each map, `drawMap`
 * prepares the outlines and returns a function that draws any list of countries as one area. The
 * layers of continents and countries both use that function, so their borders agree.
 */
import type { BaseMapRecord } from '../../libs/kx/thematic-map/baseMapRecord.ts';
import { loadWorld, type Ring } from './atlas.ts';
import { describeCitiesOf } from './cities.ts';
import { continentalMaps, continents, type MapPlan, world } from './maps.ts';
import { nameCountry } from './names.ts';
import { Outlines } from './outlines.ts';
import { piecesOf } from './owners.ts';
import { describeAreas } from './records.ts';

/**
 * Areas that are missing in the source, as longitudes and latitudes. They overlap their neighbors, so they are drawn
 * after them.
 */
const drawnByHand: Readonly<Record<string, Ring>> = {
  GOL: [
    [35.62, 33.25],
    [35.75, 33.33],
    [35.81, 33.31],
    [35.82, 33.13],
    [35.87, 32.95],
    [35.84, 32.83],
    [35.75, 32.74],
    [35.65, 32.69],
    [35.65, 32.85],
  ],
  UNN: [
    [35.81, 33.31],
    [35.9, 33.28],
    [35.95, 32.9],
    [35.9, 32.78],
    [35.84, 32.83],
    [35.87, 32.95],
    [35.82, 33.13],
  ],
};

const source = loadWorld();
const pieces = piecesOf(source);

function drawMap({ basemap, bounds, joined }: MapPlan) {
  // Projects and simplifies the whole source, so this happens once per map and not once per
  // country.
  const outlines = new Outlines(source, basemap, bounds);
  return (countries: readonly string[]) => {
    const [firstCountry = ''] = countries;
    // Corners drawn by hand count only if the area is requested alone. In a longer list, its id is
    // merely compared with those of the pieces.
    const corners = countries.length === 1 ? drawnByHand[firstCountry] : undefined;
    if (corners) return outlines.drawCorners(corners);
    const wantedIds = new Set(countries);
    // A joined piece answers to the id of its new owner only. On the map of Africa, the piece SSD
    // is drawn with SDN, and a request for SSD itself would find nothing.
    return outlines.draw(pieces.filter(({ id }) => wantedIds.has(joined[id] ?? id)).map(({ arcs }) => arcs));
  };
}

function describeCountries(plan: MapPlan, draw: ReturnType<typeof drawMap>): BaseMapRecord {
  const { basemap, bounds, countries, boxes } = plan;
  // Sorting is stable, so only the areas drawn by hand move: on the map of Asia, GOL and UNN go to
  // the end in that order. The list of the parent below keeps the order of the plan.
  const inOrder = countries.toSorted((a, b) => Number(a in drawnByHand) - Number(b in drawnByHand));
  return describeAreas({
    ...{ basemap, bounds, boxes, layer: 'countries', level: 1 },
    areas: inOrder.map((id) => ({ id, name: nameCountry(id), polygons: draw([id]) })),
    parents: { null: countries.join() },
  });
}

export const describeContinentalMaps = (): readonly BaseMapRecord[] =>
  continentalMaps.flatMap((plan) => {
    const { basemap, bounds, countries, continent } = plan;
    const { id, name, box } = continent;
    const draw = drawMap(plan);
    return [
      describeAreas({
        ...{ basemap, bounds, layer: 'continent', level: 0, parents: {} },
        areas: [{ id, name, polygons: draw(countries) }],
        boxes: box ? { [id]: box } : {},
      }),
      describeCountries(plan, draw),
      describeCitiesOf(basemap, bounds),
    ];
  });

export function describeWorld(): readonly BaseMapRecord[] {
  const { basemap, bounds } = world;
  const draw = drawMap(world);
  return [
    describeAreas({
      ...{ basemap, bounds, layer: 'continents', level: 0, parents: {}, boxes: {} },
      areas: continents.map(({ id, name, countries }) => ({ id, name, polygons: draw(countries) })),
    }),
    describeCountries(world, draw),
    describeCitiesOf(basemap, bounds),
  ];
}
