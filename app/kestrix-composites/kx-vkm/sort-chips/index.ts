import { Composite } from 'kxs/kxcomposite';
import { Config } from 'kxs/kxconfig';
import { type ElementOf, element, object, type PropertiesOf } from 'kxs/kxelement';
import { list } from '../../../i18n/list.ts';
import view from './view.html?raw';
import { SortChipsViewModel } from './viewModel.ts';
import './styles.css';

export interface ShownSort {
  readonly label: string;
  readonly direction: 'ascending' | 'descending';
}

/** Stands at the end of a ".list-tools" and tells the order of a list. Without one, the user can only choose. */
export const sortChips = element(
  'kx-vkm-sort-chips',
  { sort: object<ShownSort>() },
  { events: ['chooseSort', 'toggleDirection'] },
);

export type SortChipsProperties = PropertiesOf<typeof sortChips>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-sort-chips': ElementOf<typeof sortChips>;
  }
}

void Config.addStrings({ root: list });
Composite.register(sortChips.tag, { view, viewModel: SortChipsViewModel, metadata: sortChips.metadata });
