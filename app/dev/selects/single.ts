import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxselectsingle';
import '../inputs/textFields.css';

type Select = HTMLElementTagNameMap['kx-select-single'];
type Option = { readonly label: string; readonly value: string };

const stages = ['Qualification', 'Analysis', 'Proposal', 'Negotiation', 'Closed, won', 'Closed, lost'];
const towns = ['Ballymore', 'Mallow', 'Little Island', 'Castletownbere', 'Limerick', 'Dunmore East', 'Kerrigan Cross'];

const toOptions = (labels: readonly string[]): readonly Option[] => labels.map((label) => ({ label, value: label }));
const many = (count: number) =>
  Array.from({ length: count }, (_each, index) => `${towns[index % towns.length]}, district ${index + 1}`);

const provide = (labels: readonly string[]) =>
  new ArrayDataProvider(toOptions(labels), { keyAttributes: 'value', textFilterAttributes: ['label'] });

/** Answers late, or not at all. */
const delayed = (answer: () => Promise<unknown>) => {
  const provider = provide(stages);
  return Object.assign(provider, {
    fetchFirst: (parameters: object) => {
      const iterator = ArrayDataProvider.prototype.fetchFirst.call(provider, parameters)[Symbol.asyncIterator]();
      return { [Symbol.asyncIterator]: () => ({ next: () => answer().then(() => iterator.next()) }) };
    },
  });
};

const groups = () =>
  new ArrayTreeDataProvider<object>(
    [
      { label: 'Open', value: 'open', children: toOptions(stages.slice(0, 4)) },
      { label: 'Closed', value: 'closed', children: toOptions(stages.slice(4)) },
    ],
    { keyAttributes: 'value', textFilterAttributes: ['label'] },
  );

const select = (labelHint: string, properties: Partial<Select> = {}) =>
  make('kx-select-single', { labelHint, data: provide(stages), ...properties });

export const piece: Piece = {
  title: 'Choose one value',
  render(host) {
    host.dataset.kxBindingProvider = 'none';
    const show = (title: string, ...fields: readonly HTMLElement[]) =>
      host.append(make('h3', {}, title), make('div', { className: 'workbench-fields' }, ...fields));
    const messagesCustom = [{ severity: 'error', summary: '', detail: 'Choose a later stage' } as const];
    show(
      'States',
      select('Stage'),
      select('Stage', { value: 'Proposal' }),
      select('Stage', { value: 'Proposal', required: true }),
      select('Stage', { value: 'Analysis', messagesCustom }),
      select('Stage', { value: 'Proposal', readonly: true }),
      select('Stage', { value: 'Proposal', disabled: true }),
    );
    show(
      'Lists',
      select('No rows', { data: provide([]) }),
      select('3 rows', { data: provide(stages.slice(0, 3)) }),
      select('40 rows', { data: provide(many(40)), value: many(40)[30] }),
      select('5,000 rows', { data: provide(many(5000)) }),
      select('Groups', { data: groups() }),
      select('Slow', { data: delayed(() => new Promise((resolve) => setTimeout(resolve, 1500))) }),
      select('Failing', { data: delayed(() => Promise.reject(new Error('Offline'))) }),
      select('List yet to come', { data: [], value: 'Proposal' }),
      select('Value without a row', { value: 'Dormant' }),
    );
  },
};
