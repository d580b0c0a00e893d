import './kxeditablevalue.ts';

export { InputBase } from '../inputs/text/inputBase.ts';
export { InputPassword, type InputPasswordOptions } from '../inputs/text/inputPassword.ts';
export { InputText, type InputTextOptions } from '../inputs/text/inputText.ts';
export { TextArea, type TextAreaOptions } from '../inputs/text/textArea.ts';
export type { InputOptions, LengthOption } from '../inputs/text/textOptions.ts';
