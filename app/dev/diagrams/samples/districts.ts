import type { KxThematicMapElement, MapProvider } from 'kxs/kxthematicmap';

const names = ['Harbour', 'Old Town', 'Mills', 'Station', 'Market', 'University', 'Gardens', 'Airport', 'Lakeside'];
const [columns, radius] = [3, 10];

/** Districts are hexagons, every second row half a step to the right. */
const centerOf = (index: number) => {
  const row = Math.floor(index / columns);
  const x = ((index % columns) + (row % 2) / 2) * Math.sqrt(3) * radius;
  return { x, y: -row * 1.5 * radius };
};

function createHexagon(index: number): readonly (readonly number[])[] {
  const { x, y } = centerOf(index);
  return [0, 1, 2, 3, 4, 5, 0].map((corner) => {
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

/** An outline that the page brings along, with visits as bubbles. */
export const createDistricts = (): Partial<KxThematicMapElement> => ({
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
  markers: names.map((name, index) => {
    const { x, y } = centerOf(index);
    const visits = 3 + ((index * 7) % 11);
    return {
      id: `${name} visits`,
      x,
      y: y - 4,
      value: visits,
      label: String(visits),
      labelPosition: 'bottom',
      shortDesc: `${visits} visits`,
    };
  }),
});
