import { element } from '../../elements/element.ts';
import { anything, object, oneOf, record, string } from '../../elements/property.ts';
import type { ControlOptionsOf } from '../../inputs/editableValue/editableValueOptions.ts';
import { fieldMethods, fieldProperties, fieldTranslations } from '../../inputs/editableValue/editableValueOptions.ts';
import type { DataProvider } from '../../providers/contract.ts';
import { placeholderItem, type ValueItem } from '../kxselectbase/valueItem.ts';
import type { ItemText } from '../listbox/itemText.ts';

export const kxSelectSingle = element(
  'kx-select-single',
  {
    ...fieldProperties,
    /** Key of the chosen row. */
    value: anything().writeback(),
    /** The chosen row, for applications that show more than its text. */
    valueItem: object<ValueItem>().or(placeholderItem).writeback(),
    /** Data provider with the rows to choose from. With any other value, the field waits for a provider. */
    data: anything<DataProvider | readonly unknown[]>(),
    itemText: anything<ItemText>().or('label'),
    virtualKeyboard: oneOf('auto', 'email', 'number', 'search', 'tel', 'text', 'url').or('search'),
    translations: record({
      ...fieldTranslations,
      cancel: string,
      labelAccClearValue: string,
      noMatchesFound: string,
      multipleMatchesFound: string,
      nOrMoreMatchesFound: string,
    }).or({}),
  },
  {
    methods: fieldMethods,
    events: ['kxValueAction', 'kxAnimateStart', 'kxAnimateEnd'],
    slots: ['itemTemplate', 'collectionTemplate'],
    extension: { _INNER_ELEM: 'input', _GLOBAL_TRANSFER_ATTRS: ['accesskey', 'aria-label', 'tabindex'] },
  },
);

export type SelectSingleOptions = ControlOptionsOf<typeof kxSelectSingle>;
