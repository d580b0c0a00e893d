/*
 * Supplies the products, deal names and sales stages that the demo data is built from. Other code
 * finds groups and products by their names, so these act as keys as well as labels.
 */
import type { NonEmpty } from '../random.ts';

export interface Group {
  /**
   * `addProductTree` matches this name with accessories, territories and existing groups, so a
   * renamed group loses those links.
   */
  readonly name: string;
  readonly products: readonly { readonly name: string; readonly price: number }[];
  /**
   * Left out for a group without subgroups, as in the catalogue below. `addProductTree` then
   * treats it as an empty list.
   */
  readonly groups?: readonly Group[];
}

/**
 * Turns a short list of names and prices into products in the order written. A name can occur only
 * once in a group, because it is an object key.
 */
const group = (name: string, products: Readonly<Record<string, number>>): Group => ({
  name,
  products: Object.entries(products).map(([product, price]) => ({ name: product, price })),
});

/** Products of the demo company. */
export const catalogue: readonly Group[] = [
  group('Blast freezing', {
    'Tunnel freezer TF 40': 118_000,
    'Blast chiller BC 8': 24_500,
    'Blast chiller BC 16': 41_000,
    'Spiral freezer SF 2': 186_000,
  }),
  group('Cold rooms', { 'Cold room, 20 m²': 17_800, 'Cold room, 60 m²': 42_000, 'Freezer room, 40 m²': 39_500 }),
  group('Compressors', {
    'Compressor rack CR 3': 36_000,
    'Compressor rack CR 6': 68_500,
    'Heat recovery unit': 14_900,
  }),
  group('Controls', { 'Temperature monitoring': 6_400, 'Remote alarm': 2_900, 'Door sensor set': 850 }),
  group('Service', { 'Service plan, one year': 9_600, 'Service plan, three years': 26_000, 'Leak test': 1_250 }),
];

/** First part of a deal's name. The name of the place follows. */
export const projects: NonEmpty<string> = [
  'Freezer retrofit',
  'New cold room',
  'Compressor exchange',
  'Blast chiller',
  'Temperature monitoring',
  'Service plan',
  'Loading bay doors',
  'Heat recovery',
];

/**
 * Probabilities are percentages that rise by 20 with each stage.
 */
export const stages: NonEmpty<{ readonly code: string; readonly probability: number }> = [
  { code: 'QUALIFICATION', probability: 20 },
  { code: 'SITE_SURVEY', probability: 40 },
  { code: 'PROPOSAL', probability: 60 },
  { code: 'NEGOTIATION', probability: 80 },
];
