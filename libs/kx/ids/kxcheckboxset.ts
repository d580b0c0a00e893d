import './kxeditablevalue.ts';

export { Checkboxset, type CheckboxsetOptions } from '../inputs/choice/checkboxset.ts';
export type { OptionContext, OptionRenderer, OptionsKeys } from '../inputs/choice/optionsFromData.ts';
