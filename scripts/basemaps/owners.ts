import { type Position, polygonsOf, type Topology } from './atlas.ts';
import { countryCodes } from './countryCodes.ts';

/**
 * Areas without a country code that the source draws separately, and the countries that they belong to on these maps.
 * Other areas without a code aren't drawn.
 */
const ownersByName: Readonly<Record<string, string>> = {
  Akrotiri: 'CYP',
  Baikonur: 'KAZ',
  'Cyprus U.N. Buffer Zone': 'CYP',
  Dhekelia: 'CYP',
  Kosovo: 'SRB',
  'N. Cyprus': 'CYP',
  'Siachen Glacier': 'IND',
  Somaliland: 'SOM',
  'USNB Guantanamo Bay': 'CUB',
};

type Box = readonly [west: number, south: number, east: number, north: number];

/**
 * Areas that the source draws as part of another country, such as the overseas departments of France, with their bounds
 * and ids.
 */
const parts: readonly (readonly [drawnWith: string, part: Box, id: string])[] = [
  ['FRA', [-55, 2, -51, 6], 'GUF'],
  ['FRA', [-62, 15.8, -60.9, 16.6], 'GLP'],
  ['FRA', [-61.3, 14.3, -60.8, 15], 'MTQ'],
  ['FRA', [55, -22, 56, -20.5], 'REU'],
  ['FRA', [45, -13.1, 45.4, -12.6], 'MYT'],
  ['PSE', [34.1, 31.1, 34.6, 31.7], 'GAZ'],
  ['PSE', [34.8, 31.3, 35.6, 32.6], 'WES'],
  ['RUS', [32.4, 44.3, 36.7, 46.3], 'UKR'],
];

const idsByNumber = new Map(countryCodes.map(({ id, number }) => [number, id]));

const isWithin = ([west, south, east, north]: Box, line: readonly Position[]) =>
  line.every(([x, y]) => x >= west && x <= east && y >= south && y <= north);

/** Arcs of a polygon, and the country that it belongs to. */
export interface Piece {
  readonly id: string;
  readonly arcs: ReturnType<typeof polygonsOf>[number];
}

export function piecesOf(world: Topology): readonly Piece[] {
  const lineOf = (edge: readonly number[] = []) => edge.flatMap((arc) => world.arcs[arc < 0 ? ~arc : arc] ?? []);
  return (world.objects.countries?.geometries ?? []).flatMap((shape) => {
    const owner = ownersByName[shape.properties.name] ?? idsByNumber.get(shape.id ?? '');
    if (!owner) return [];
    return polygonsOf(shape).map((arcs) => {
      const part = parts.find(([drawnWith, box]) => drawnWith === owner && isWithin(box, lineOf(arcs[0])));
      return { id: part?.[2] ?? owner, arcs };
    });
  });
}
