import './styles.css';

export { ChoiceInput } from './choiceInput.ts';
export { choiceMetadata } from './choiceMetadata.ts';
export { type Choice, type ChoiceProperties, choicesOf, noChoice, splitCodes, toDataProvider } from './choices.ts';
export { extractEmailAddress } from './emailAddress.ts';
export type { FormFieldGroup } from './formFieldGroup.ts';
export {
  type ControlEvent,
  type FieldProperties,
  FormInput,
  type InputState,
  isByUser,
  type ValueChangeDetail,
  wrapInInputFrame,
} from './formInput.ts';
export { allowOnlyNumbers } from './keyFilter.ts';
export { ParsedInput } from './parsedInput.ts';
export { TypedInput } from './typedInput.ts';
