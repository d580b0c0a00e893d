/** A row of a report, with the series and the group to which it belongs. */
export interface Row {
  readonly seriesId?: string;
  readonly groupId?: readonly string[];
  /**
   * Null marks a group without a value in this series, unlike 0, which is a real value.
   */
  readonly value?: number | null;
  readonly [field: string]: unknown;
}

type Values = Readonly<Record<string, readonly (number | null)[]>>;

/**
 * Walks the groups outside and the series inside, so the rows of a group stay together: the set
 * 'Small' starts with Website/Hot 6, then Website/Warm 9. A list shorter than the groups yields
 * null for the rest.
 */
const rowsOf = (groups: readonly string[], values: Values): readonly Row[] =>
  groups.flatMap((group, index) =>
    Object.entries(values).map(([seriesId, list]) => ({ seriesId, groupId: [group], value: list[index] ?? null })),
  );

const months = ['Oct', 'Nov', 'Dec', 'Jan', 'Feb', 'Mar'];
const sources = ['Website', 'Trade fair', 'Partner', 'Service engineer'];
const [HOT, WARM, COOL] = ['Hot', 'Warm', 'Cool'];

/** Returns a point on a wave with noise. The result only depends on the index. */
const wave = (index: number) => Math.round(400 + 300 * Math.sin(index / 60) + ((index * 7919) % 101));

/**
 * Series repeat in a cycle of four while accounts count from 1, so index 5 is 'Meat' and 'Account
 * 6'. Fields from valuesOf come last and would replace these.
 */
const points = (count: number, valuesOf: (index: number) => object): readonly Row[] =>
  Array.from({ length: count }, (_each, index) => ({
    seriesId: ['Dairy', 'Meat', 'Drinks', 'Logistics'][index % 4] ?? '',
    groupId: [`Account ${index + 1}`],
    ...valuesOf(index),
  }));

/**
 * Keeps x within 40 to 89, y within 0 to 44 and z within 1 to 90; index 3 gives x 51, y 24 and z
 * 88. The coordinates repeat after 450 points, so in the set of 1,000 some points cover each
 * other.
 */
const spread = (count: number) =>
  points(count, (index) => ({ x: 40 + ((index * 37) % 50), y: (index * 53) % 45, z: 1 + ((index * 29) % 90) }));

/**
 * The names also become object keys for the slices. JavaScript lists such integer-like keys in
 * ascending order, which is the order they have here.
 */
const manyGroups = Array.from({ length: 1000 }, (_each, index) => `${index + 1}`);
const long = 'Refrigeration plants for creameries, cold rooms and slaughterhouses in the west of Ireland';

interface DataSet {
  readonly title: string;
  /** Rows for charts with groups along an axis. */
  readonly grouped: readonly Row[];
  /** Rows for pies and funnels. */
  readonly slices: readonly Row[];
  /** Rows with coordinates, for bubbles and scatter charts. */
  readonly spread: readonly Row[];
  /** Rows with quartiles and prices, for box plots and stock charts. */
  readonly ranges: readonly Row[];
}

const quartiles = (groups: readonly string[]): readonly Row[] =>
  groups.map((group, index) => {
    // wave stays between 100 and 800, so low lies between 10 and 80. The fixed steps added below
    // keep low, q1, q2, q3 and high in rising order.
    const low = wave(index) / 10;
    // close adds 0, 7 or 14 in turn against a fixed 8 for open, so two of three groups fall and
    // the third rises, all between low and high. Index 0 has low 40, open 48 and close 40.
    const stock = { open: low + 8, close: low + (index % 3) * 7, volume: 100 + index };
    return {
      seriesId: 'Days',
      groupId: [group],
      low,
      q1: low + 6,
      q2: low + 11,
      q3: low + 15,
      high: low + 24,
      ...stock,
    };
  });

/**
 * Each set has the same four kinds of rows, so a chart can switch between sets without other
 * changes. Slices use a single group, which gives one row per series. In 'Below zero', the fixed
 * quartiles and prices replace the computed ones, so only the names and volume remain from
 * quartiles.
 */
export const dataSets: readonly DataSet[] = [
  {
    title: 'Small',
    grouped: rowsOf(sources, { [HOT ?? '']: [6, 4, 3, 5], [WARM ?? '']: [9, 7, 2, 4] }),
    slices: rowsOf([''], { [HOT ?? '']: [9], [WARM ?? '']: [14], [COOL ?? '']: [7] }),
    spread: spread(8),
    ranges: quartiles(months),
  },
  {
    title: '1,000 points',
    grouped: rowsOf(manyGroups, { 'This year': manyGroups.map((_each, index) => wave(index)) }),
    slices: rowsOf([''], Object.fromEntries(manyGroups.map((name, index) => [name, [wave(index)]]))),
    spread: spread(1000),
    ranges: quartiles(manyGroups),
  },
  {
    title: 'Extreme values',
    grouped: rowsOf([long, '', '<b>Meat</b>', 'مصانع الألبان', 'One'], {
      [long]: [12_000_000_000, null, -4_000_000_000, 0, 1],
      Nothing: [null, null, null, null, null],
      Below: [-1, -2_000_000_000, -3, null, 0.001],
    }),
    slices: rowsOf([''], {
      [long]: [1],
      Negative: [-5],
      Nothing: [null],
      Zero: [0],
      Huge: [1_000_000_000],
      Tiny: [0.01],
    }),
    spread: [
      { seriesId: long, groupId: [long], x: -1_000_000, y: 0.000_01, z: 1 },
      { seriesId: 'Huge', groupId: ['a'], x: 90_000_000, y: 12, z: 1_000_000 },
      { seriesId: 'Half', groupId: ['b'], x: 5, y: null, z: null },
    ],
    ranges: [{ seriesId: long, groupId: [long], low: 5, q1: 5, q2: 5, q3: 5, high: 5, open: 5, close: 5 }],
  },
  {
    title: 'One value',
    grouped: rowsOf(['Website'], { [HOT ?? '']: [6] }),
    slices: rowsOf([''], { [HOT ?? '']: [9] }),
    spread: spread(1),
    ranges: quartiles(['Oct']),
  },
  {
    title: 'All equal',
    grouped: rowsOf(sources, { [HOT ?? '']: [5, 5, 5, 5], [WARM ?? '']: [5, 5, 5, 5] }),
    slices: rowsOf([''], { [HOT ?? '']: [5], [WARM ?? '']: [5], [COOL ?? '']: [5] }),
    spread: points(8, () => ({ x: 5, y: 5, z: 5 })),
    ranges: months.map((month) => ({
      seriesId: 'Days',
      groupId: [month],
      low: 5,
      q1: 5,
      q2: 5,
      q3: 5,
      high: 5,
      open: 5,
      close: 5,
    })),
  },
  {
    title: 'Below zero',
    grouped: rowsOf(sources, { [HOT ?? '']: [-6, -4, -3, -5], [WARM ?? '']: [-9, -7, 2, -4] }),
    slices: rowsOf([''], { [HOT ?? '']: [-9], [WARM ?? '']: [-14] }),
    spread: points(8, (index) => ({ x: -index, y: -((index * 5) % 8), z: 1 + index })),
    ranges: quartiles(months).map((row) => ({
      ...row,
      low: -60,
      q1: -50,
      q2: -40,
      q3: -30,
      high: -20,
      open: -50,
      close: -30,
    })),
  },
  { title: 'Nothing', grouped: [], slices: [], spread: [], ranges: [] },
];
