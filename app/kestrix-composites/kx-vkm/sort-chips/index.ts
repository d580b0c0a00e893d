import { Composite } from 'kxs/kxcomposite';
import { type ElementOf, element, object, type PropertiesOf } from 'kxs/kxelement';
import view from './view.html?raw';
import { SortChipsViewModel } from './viewModel.ts';
import './styles.css';

export interface ShownSort {
  /** Attribute. If it begins with "_", it isn't one of the records, and can't be reversed. */
  readonly name: string;
  readonly label: string;
  readonly direction: 'ascending' | 'descending';
}

/**
 * Buttons that show and change the order of a list, at the end of a ".list-tools" element. Without `sort`, there's only
 * a button for choosing an order.
 */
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

Composite.register(sortChips.tag, { view, viewModel: SortChipsViewModel, metadata: sortChips.metadata });
