export { RadioCheckbox as _kxRadioCheckbox, type RadioCheckboxOptions } from '../inputs/choice/radioCheckbox.ts';
