import '../inputs/editableValue/namespace.ts';

export type { AssistedControl } from '../inputs/editableValue/assistedControl.ts';
export { EditableValue } from '../inputs/editableValue/editableValue.ts';
export type {
  DisplayOptions,
  EditableValueOptions,
  HelpOption,
  HelpSource,
  RequiredTexts,
  ValidState,
} from '../inputs/editableValue/editableValueOptions.ts';
export * as EditableValueUtils from '../inputs/editableValue/utils.ts';
export type { ValidationRequest } from '../inputs/editableValue/validationRequest.ts';
