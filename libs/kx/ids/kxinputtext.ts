import './kxeditablevalue.ts';
import '../inputs/text/register.ts';

export { InputBase } from '../inputs/text/inputBase.ts';
export { InputPassword } from '../inputs/text/inputPassword.ts';
export { InputText } from '../inputs/text/inputText.ts';
export type {
  InputOptions,
  InputPasswordOptions,
  InputTextOptions,
  Keyboard,
  LengthOption,
  TextAreaOptions,
} from '../inputs/text/options.ts';
export { TextArea } from '../inputs/text/textArea.ts';
