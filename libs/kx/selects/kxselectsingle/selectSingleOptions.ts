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
    /** The key of the chosen row. */
    value: anything().writeback(),
    /** The chosen row, for pages that show more of it than its text. */
    valueItem: object<ValueItem>().or(placeholderItem).writeback(),
    /** The rows to choose from; anything but a data provider means that they are yet to come. */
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
