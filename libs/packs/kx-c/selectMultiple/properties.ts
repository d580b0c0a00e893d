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
    /** Rows to choose from. */
    data: objectOrNull.as<DataProvider>().or(null),
    /** Ids of elements that describe the field, for example the reason why its value is refused. */
    describedBy: string,
    /** Name of the attribute that contains a row's text, or a function that returns the text. */
    itemText: new Property<ItemText>({ type: 'string|number|function' }),
    /** Keys of the selected rows in display order. Null if none is selected. */
    value: objectOrNull.as<Keys | null>().or(null).writeback(),
    /** Selected rows by key. */
    valueItems: objectOrNull.as<Items | null>().or(null).writeback(),
    virtualKeyboard: oneOf('number', 'auto', 'email', 'search', 'tel', 'text', 'url').or('auto'),
  },
  formFieldDetails,
);
