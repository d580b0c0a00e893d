/*
 * Shows the single select in its states and with different lists, in two groups. `select` supplies
 * a label and the stages as data, and `show` puts a heading above a row of fields.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createProvider, districts, failToProvide, groups, provideSlowly, stages } from './samples/options.ts';
import 'kxs/kxselectsingle';
import '../inputs/textFields.css';

type Select = HTMLElementTagNameMap['kx-select-single'];
/**
 * The properties come last, so that a sample can replace the default `data`.
 */
const select = (labelHint: string, properties: Partial<Select> = {}) =>
  make('kx-select-single', { labelHint, data: createProvider(stages), ...properties });

export const piece: Piece = {
  title: 'Choose one value',
  render(host) {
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
    // The list of 40 rows starts with a value far down: index 30 is "Little Island, district 31",
    // because 30 modulo 7 is 2. A label equals its value in these lists, so it can be used as the
    // value directly. "Proposal" with an empty array and "Dormant" with the stages both lack a
    // matching row.
    show(
      'Lists',
      select('No rows', { data: createProvider([]) }),
      select('3 rows', { data: createProvider(stages.slice(0, 3)) }),
      select('40 rows', { data: createProvider(districts(40)), value: districts(40)[30] }),
      select('5,000 rows', { data: createProvider(districts(5000)) }),
      select('Groups', { data: groups() }),
      select('Slow', { data: provideSlowly() }),
      select('Failing', { data: failToProvide() }),
      select('List not loaded yet', { data: [], value: 'Proposal' }),
      select('Value without a row', { value: 'Dormant' }),
    );
  },
};
