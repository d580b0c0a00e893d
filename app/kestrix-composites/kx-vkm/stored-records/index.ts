import { Composite } from 'kxs/kxcomposite';
import { boolean, type ElementOf, element, type PropertiesOf, string } from 'kxs/kxelement';
import view from './view.html?raw';
import { StoredRecordsViewModel } from './viewModel.ts';
import './styles.css';

/** Shown above the cards of a list. Says that they come from this phone, or offers this while the server is slow. */
export const storedRecords = element(
  'kx-vkm-stored-records',
  {
    /** True if the list shows only records on this phone. */
    shown: boolean.or(false),
    /** True if the server is taking long to answer. */
    slow: boolean.or(false),
    /** Name of the records, such as "Accounts". */
    label: string.or(''),
  },
  { events: ['showStored'] },
);

export type StoredRecordsProperties = PropertiesOf<typeof storedRecords>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-stored-records': ElementOf<typeof storedRecords>;
  }
}

Composite.register(storedRecords.tag, { view, viewModel: StoredRecordsViewModel, metadata: storedRecords.metadata });
