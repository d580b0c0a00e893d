import './kxeditablevalue.ts';

export type { OptionContext, OptionRenderer, OptionsKeys } from '../inputs/choice/optionsFromData.ts';
export { Radioset, type RadiosetOptions } from '../inputs/choice/radioset.ts';
