import type { DataProvider } from 'kxs/kxdataprovider';
import { element, oneOf, Property, string } from 'kxs/kxelement';
import type { ItemText } from 'vdom-components/selectMultiple';
import { formFieldDetails, formFieldProperties } from '../formField/properties.ts';
import type { Items, Keys } from './selectedItems.ts';

const objectOrNull = new Property({ type: 'object|null' });

export const selectMultiple = element(
  'kx-c-select-multiple',
  {
    ...formFieldProperties,
    /** The rows to choose from. */
    data: objectOrNull.as<DataProvider>().or(null),
    /** The ids of elements of the page that say more about the field, such as why its value is refused. */
    describedBy: string,
    /** The field that holds the text of a row, or a function that returns it. */
    itemText: new Property<ItemText>({ type: 'string|number|function' }),
    /** The keys of the selected rows, in the order in which they are shown; null for none. */
    value: objectOrNull.as<Keys | null>().or(null).writeback(),
    /** The selected rows by their keys. */
    valueItems: objectOrNull.as<Items | null>().or(null).writeback(),
    virtualKeyboard: oneOf('number', 'auto', 'email', 'search', 'tel', 'text', 'url').or('auto'),
  },
  formFieldDetails,
);
