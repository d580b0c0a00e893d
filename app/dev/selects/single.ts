import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { failToProvide, groups, many, provide, provideSlowly, stages } from './samples/options.ts';
import 'kxs/kxselectsingle';
import '../inputs/textFields.css';

type Select = HTMLElementTagNameMap['kx-select-single'];
const select = (labelHint: string, properties: Partial<Select> = {}) =>
  make('kx-select-single', { labelHint, data: provide(stages), ...properties });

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
    show(
      'Lists',
      select('No rows', { data: provide([]) }),
      select('3 rows', { data: provide(stages.slice(0, 3)) }),
      select('40 rows', { data: provide(many(40)), value: many(40)[30] }),
      select('5,000 rows', { data: provide(many(5000)) }),
      select('Groups', { data: groups() }),
      select('Slow', { data: provideSlowly() }),
      select('Failing', { data: failToProvide() }),
      select('List yet to come', { data: [], value: 'Proposal' }),
      select('Value without a row', { value: 'Dormant' }),
    );
  },
};
