/*
 * Builds a map of nine districts from calculated hexagons, and a chip that adds a visit to the
 * district it's dropped on. The position in `names` connects everything: the outline, the area,
 * the bubble and the count of a district have the same index. Only the first six districts are
 * areas, so only these accept a drop. A drop raises the count and then gives the map new markers.
 */
import { getSubIdByNode } from 'kxs/kxcomponentcore';
import type { KxThematicMapElement, MapProvider, MarkerOptions } from 'kxs/kxthematicmap';
import { make } from '../../make.ts';

const names = ['Harbour', 'Old Town', 'Mills', 'Station', 'Market', 'University', 'Gardens', 'Airport', 'Lakeside'];
const [columns, radius] = [3, 10];

/** Returns the center of a district. Districts are hexagons, and every second row is shifted by half a hexagon. */
const centerOf = (index: number) => {
  const row = Math.floor(index / columns);
  // Hexagons with a corner at the top are √3 times the radius wide, and their rows are 1.5 times
  // the radius apart, so neighbors share their edges.
  const x = ((index % columns) + (row % 2) / 2) * Math.sqrt(3) * radius;
  // Map coordinates grow upward, so the minus puts later rows further down. Index 4 is in column 1
  // of row 1, and its center is at about 26, -15.
  return { x, y: -row * 1.5 * radius };
};

function createHexagon(index: number): readonly (readonly number[])[] {
  const { x, y } = centerOf(index);
  // Corner 0 comes again at the end, because a ring in GeoJSON has to be closed.
  return [0, 1, 2, 3, 4, 5, 0].map((corner) => {
    // The added half turns the hexagon so that a corner is at the top: corner 1 is at 1.5 * 60 =
    // 90 degrees.
    const angle = ((corner + 0.5) * Math.PI) / 3;
    return [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
  });
}

const mapProvider: MapProvider = {
  geo: {
    type: 'FeatureCollection',
    features: names.map((name, index) => ({
      type: 'Feature',
      id: name,
      properties: { name },
      geometry: { type: 'Polygon', coordinates: [createHexagon(index)] },
    })),
  },
};

/**
 * Gives fixed counts between 3 and 13. Index 2, for example, gets 3 + 14 % 11 = 6.
 */
const visitsAtFirst = names.map((_, index) => 3 + ((index * 7) % 11));

const describeVisits = (visits: readonly number[]): readonly MarkerOptions[] =>
  names.map((name, index) => {
    const { x, y } = centerOf(index);
    const count = visits[index] ?? 0;
    return {
      id: `${name} visits`,
      x,
      y: y - 4,
      value: count,
      label: String(count),
      labelPosition: 'bottom',
      shortDesc: `${count} visits`,
    };
  });

/** Describes a map with outlines from the application, and with visits as bubbles. */
const describeDistricts = (): Partial<KxThematicMapElement> => ({
  mapProvider,
  labelDisplay: 'auto',
  selectionMode: 'multiple',
  panning: 'auto',
  zooming: 'auto',
  areas: names.slice(0, 6).map((name, index) => ({
    id: name,
    location: name,
    color: 'var(--accent)',
    opacity: 0.25 + index / 10,
    shortDesc: `${(index + 1) * 12} customers`,
  })),
  markers: describeVisits(visitsAtFirst),
});

/** Creates the map, and a visit that can be dragged to the map's colored districts. */
export function createDistricts(): { readonly map: KxThematicMapElement; readonly visit: HTMLElement } {
  const map = Object.assign(document.createElement('kx-thematic-map'), describeDistricts());
  const visit = make('span', { className: 'vkm-chip', draggable: true }, 'Drag this visit to a colored district');
  // Drops change this copy, so another map still starts with the original counts.
  const visits = [...visitsAtFirst];
  const findDistrict = ({ target }: Event): number | undefined => {
    const mapPart = target instanceof Node ? getSubIdByNode(map, target) : undefined;
    // Other parts of the map, such as the bubbles, lead to undefined, so nothing can be dropped on
    // them.
    if (typeof mapPart !== 'object' || !mapPart || !('subId' in mapPart && 'index' in mapPart)) return undefined;
    return mapPart.subId === 'kx-thematicmap-area' && typeof mapPart.index === 'number' ? mapPart.index : undefined;
  };
  map.addEventListener('dragover', (event) => {
    // Browsers refuse a drop unless this event is canceled. Outside the areas, it isn't canceled,
    // and the pointer shows that a drop isn't possible.
    if (findDistrict(event) !== undefined) event.preventDefault();
  });
  map.addEventListener('drop', (event) => {
    const index = findDistrict(event);
    if (index === undefined) return;
    event.preventDefault();
    // The index of an area fits `visits` because the areas are the first names in unchanged order.
    // Filtering or sorting the areas would count visits for the wrong district.
    visits[index] = (visits[index] ?? 0) + 1;
    map.markers = describeVisits(visits);
  });
  return { map, visit };
}
