/*
 * Shows fields for several values in different states, with different labels and lists. `field`
 * gives each one the sectors as its data unless the caller passes another provider, such as an
 * empty, long, slow or failing one.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kx-c/select-multiple';
import '../inputs/textFields.css';

type Field = HTMLElementTagNameMap['kx-c-select-multiple'];

const sectors = [
  'Dairy',
  'Cold storage',
  'Bakery and confectionery for supermarkets and other chains',
  'Brewery',
  'Fishery',
  'Meat',
  'Transport',
];
const towns = ['Ballymore', 'Mallow', 'Little Island', 'Castletownbere', 'Limerick', 'Dunmore East', 'Kerrigan Cross'];
/**
 * Index 7 gives "Ballymore, district 8". The number keeps the labels unique when the seven towns
 * repeat.
 */
const districts = (count: number) =>
  Array.from({ length: count }, (_each, index) => `${towns[index % towns.length]}, district ${index + 1}`);

/**
 * The label is also the value and the key, so labels must not repeat, and a `Set` of labels works
 * as a selection.
 */
const createProvider = (labels: readonly string[]) =>
  new ArrayDataProvider(
    labels.map((label) => ({ label, value: label })),
    { keyAttributes: 'value', textFilterAttributes: ['label'] },
  );

/** Creates a data provider that waits for `answer`, and rejects if `answer` does. */
const delayed = (answer: () => Promise<unknown>) => {
  const provider = createProvider(sectors);
  return Object.assign(provider, {
    // This own property hides the method of the class, so that method has to be called through the
    // prototype. Calling `provider.fetchFirst` here would run this function again without end.
    fetchFirst: (parameters: object) => {
      const iterator = ArrayDataProvider.prototype.fetchFirst.call(provider, parameters)[Symbol.asyncIterator]();
      // `answer` runs anew before each block, so the slow list waits 1.5 seconds per block. If it
      // rejects, the iterator is not asked for rows.
      return { [Symbol.asyncIterator]: () => ({ next: () => answer().then(() => iterator.next()) }) };
    },
  });
};

const field = (labelHint: string, properties: Partial<Field> = {}) =>
  make('kx-c-select-multiple', { labelHint, itemText: 'label', data: createProvider(sectors), ...properties });

export const piece: Piece = {
  title: 'Choose several values',
  render(host) {
    const show = (title: string, ...fields: readonly HTMLElement[]) =>
      host.append(make('h3', {}, title), make('div', { className: 'workbench-fields' }, ...fields));
    // Includes the long third name, so the fields that use this set also have a long chosen value.
    const value = new Set(sectors.slice(0, 3));
    const messagesCustom = [{ severity: 'error', detail: 'Choose two sectors at most' } as const];
    show(
      'States',
      field('Sectors'),
      field('Sectors', { value: new Set(['Dairy']) }),
      field('Sectors', { value }),
      field('Sectors', { required: true }),
      field('Sectors', { value, messagesCustom }),
      field('Sectors', { value, readonly: true }),
      field('Sectors', { value, disabled: true }),
    );
    show(
      'Labels and help',
      field('Sectors', { labelEdge: 'top', value, help: { instruction: 'All sectors that the account sells to' } }),
      field('Sectors', { labelEdge: 'start', value }),
      field('Sectors', { labelEdge: 'none', placeholder: 'Choose sectors' }),
    );
    // `districts(120)` gives the first 120 labels of `districts(5000)`, so each selected value has
    // a row.
    show(
      'Lists',
      field('No rows', { data: createProvider([]) }),
      field('60 rows', { data: createProvider(districts(60)) }),
      field('5,000 rows', { data: createProvider(districts(5000)), value: new Set(districts(120)) }),
      field('Slow', { data: delayed(() => new Promise((resolve) => setTimeout(resolve, 1500))) }),
      field('Failing', { data: delayed(() => Promise.reject(new Error('Offline'))) }),
    );
  },
};
