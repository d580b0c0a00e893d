import './kxeditablevalue.ts';

export { ComboboxManyChoice, ComboboxOneChoice } from '../selects/kxselectcombobox/comboboxElements.ts';
export { InputSearchChoice, type InputSearchOptions } from '../selects/kxselectcombobox/inputSearchChoice.ts';
export type { OptionItem, OptionsKeys, ValueOption } from '../selects/kxselectcombobox/optionItem.ts';
export { SelectManyChoice, SelectOneChoice } from '../selects/kxselectcombobox/selectElements.ts';
